/*
 * Carries out a pipeline's calls at once by passing them on to a command runner, which knows the
 * current camera and resolves target ids, and an object drawer, which draws what culling found.
 * `SetCamera` has to come before draws that depend on the camera, as it sets the matrices, the
 * winding and the camera globals. While the trace is on, the steps also write a line, and what
 * they cause is indented below it.
 */
#include "engine/graphics/drawing/RenderContext.h"

#include <algorithm>

#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Skybox.h"
#include "engine/graphics/drawing/CommandRunner.h"
#include "engine/graphics/drawing/ObjectDrawer.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/graphics/drawing/TraceNames.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/SceneObject.h"

namespace engine {

RenderContext::RenderContext() : runner(std::make_unique<CommandRunner>()), objects(std::make_unique<ObjectDrawer>()) {}
RenderContext::~RenderContext() = default;

Event<Camera*>& RenderContext::CameraBegins() {
    // Never deleted, so listeners can still be removed while other static objects are destroyed at
    // exit.
    static auto* const event = new Event<Camera*>;
    return *event;
}
Event<Camera*>& RenderContext::CameraEnds() {
    static auto* const event = new Event<Camera*>;
    return *event;
}

void RenderContext::BeginCamera(Camera& camera) {
    // The listeners run before the camera's matrices are read, so a change they make to the camera
    // still counts for this frame.
    CameraBegins().Invoke(&camera);
    SetCamera(camera);
}

void RenderContext::EndCamera() {
    runner->ReleaseTemporaries();
    // Otherwise the inverted winding of a mirror camera would stay for what is drawn after it,
    // such as the overlays.
    Device::Get().SetInvertedWinding(false);
    if (Camera* camera = runner->GetCamera()) CameraEnds().Invoke(camera);
}

void RenderContext::SetCamera(Camera& camera) {
    runner->SetCamera(camera);
    const Rectangle area = camera.GetPixelRectangle();
    if (RenderTrace::IsOn()) RenderTrace::Write(Format("camera {0} {1}x{2}", camera.owner.name, area.width, area.height));
    CommandRunner::SetViewProjection(camera.GetView(), camera.GetProjection());
    Device::Get().SetInvertedWinding(camera.showsMirrorImage);
    PropertySheet& globals = ShaderGlobals::Properties();
    globals.SetVector("_WorldSpaceCameraPos", Vector4(camera.GetTransform().GetPosition(), 0));
    // The last two numbers are 1 plus the size of a pixel: a width of 1920 gives about 1.00052.
    // The lower limit of 1 prevents a division by zero for an empty area.
    globals.SetVector("_ScreenParams",
                      {area.width, area.height, 1 + 1 / std::max(area.width, 1.0f), 1 + 1 / std::max(area.height, 1.0f)});
}

void RenderContext::Execute(const CommandBuffer& buffer) {
    if (buffer.IsEmpty()) return;
    if (RenderTrace::IsOn()) RenderTrace::Write("buffer " + buffer.name);
    // Created after the line above is written, so that line keeps the outer level and only the
    // lines of the buffer's commands move in.
    const RenderTrace::Indent indent;
    runner->Run(*buffer.data);
}

void RenderContext::DrawRenderers(const CullingResults& results, const DrawSettings& settings, const DrawFilter& filter,
                                  const StateOverride& state) {
    if (RenderTrace::IsOn()) {
        std::string tags;
        for (const PassTag tag : settings.tags) tags += " " + tag.GetName();
        RenderTrace::Write(Format("renderers{0} queues {1} to {2}", tags, filter.lowestQueue, filter.highestQueue));
    }
    const RenderTrace::Indent indent;
    objects->Draw(results, settings, filter, state);
}

void RenderContext::DrawShadows(const CullingResults& results, const ShadowView& view, const DrawFilter& filter, PassTag tag) {
    if (RenderTrace::IsOn()) RenderTrace::Write("shadows " + tag.GetName());
    const RenderTrace::Indent indent;
    objects->DrawShadows(results, view, filter, tag);
}

void RenderContext::DrawSky() {
    const Camera* const camera = runner->GetCamera();
    const Skybox* const own = camera ? camera->owner.GetComponent<Skybox>() : nullptr;
    // A `Skybox` without a material counts as none, and the scene's sky is drawn.
    DrawSky(own && own->material ? own->material : RenderSettings::Current().sky);
}

void RenderContext::DrawSky(const Ref<Material>& material) {
    if (!material) return;
    if (RenderTrace::IsOn()) RenderTrace::Write("sky " + TraceName(material.Get(), 0));
    const Matrix4 identity(1.0f);
    // The sky lies at the far end of the depth range, so the test must also pass for equal depth.
    // It may wait for its program only if the camera has no target texture of its own.
    Painter().DrawPasses({.mesh = Mesh::Sphere().Get(),
                          .material = material.Get(),
                          .state = {.depthWrite = false, .depthTest = CompareFunction::LessEqual},
                          .canWait = runner->GetCamera() && !runner->GetCamera()->target},
                         std::span(&identity, 1), false);
}

void RenderContext::DrawOverlays() {
    overlays.list.camera = nullptr;
    // With a zero normal and distance 1, each point gets 0 + 1 = 1 and so lies on the inner side
    // of each plane.
    overlays.list.planes.fill({{}, 1});    // culls nothing
    overlays.list.items.clear();
    DrawSource::CollectAll(overlays.list);
    // Leave before the target is bound and cleared, so that a frame without overlays keeps both as
    // they are.
    if (overlays.list.items.empty()) return;
    if (RenderTrace::IsOn()) RenderTrace::Write("overlays");
    runner->BindTarget(Screen::GetTexture());
    Device::Get().Clear(false, true, true, clear);    // the scene must not hide overlays, and their masks count from 0
    const float width = Screen::GetWidth(), height = Screen::GetHeight();
    // One unit is one pixel: on a screen 800 wide, x = 400 is the middle.
    CommandRunner::SetViewProjection(ViewMatrix({}, noRotation), Orthographic(0, width, 0, height, -10000, 10000));
    static const PassTag tags[] = {"DefaultUnlit", "Forward"};
    DrawRenderers(overlays, {.tags = tags, .sorting = Sorting::SortingLayer}, {});
}

Ref<Texture> RenderContext::Resolve(const TargetId& id) const { return runner->Resolve(id); }

}    // namespace engine
