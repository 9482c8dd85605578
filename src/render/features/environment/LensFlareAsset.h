#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// How the picture of a lens flare is divided. Only editors use it.
enum class FlareTexModel { _1x1, _2x2, _4x4, _Mega, _1L4S, _1L2M8S };

/// One spot of light of a lens flare.
struct SpriteData {
    static void Describe();

    bool useLightColor = false;
    bool useRotation = false;    // turns as the light moves around the middle of the picture
    int index = 0;               // index of its cell; only editors use it
    Rectangle block;             // its part of the picture, from 0 to 1
    float scale = 1;             // 1: a pixel of the picture covers one pixel of the screen
    float offset = 0;            // position: 0 at the light, -1 in the middle of the screen, -2 on the opposite side
    Color color = white;
};

/// The spots of a lens flare, drawn in this order.
class LensFlareAsset final : public Object {
public:
    static void Describe();

    Ref<Texture> flareSprite;
    bool fadeWithScale = false, fadeWithAlpha = false;    // how the flare fades when the light is hidden
    std::vector<SpriteData> spriteBlocks;
    FlareTexModel flareTexModel = FlareTexModel::_1x1;
};

/// The flare of one light.
struct FlareLightData {
    static void Describe();

    Ref<LensFlareAsset> asset;
    Color color = white;
    float Brightness = 1;
    bool directional = false;    // the light is infinitely far away, opposite to its forward axis
    LayerMask ignoreLayers;      // despite the name: objects on these layers hide the light
};

}    // namespace client
