/*
 * Keeps, in static state, the cameras of the current list and the size and position of the one
 * being drawn. `SetCameras` starts a list, `SetCurrentCamera` then fills in the values for each
 * camera, and `OnMonitorRenderEnd` closes the list. Values of the main camera are stored apart, so
 * they outlast the cameras drawn after it.
 */
#include "render/pipeline/Cameras.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/object/SceneObject.h"
#include "render/pipeline/CameraUtility.h"
#include "render/pipeline/PipelineContext.h"

namespace client {

Camera* Cameras::mainCamera() { return s_mainCamera ? s_mainCamera.Get() : Camera::Main(); }

// The first camera alone decides whether the list is for the screen; an empty list counts as one
// that is. Each list with a target needs its `OnMonitorRenderEnd` before the next such list, or
// the saved screen size is overwritten.
void Cameras::SetCameras(std::span<Camera* const> cameras) {
    // Scripts draw portraits at any time of the frame. The main camera stays the one that shows the world on the screen.
    const bool isForScreen = cameras.empty() || !cameras.front()->target;
    if (isForScreen)
        s_mainCamera = nullptr;
    else
        screenSize = {s_cameraWidth, s_cameraHeight};
    s_uiCamera = s_currentCamera = nullptr;
    s_cameraWidth = s_defaultWidth;
    s_cameraHeight = s_defaultHeight;
    s_activeCameras.assign(cameras.begin(), cameras.end());
    int mainCameras = 0;
    for (Camera* camera : cameras) {
        switch (GetCameraTag(camera)) {
            case CameraTag::MainCamera:
                if (isForScreen) s_mainCamera = camera;
                ++mainCameras;
                break;
            case CameraTag::UICamera:
                s_uiCamera = camera;
                break;
            case CameraTag::UISceneCamera:
                s_uiSceneCamera = camera;
                break;
            default:
                break;
        }
    }
    // The warning depends on the gap since the last such frame. Frames 10 and 11 log once, as the
    // second gap is 1; frame 20 logs again. The initial -2 lets even frame 0 log.
    if (mainCameras <= 1) return;
    // Only when it begins, not in each frame.
    if (Clock::FrameCount() - std::exchange(severalMainCamerasFrame, Clock::FrameCount()) > 1)
        Log::Info("[Camers] SetCameras, 管线不支持多个MainCamera");
}

// Without a saved size the list was for the screen, and its size stays.
void Cameras::OnMonitorRenderEnd() {
    if (!screenSize) return;
    std::tie(s_cameraWidth, s_cameraHeight) = *screenSize;
    screenSize.reset();
}

CameraTag Cameras::GetCameraTag(const Camera* camera) {
    const std::string_view tag = camera ? std::string_view(camera->owner.tag) : std::string_view();
    if (tag == "MainCamera") return CameraTag::MainCamera;
    if (tag == "UICamera") return CameraTag::UICamera;
    if (tag == "UISceneCamera") return CameraTag::UISceneCamera;
    return CameraTag::Untagged;
}

// Needs the context's camera and its kind to be set. The number of the resolution setting is a
// percentage: 50 makes 960 of 1920 pixels.
void Cameras::SetCurrentCamera(PipelineContext& pipelineContext) {
    s_currentCamera = pipelineContext.camera;
    const PipelineQualitySetting& quality = pipelineContext.quality;
    const RtDimensionSize resolution = pipelineContext.isUIcamera         ? quality.uiCameraResolution
                                       : pipelineContext.isEditModeCamera ? RtDimensionSize::Full
                                                                          : quality.mainCameraResolution;
    float scale = static_cast<float>(resolution) * 0.01f;
    // Replaces the quality setting instead of multiplying it.
    if (pipelineContext.isMainCamera && s_isOverride_MainCameraScale) scale = s_MainCameraScale;
    const Rectangle area = s_currentCamera->GetPixelRectangle();
    const int pixelWidth = static_cast<int>(area.width), pixelHeight = static_cast<int>(area.height);
    // Never exceeds the camera's own area, even with a scale above 1, and drops fractions: half of
    // 1081 is 540.
    const auto scaled = [scale](int size) {
        return static_cast<int>(std::min(scale * static_cast<float>(size), static_cast<float>(size)));
    };
    s_cameraWidth = scaled(pixelWidth);
    s_cameraHeight = scaled(pixelHeight);
    s_cameraPosition = s_currentCamera->GetTransform().GetPosition();
    // Other cameras leave the main camera's values alone.
    if (!pipelineContext.isMainCamera) return;
    s_mainCameraPixelWidth = pixelWidth;
    s_mainCameraPixelHeight = pixelHeight;
    s_mainCameraWidth = s_cameraWidth;
    s_mainCameraHeight = s_cameraHeight;
    s_mainCameraPosition = s_cameraPosition;
    s_mainCameraFOV = s_currentCamera->fieldOfView;
}

// Takes effect at the main camera's next `SetCurrentCamera`.
void Cameras::SetMainCameraScale(float scale) {
    s_MainCameraScale = scale;
    s_isOverride_MainCameraScale = true;
}

// The attribute flag comes first, so the override can't turn HDR off for a camera that has the
// flag.
bool Cameras::GetCameraIsUseHdr(const PipelineContext& pipelineContext) {
    if (Has(pipelineContext.curCameraAtrributeFlag, AttributeFlag::HDR)) return true;
    if (pipelineContext.isMainCamera && isMainCameraHdrOverride) return isMainCameraUseHdr;
    return pipelineContext.quality.isHDR;
}

// The planes are shared by all contexts, but the flag belongs to one. It must be cleared when the
// context gets another camera, or the old planes are returned.
const FrustumPlanes& Cameras::GetFrustumPlanes(PipelineContext& pipelineContext) {
    static FrustumPlanes frustumPlanes;
    if (!Has(pipelineContext.calcedFlag, CameraCalcedFlag::FrustumPlanes)) {
        frustumPlanes = CameraUtility::GetFrustumPlanes(*pipelineContext.camera);
        pipelineContext.calcedFlag |= CameraCalcedFlag::FrustumPlanes;
    }
    return frustumPlanes;
}

}    // namespace client
