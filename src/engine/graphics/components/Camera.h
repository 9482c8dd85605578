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

/// Looks along its object's forward axis. Cameras draw in the order of `depth`, each over what was there before, as
/// its clear mode leaves it. Screen positions are in pixels from the bottom left, with the distance in front as z.
class Camera final : public Component {
public:
    static void Describe();

    CameraClear clearMode = CameraClear::Sky;
    Color background{0.19f, 0.3f, 0.47f, 0};
    LayerMask cullingMask;
    bool wantsDepthTexture = false;    // for shaders that ask how far away things are
    float depth = 0;
    float fieldOfView = 60;    // vertical, degrees
    float nearPlane = 0.3f, farPlane = 1000;
    bool isOrthographic = false;
    float orthographicSize = 5;        // half the height that it sees
    Rectangle viewport{0, 0, 1, 1};    // its part of the target
    Ref<RenderTexture> target;         // none: the screen
    bool showsMirrorImage = false;     // the view that was set is one: faces turn the other way round in it

    /// Its part of the target in pixels.
    Rectangle GetPixelRectangle() const;
    float GetAspect() const;

    Matrix4 GetView() const;
    Matrix4 GetProjection() const;
    Matrix4 GetCullingMatrix() const;
    // Overrides stay until they are taken back with nothing.
    void SetView(std::optional<Matrix4> matrix) { view = matrix; }
    void SetProjection(std::optional<Matrix4> matrix) { projection = matrix; }
    void SetCullingMatrix(std::optional<Matrix4> matrix) { culling = matrix; }
    /// Its projection with the near plane laid into `plane`, given in camera space; the positive side stays.
    Matrix4 GetObliqueProjection(Vector4 plane) const;

    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;    // 0 to 1 across its part of the target
    Vector3 ViewportToWorld(Vector3 point) const;
    Ray ScreenToRay(Vector2 point) const;

    /// Draws it now, on its own. Not from inside a render call.
    void Render();

    /// The first enabled one whose object has the tag "MainCamera"; null when there is none.
    static Camera* Main();
    /// Those that are on, by depth, then by age. The list is good until the next call.
    static const std::vector<Camera*>& All();
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::optional<Matrix4> view, projection, culling;
};

}    // namespace engine
