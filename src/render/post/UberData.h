#pragma once

#include "engine/graphics/resources/RenderTexture.h"
#include "render/post/VolumeComponents.h"

namespace client {

/// What the effects pass on to `UberPost`, which applies them all.
struct UberData {
    bool bloomIsActed = false;
    Vector4 bloomParams;    // intensity, then the tint in linear light
    Ref<RenderTexture> bloomTexture;
    Vector4 bloomDirtScaleOffset;
    float bloomDirtIntensity = 0;
    Ref<Texture> bloomDirtTexture;
    bool colorLutIsActed = false;
    bool isUserColorLut = false;
    Vector4 lutParams;
    bool distortionIsActed = false;
    DistortionMode distortionMode = DistortionMode::Off;
    Vector4 distortionParams;

    void Clear() {
        bloomDirtTexture = nullptr;
        bloomIsActed = colorLutIsActed = distortionIsActed = false;
    }
    bool IsActive() const { return bloomIsActed || colorLutIsActed || distortionIsActed; }
};

}    // namespace client
