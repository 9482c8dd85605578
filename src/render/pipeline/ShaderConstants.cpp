/*
 * Gives shaders the global values they share, at three moments of a frame. The beginning of the
 * frame sets the time and the world's ambient light, and the start of each camera sets its
 * position, rotation and size. A UI camera then swaps fog, light and shadows for neutral values,
 * and swaps them back when it ends. That swap relies on the shadow vector kept in
 * `shadowsOfWorld`, so its two steps belong together as a pair.
 */
#include "render/pipeline/ShaderConstants.h"

#include <array>

#include "engine/base/Clock.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/SceneObject.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

const PropertyId timeId = "_Time", ambientId = "_AmbientLight", glossyId = "_GlossyEnvironmentColor",
                 subtractiveShadowId = "_SubtractiveShadowColor", cameraPositionId = "_WorldSpaceCameraPos",
                 screenId = "_ScreenParams", cameraRotationId = "_CameraRotation", fogColorId = "_FogColor",
                 shadowParamsId = "_MainLightShadowParams", coarserPixelsId = "_CoarserPixels";

/// Sets the ambient light from above, from the sides and from below, and the colour that shiny surfaces reflect.
void SetAmbient(CommandBuffer& cmd, const std::array<Vector4, 3>& light, float reflectionIntensity) {
    cmd.SetGlobalVectors(ambientId, light);
    // The sides count twice, so the weights 1 + 2 + 1 add up to 4. With 1 from above, 0.5 from the
    // sides and 0.2 from below, the average is (1 + 1 + 0.2) / 4 = 0.55.
    const Vector3 average = Vector3(light[0] + light[1] * 2.0f + light[2]) / 4.0f;
    cmd.SetGlobalVector(glossyId, Vector4(average * reflectionIntensity, reflectionIntensity));
}
void SetAmbientOfWorld(CommandBuffer& cmd) {
    const RenderSettings& air = RenderSettings::Current();
    SetAmbient(cmd, {air.GetAmbient(up).ToVector(), air.GetAmbient(right).ToVector(), air.GetAmbient(-up).ToVector()},
               air.reflectionIntensity);
}
void SetAmbientOfScreens(CommandBuffer& cmd) {
    constexpr Vector4 grey{0.5f, 0.5f, 0.5f, 1};    // about as bright as daylight
    SetAmbient(cmd, {grey, grey, grey}, 1);
}

}    // namespace

void ShaderConstants::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    if (processStep == ProcessStep::MonitorRenderBegin) SetFrameValues(pipelineContext);
    if (processStep == ProcessStep::CamerRender) SetCameraValues(pipelineContext);
    // The render step saves the world's shadows and the end step writes them back. An end without
    // a render before it would bring back an outdated vector.
    if (pipelineContext.isUIcamera && processStep == ProcessStep::CamerRender) SetAir(pipelineContext, false);
    if (pipelineContext.isUIcamera && processStep == ProcessStep::CamerRenderEnd) SetAir(pipelineContext, true);
}

/// Figures shown in the UI get no fog, light or shadows from the world. Cameras that draw into textures before the next main
/// camera still need the last shadows.
void ShaderConstants::SetAir(PipelineContext& pipelineContext, bool isInWorld) {
    const RenderSettings& air = RenderSettings::Current();
    const auto cmd = CommandBuffer::Take("Air");
    // The fourth number carries the fog mode. The UI gets 0 there, while the colour stays the
    // same.
    if (air.hasFog)
        cmd->SetGlobalVector(fogColorId, {Vector3(air.fogColor.ToVector()), isInWorld ? static_cast<float>(air.fogMode) : 0.0f});
    if (isInWorld) {
        SetAmbientOfWorld(*cmd);
        cmd->SetGlobalVector(shadowParamsId, shadowsOfWorld);
    } else {
        SetAmbientOfScreens(*cmd);
        // This has to be read before the buffer below is executed, as that buffer overwrites the
        // same global with zeros.
        shadowsOfWorld = ShaderGlobals::Properties().GetVector(shadowParamsId);
        cmd->SetGlobalVector(shadowParamsId, {});
        const Rectangle area = pipelineContext.camera->GetPixelRectangle();
        // Tells how much coarser the drawn picture is than the screen area: 1920 pixels drawn with
        // 1280 give 0.5, and equal sizes give 0. A drawn size of 0 also gives 0 instead of a
        // division by zero.
        const auto coarser = [](float screen, int drawn) { return drawn > 0 ? screen / static_cast<float>(drawn) - 1 : 0; };
        cmd->SetGlobalVector(coarserPixelsId,
                             {coarser(area.width, Cameras::s_cameraWidth), coarser(area.height, Cameras::s_cameraHeight), 0, 0});
    }
    pipelineContext.context->Execute(*cmd);
}

void ShaderConstants::SetFrameValues(PipelineContext& pipelineContext) {
    const float time = Clock::GameTime();
    const auto cmd = CommandBuffer::Take("FrameConstants");
    // The same clock at four speeds: after 40 seconds the shaders see 2, 40, 80 and 120.
    cmd->SetGlobalVector(timeId, {time / 20, time, time * 2, time * 3});
    SetAmbientOfWorld(*cmd);
    cmd->SetGlobalColor(subtractiveShadowId, RenderSettings::Current().subtractiveShadow);
    // Without a main camera, the shadow map keeps the shadows of its last frame.
    if (!Cameras::mainCamera()) cmd->SetGlobalVector(shadowParamsId, {});
    pipelineContext.context->Execute(*cmd);
}

void ShaderConstants::SetCameraValues(PipelineContext& pipelineContext) {
    const Camera& camera = *pipelineContext.camera;
    const Rectangle area = camera.GetPixelRectangle();
    const auto cmd = CommandBuffer::Take("CameraConstants");
    cmd->SetGlobalVector(cameraPositionId, Vector4(camera.GetTransform().GetPosition(), 0));
    // The last two numbers are one plus the size of a pixel, so a width of 100 gives 1.01. The
    // lower limit of 1 keeps an empty area from dividing by zero.
    cmd->SetGlobalVector(screenId,
                         {area.width, area.height, 1 + 1 / std::max(area.width, 1.0f), 1 + 1 / std::max(area.height, 1.0f)});
    cmd->SetGlobalMatrix(cameraRotationId, glm::mat4_cast(camera.GetTransform().GetRotation()));
    pipelineContext.context->Execute(*cmd);
}

}    // namespace client
