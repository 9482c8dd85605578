#include "render/features/water/PlaneReflection.h"

#include <algorithm>

#include "core/util/GameLayers.h"
#include "engine/base/Log.h"
#include "engine/graphics/components/Renderer.h"
#include "engine/graphics/components/Skybox.h"
#include "engine/graphics/drawing/RenderContext.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/features/water/ReflectionUtility.h"

namespace client {

void PlaneReflection::Describe() {
    Description<PlaneReflection>("PlaneReflection")
        .Base<Component>()
        .Stored("m_ReflectLayers", &PlaneReflection::m_ReflectLayers)
        .Stored("clipPlaneOffset", &PlaneReflection::clipPlaneOffset)
        .Stored("renderTextureScale", &PlaneReflection::renderTextureScale)
        .Stored("skyboxMaterial", &PlaneReflection::skyboxMaterial)
        .Stored("reflectionMaterial", &PlaneReflection::reflectionMaterial);
}

void PlaneReflection::OnEnabled() {
    Watch(*this, owner.GetComponent<Renderer>());
    // The images of all cameras are drawn before the first camera itself.
    cameraBegins.Begin(*this, RenderContext::CameraBegins(), [this](Camera* camera) { UpdateMaterial(*camera); });
}

void PlaneReflection::OnDisabled() {
    Watch(*this, nullptr);
    cameraBegins.End();
    for (const MirroredView& view : std::exchange(m_ReflectionCameras, {})) {
        DestroyNow(view.picture);
        if (view.reflection) DestroyNow(&view.reflection->owner);
    }
}

void PlaneReflection::OnWillBeDrawn(Camera& currentCamera) {
    if (isReflectionCameraRendering || currentCamera.owner.name.find(refleCameraName) != std::string::npos) return;
    MirroredView& mirrored = CreateMirrorObjects(currentCamera);
    Camera& camera = *mirrored.reflection;
    if (!mirrored.picture) {
        const Rectangle area = currentCamera.GetPixelRectangle();
        const auto scaled = [&](float size) { return std::clamp(TruncateToInt(renderTextureScale * size), 1, 4096); };
        // Needs a depth buffer of its own, or far objects would cover near ones.
        mirrored.picture = RenderTexture::Create({.width = scaled(area.width), .height = scaled(area.height), .depthBits = 24});
        mirrored.picture->name = Format("name is {0}", GetId());
    }
    UpdateCamearaParams(currentCamera, camera);
    camera.target = mirrored.picture;
    camera.cullingMask = {m_ReflectLayers.value & ~(1 << GameLayers::Water)};

    const Vector3 normal = GetTransform().GetUp(), place = GetTransform().GetPosition();
    Matrix4 view, projection;
    ReflectionUtility::GetMatrixs(currentCamera, normal, place, clipPlaneOffset, view, projection);
    camera.SetView(view);
    camera.SetProjection(projection);
    // Place the camera behind the mirror: the sorting of objects and the fog depend on its position.
    const Transform& eye = currentCamera.GetTransform();
    camera.GetTransform().SetPosition(eye.GetPosition() - 2 * glm::dot(normal, eye.GetPosition() - place) * normal);
    camera.GetTransform().SetForward(glm::reflect(eye.GetForward(), normal));

    isReflectionCameraRendering = true;
    camera.Render();
    isReflectionCameraRendering = false;
}

PlaneReflection::MirroredView& PlaneReflection::CreateMirrorObjects(Camera& currentCamera) {
    for (MirroredView& view : m_ReflectionCameras)
        if (view.source == &currentCamera && view.reflection) return view;
    // Cameras may be short-lived, as in cutscenes. Remove the mirror cameras of those that are gone.
    std::erase_if(m_ReflectionCameras, [](const MirroredView& view) {
        if (view.source && view.reflection) return false;
        if (view.reflection) Destroy(&view.reflection->owner);
        DestroyNow(view.picture);
        return true;
    });
    SceneObject& object = SceneObject::Create(refleCameraName + std::to_string(GetId()));
    Camera& camera = *object.AddComponent<Camera>();
    camera.SetEnabled(false);    // drawn explicitly by `Render`
    camera.showsMirrorImage = true;
    object.AddComponent<Skybox>();
    return m_ReflectionCameras.emplace_back(MirroredView{&currentCamera, &camera, nullptr});
}

void PlaneReflection::UpdateCamearaParams(const Camera& srcCamera, Camera& destCamera) const {
    destCamera.clearMode = CameraClear::Sky;
    destCamera.background = srcCamera.background;
    destCamera.farPlane = srcCamera.farPlane;
    destCamera.nearPlane = srcCamera.nearPlane;
    destCamera.isOrthographic = srcCamera.isOrthographic;
    destCamera.fieldOfView = srcCamera.fieldOfView;
    destCamera.orthographicSize = srcCamera.orthographicSize;
    Skybox* const skybox = destCamera.owner.GetComponent<Skybox>();
    if (!skybox || skybox->material == skyboxMaterial) return;
    Log::Info("skybox  not same ");
    skybox->material = skyboxMaterial;
}

/// Shows the image for this camera.
void PlaneReflection::UpdateMaterial(const Camera& currentCamera) {
    const auto mirrored = std::find_if(m_ReflectionCameras.begin(), m_ReflectionCameras.end(),
                                       [&](const MirroredView& view) { return view.source == &currentCamera; });
    if (mirrored == m_ReflectionCameras.end()) return;
    if (!reflectionMaterial) {
        const Ref<Renderer> renderer = owner.GetComponent<Renderer>();
        if (!renderer || !renderer->GetMaterial()) return;
        reflectionMaterial = renderer->GetMaterial()->Copy();
        renderer->materials.front() = reflectionMaterial;
    }
    reflectionMaterial->properties.SetTexture("_MainTex", mirrored->picture);
}

}    // namespace client
