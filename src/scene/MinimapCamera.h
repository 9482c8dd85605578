#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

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

    /// The one that was made or taken last; nothing when any of them is gone.
    static MinimapCamera* GetInstance() { return instance.Get(); }
    /// The map that it belongs to is there: scripts convert with this one from now on, and nothing is drawn from above.
    void BecomeInstance();

    /// Takes over what has been set, and where the camera is.
    void Refresh();
    Vector2 TransformWorldToUV(Vector3 position) const;
    Vector3 TransformUVToWorld(Vector2 uv) const;

    void OnCreated() override;
    void OnDestroyed() override { instance = nullptr; }

private:
    static inline Ref<MinimapCamera> instance;

    Ref<Camera> mapCamera;
    Vector2 cameraOrigin;    // x and z of the corner of the map in the world
    float cameraOrthSize = 5, cameraOrthRadio = 1;
};

}    // namespace client
