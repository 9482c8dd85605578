#pragma once

#include "engine/graphics/resources/RenderTexture.h"
#include "render/optimize/culling/CullingSetting.h"

namespace client {

class PipelineContext;

/// Builds the depth pyramid of the main camera: its first level holds the farthest depth of each part of the picture, each
/// further one the farthest of four texels of the level above. So one texel tells whether all of a box lies behind what was
/// drawn there. Made by compute shaders, or by blits where the device can't write such textures otherwise.
class HizGenerator {
public:
    /// Also the blits need a device with compute shaders and such groups.
    bool IsNeedGenerateHiz(const PipelineContext& context) const;
    AttributeFlag GetAttributeFlag(const PipelineContext& context) const;
    /// Leaves the pyramid and the camera's matrix in the context, for later frames.
    void TryGenHizMipmap(PipelineContext& context);
    void ReleaseHizMipmap(PipelineContext& context);

    struct Resolution {
        int width, height;
    };
    static Resolution GetResoultion(CullingSetting::HizSetting::HizResolution hizResolution);

private:
    static RenderTextureDescription GetRenderTextureDescriptor(const CullingSetting::HizSetting& hiz, Resolution size);
    void GenHizMipmapInGPU(PipelineContext& context);
    void GenHizMipmapInCPU(PipelineContext& context);

    Ref<RenderTexture> hizMipmap, hizMipmapPingPong;    // the second one for the blits alone
};

}    // namespace client
