#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// Maps positions in the world to the picture of a minimap, as seen by a camera that looks straight down. The covered square
/// reaches from -0.5 to 0.5 in the picture.
struct MinimapView {
    MinimapView() = default;
    MinimapView(const Camera& camera, int textureWidth, int textureHeight);

    Vector2 ToUV(Vector3 position, float yaw) const;
    Vector3 ToWorld(Vector2 uv, float yaw) const;    // at height 0

    Vector2 cameraOrigin;         // x and z of the square's lower left corner in the world
    float cameraOrthSize = 5;     // half the side of the square
    float cameraOrthRadio = 1;    // height of the picture divided by its width
};

/// Converts between positions in the world and on the minimap. It is a component of a camera that looks straight down. The camera
/// is disabled: only its position and size are used.
///     local uv = MinimapCamera.Instance:TransformWorldToUV(hero.position)    -- -0.5 to 0.5 on each side
///     local goal = MinimapCamera.Instance:TransformUVToWorld(tap)
class MinimapCamera final : public Component {
public:
    static void Describe();

    Ref<Texture> mapTexture;    // used by scripts only
    int mapTextureWidth = 512, mapTextureHeight = 512;
    float snapEulerAnglesY = 0;    // rotation of the map in degrees; 0: that of the object

    /// The instance created last; null once any instance has been destroyed.
    static MinimapCamera* GetInstance() { return instance.Get(); }
    /// Clears `Instance` if it is this one. Called when the map is released, as the component may live on in a pool.
    void Leave();

    /// Reads the fields above and the camera's position again.
    void Refresh();
    Vector2 TransformWorldToUV(Vector3 position) const { return view.ToUV(position, snapEulerAnglesY); }
    Vector3 TransformUVToWorld(Vector2 uv) const { return view.ToWorld(uv, snapEulerAnglesY); }

    void OnCreated() override;
    void OnDestroyed() override { instance = nullptr; }

private:
    static inline Ref<MinimapCamera> instance;

    Ref<Camera> mapCamera;
    MinimapView view;
};

}    // namespace client
