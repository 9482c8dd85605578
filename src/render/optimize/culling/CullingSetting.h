#pragma once

#include "engine/graphics/shading/Shader.h"
#include "render/settings/PipelineTypes.h"

namespace client {

/// How `Cullings` builds its depth pyramid.
class CullingSetting final : public Object {
public:
    static void Describe();

    struct HizSetting {
        enum class HizResolution { SIZE_1024_512, SIZE_512_256, SIZE_256_128 };

        bool useHiz = false;
        bool isGPUDriven = true;    // uses compute shaders if the device has them
        Ref<Shader> genHizMipmapCS, genHizMipmap;
        HizResolution hizResolution = HizResolution::SIZE_512_256;
        int maxMipmapCount = 9;
    };
    struct SizeSetting {
        bool useSize = false;
        float cullingNear = 0, screenSizeCulling = 0.01f;
    };

    HizSetting hiz;
    // Content may set these, but they have no effect.
    SizeSetting sizeCulling;
    bool useFrustum = true;
};

}    // namespace client
