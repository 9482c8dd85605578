#pragma once

#include "engine/graphics/resources/RenderTexture.h"
#include "render/optimize/culling/CullingSetting.h"

namespace client {

class PipelineContext;

/// Builds the depth pyramid of the main camera. A texel of the first level holds the farthest depth in its part of the picture; a
/// texel of any other level holds the farthest depth of four texels of the level before. So a single texel tells whether a whole
/// box is hidden. Uses compute shaders, or blits if the device has no suitable writable texture format.
class HizGenerator {
public:
    /// Even the blits are used only on devices with compute shaders and large enough work groups.
    bool IsNeedGenerateHiz(const PipelineContext& context) const;
    AttributeFlag GetAttributeFlag(const PipelineContext& context) const;
    /// Stores the pyramid and the camera's matrix in the context, for later frames.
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

    Ref<RenderTexture> hizMipmap, hizMipmapPingPong;    // `hizMipmapPingPong` is used only by the blits
};

}    // namespace client
