#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "engine/graphics/components/Camera.h"
#include "render/settings/PipelineTypes.h"

namespace client {

class PipelineContext;

/// The cameras of the frame, and the size, position and tag of the one that is being drawn. Between frames, the values of the
/// last main camera remain, and the size of the last camera that drew on the screen.
class Cameras {
public:
    static inline Ref<Camera> s_mainCamera, s_uiCamera, s_uiSceneCamera, s_sceneCamera, s_currentCamera;
    static constexpr int s_defaultWidth = 1334, s_defaultHeight = 768;
    // In pixels. A camera can be drawn at a lower resolution than its area on the screen has.
    static inline int s_cameraWidth = s_defaultWidth, s_cameraHeight = s_defaultHeight;
    static inline int s_mainCameraPixelWidth = s_defaultWidth, s_mainCameraPixelHeight = s_defaultHeight;
    static inline int s_mainCameraWidth = s_defaultWidth, s_mainCameraHeight = s_defaultHeight;
    static inline Vector3 s_cameraPosition, s_mainCameraPosition;
    static inline float s_mainCameraFOV = 0;
    // Overrides for callers: another position to measure distances from, and whether the main camera draws in HDR.
    static inline bool s_isOverride = false;
    static inline Vector3 s_cameraCullingPosition;
    static inline bool isMainCameraHdrOverride = false, isMainCameraUseHdr = false;
    static inline float s_MainCameraScale = 1;
    static inline bool s_isOverride_MainCameraScale = false;

    /// This frame's main camera, or the engine's own if the frame has none.
    static Camera* mainCamera();
    static int activeCameraCount() { return static_cast<int>(s_activeCameras.size()); }
    static Vector3 cameraCullingPosition() { return s_isOverride ? s_cameraCullingPosition : s_cameraPosition; }

    static void SetCameras(std::span<Camera* const> cameras);
    /// Called when the cameras of the last `SetCameras` have been drawn.
    static void OnMonitorRenderEnd();
    static CameraTag GetCameraTag(const Camera* camera);
    static void SetCurrentCamera(PipelineContext& pipelineContext);
    static bool IsMainCameraEnable() { return static_cast<bool>(s_mainCamera); }
    /// 1 is the full size. The value stays until the process ends.
    static void SetMainCameraScale(float scale);
    static bool GetCameraIsUseHdr(const PipelineContext& pipelineContext);
    /// The planes of the current camera. The next camera overwrites them.
    static const FrustumPlanes& GetFrustumPlanes(PipelineContext& pipelineContext);

private:
    static inline std::vector<Ref<Camera>> s_activeCameras;
    static inline std::optional<std::pair<int, int>> screenSize;    // saved while cameras with a target are drawn
    static inline int severalMainCamerasFrame = -2;                 // the last frame with more than one main camera
};

}    // namespace client
