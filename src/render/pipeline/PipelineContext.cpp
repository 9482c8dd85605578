/*
 * Holds the state that the steps share and renews it at two rates: settings once a frame, camera
 * values for each camera. It also keeps a cache of materials by shader, which lasts until the
 * pipeline is disposed.
 */
#include "render/pipeline/PipelineContext.h"

#include "render/pipeline/Cameras.h"
#include "render/targets/RenderBufferAction.h"

namespace client {

void PipelineContext::AssemblySetting() {
    // Fills this context, so it must run before `quality` and `optimize` are read below.
    setting->GetSetting(*this);
    Shader::SetGreatestLod(static_cast<int>(quality.shaderQuality));
    RenderBufferAction::isEnableOptimize = optimize->useRenderBuffAction;
}

void PipelineContext::SetCamera(Camera& newCamera) {
    camera = &newCamera;
    cameraTag = Cameras::GetCameraTag(&newCamera);
    isMainCamera = cameraTag == CameraTag::MainCamera;
    isEditModeCamera = cameraTag == CameraTag::SceneCamera;
    isUIcamera = cameraTag == CameraTag::UICamera;
    isUISceneCamera = cameraTag == CameraTag::UISceneCamera;
}

void PipelineContext::OnCameraRenderBegin() {
    camera = nullptr;
    mainLightIndex = -1;
    additionalLightCount = 0;
    calcedFlag = CameraCalcedFlag::None;
}

void PipelineContext::OnPipelineDispose() {
    if (setting) setting->OnPipelineDispose();
    for (const auto& [shader, material] : sharedMaterials) Destroy(material);
    sharedMaterials.clear();
    camera = nullptr;
}

Ref<Material> PipelineContext::TryGetSharedMaterial(const Ref<Shader>& shader) {
    if (!shader) return nullptr;
    // Adds an empty entry for a new shader; the reference lets the next line fill it in place.
    Ref<Material>& material = sharedMaterials[shader.GetId()];
    if (!material) material = Material::Create(shader);
    return material;
}

}    // namespace client
