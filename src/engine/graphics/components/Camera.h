#pragma once

#include <optional>

#include "engine/base/Callback.h"
#include "engine/base/Color.h"
#include "engine/graphics/resources/RenderTexture.h"
#include "engine/object/Component.h"

namespace engine {

class Camera;
using CameraCallback = Callback<void(Camera*), struct CameraCallbackTag>;
enum class CameraClear { Sky = 1, Color = 2, Depth = 3, Nothing = 4 };

/// Looks along its object's forward axis. Cameras draw in the order of `depth`, on top of what the clear mode keeps of the
/// picture so far. Screen positions are in pixels from the bottom left; their z is the distance in front of the camera.
class Camera final : public Component {
public:
    static void Describe();

    CameraClear clearMode = CameraClear::Sky;
    Color background{0.19f, 0.3f, 0.47f, 0};
    LayerMask cullingMask;
    bool wantsDepthTexture = false;    // for shaders that read how far away things are
    float depth = 0;
    float fieldOfView = 60;    // vertical, degrees
    float nearPlane = 0.3f, farPlane = 1000;
    bool isOrthographic = false;
    float orthographicSize = 5;        // half the visible height
    Rectangle viewport{0, 0, 1, 1};    // the part of the target that it draws to, from 0 to 1
    Ref<RenderTexture> target;         // none: the screen
    bool showsMirrorImage = false;     // the view that was set mirrors the scene, so its faces turn the other way round

    /// The viewport in pixels of the target.
    Rectangle GetPixelRectangle() const;
    float GetAspect() const;

    Matrix4 GetView() const;
    Matrix4 GetProjection() const;
    Matrix4 GetCullingMatrix() const;
    // Each override stays until it is reset with `std::nullopt`.
    void SetView(std::optional<Matrix4> matrix) { view = matrix; }
    void SetProjection(std::optional<Matrix4> matrix) { projection = matrix; }
    void SetCullingMatrix(std::optional<Matrix4> matrix) { culling = matrix; }
    /// The projection with its near plane moved to `plane`, given in camera space. What is on the positive side stays visible.
    Matrix4 GetObliqueProjection(Vector4 plane) const;

    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;    // 0 to 1 across the viewport
    Vector3 ViewportToWorld(Vector3 point) const;
    Ray ScreenToRay(Vector2 point) const;

    /// Draws this camera now. Not from inside a render call.
    void Render();

    /// The first enabled camera whose object has the tag "MainCamera", or null.
    static Camera* Main();
    /// The enabled cameras by depth, then by age. The list is valid until the next call.
    static const std::vector<Camera*>& All();
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::optional<Matrix4> view, projection, culling;
};

}    // namespace engine
