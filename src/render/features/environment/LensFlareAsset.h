#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// How the picture of a lens flare is divided, for those who edit it.
enum class FlareTexModel { _1x1, _2x2, _4x4, _Mega, _1L4S, _1L2M8S };

/// One spot of light of a lens flare.
struct SpriteData {
    static void Describe();

    bool useLightColor = false;
    bool useRotation = false;    // it turns as the light goes around the middle of the picture
    int index = 0;               // of its cell, for those who edit it
    Rectangle block;             // its part of the picture, from 0 to 1
    float scale = 1;             // 1: a pixel of the picture is one of the screen
    float offset = 0;            // its place: 0 at the light, -1 in the middle of the screen, -2 on the other side
    Color color = white;
};

/// The spots of a lens flare, drawn in this order.
class LensFlareAsset final : public Object {
public:
    static void Describe();

    Ref<Texture> flareSprite;
    bool fadeWithScale = false, fadeWithAlpha = false;    // what happens when the light is hidden
    std::vector<SpriteData> spriteBlocks;
    FlareTexModel flareTexModel = FlareTexModel::_1x1;
};

/// The flare of one light.
struct FlareLightData {
    static void Describe();

    Ref<LensFlareAsset> asset;
    Color color = white;
    float Brightness = 1;
    bool directional = false;    // the light comes from far away, against its forward axis
    LayerMask ignoreLayers;      // what lies on these layers hides it
};

}    // namespace client
