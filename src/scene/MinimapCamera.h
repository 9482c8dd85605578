#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// How the picture of a minimap lies over the world, as a camera that looks straight down sees it. In the picture the covered
/// square goes from -0.5 to 0.5.
struct MinimapView {
    MinimapView() = default;
    MinimapView(const Camera& camera, int textureWidth, int textureHeight);

    Vector2 ToUV(Vector3 position, float yaw) const;
    Vector3 ToWorld(Vector2 uv, float yaw) const;    // at height 0

    Vector2 cameraOrigin;         // x and z of the lower left corner in the world
    float cameraOrthSize = 5;     // half a side of the square
    float cameraOrthRadio = 1;    // height of the picture by its width
};

/// Says how the picture of the minimap lies over the world. It stands on a camera that looks straight down, and which is
/// switched off: only its place and size count.
///     local uv = MinimapCamera.Instance:TransformWorldToUV(hero.position)    -- -0.5 to 0.5 on each side
///     local goal = MinimapCamera.Instance:TransformUVToWorld(tap)
class MinimapCamera final : public Component {
public:
    static void Describe();

    Ref<Texture> mapTexture;    // for the scripts
    int mapTextureWidth = 512, mapTextureHeight = 512;
    float snapEulerAnglesY = 0;    // how far the map is turned, degrees; 0: as its object is

    /// The one that was made last; nothing when any of them is gone.
    static MinimapCamera* GetInstance() { return instance.Get(); }
    /// Its map is gone, though the component may stay for a while.
    void Leave();

    /// Takes over what has been set, and where the camera is.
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
