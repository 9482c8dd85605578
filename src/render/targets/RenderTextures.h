#pragma once

#include <vector>

#include "engine/graphics/resources/RenderTexture.h"
#include "render/kernel/RenderService.h"
#include "render/settings/PipelineTypes.h"

namespace client {

class PipelineContext;

/// Where temporary render textures are taken and given back. It keeps count of the memory that they hold:
/// one counts until a second after its return, as long as the engine keeps it for the next one who asks.
///     Ref<RenderTexture> half = RenderTextures::GetTemporary(RtDimensionSize::Percent50, 0, TextureFormat::Rgba8);
///     ...
///     RenderTextures::ReleaseTemporary(half);
class RenderTextures final : public RenderService<RenderTextures> {
public:
    static void Describe();

    static Ref<RenderTexture> GetTemporary(const RenderTextureDescription& descriptor);
    static Ref<RenderTexture> GetTemporary(int width, int height, int depthBufferBits, TextureFormat format);
    static Ref<RenderTexture> GetTemporary(int width, int height, int depthBufferBits);
    static Ref<RenderTexture> GetTemporary(RtDimensionSize size, int depthBufferBits, TextureFormat format);
    static void ReleaseTemporary(const Ref<RenderTexture>& rt);    // harmless for nothing

    // For who keeps a texture from frame to frame: changes it for another one when the size is a different one now, and
    // gives it back.
    static void TakeInSize(Ref<RenderTexture>& texture, const RenderTextureDescription& description, const char* name);
    static void Release(Ref<RenderTexture>& texture);

    struct Size {
        int width, height;
    };
    /// Of the current camera's size.
    static Size GetRenderTextureSize(RtDimensionSize size);
    /// What the device can do of it.
    static TextureFormat GetRenderTextureFormat(ColorRtForamt colorFormat, bool isNeedAlpha);

    static RenderTextureDescription GetColorRtDescriptor(const PipelineContext& context, RtDimensionSize size, bool needAlpha);
    static RenderTextureDescription GetHDRColorRtDescriptor(const PipelineContext& context, RtDimensionSize size, bool needAlpha);
    static RenderTextureDescription GetHDRColorDepthRtDescriptor(const PipelineContext& context, RtDimensionSize size,
                                                                 bool needAlpha, int depthBufferBits);
    static RenderTextureDescription GetDepthRtDescriptor(const PipelineContext& context, int width, int height,
                                                         int depthBufferBits);
    static RenderTextureDescription GetDepthRtDescriptor(const PipelineContext& context, int depthBufferBits);
    static RenderTextureDescription GetGPUDepthRtDescriptor(const PipelineContext& context, int width, int height,
                                                            int depthBufferBits);
    static RenderTextureDescription GetGPUDepthRtDescriptor(const PipelineContext& context, RtDimensionSize size,
                                                            int depthBufferBits);
    static int GetDepthBit(const PipelineContext& context);

    static int GetTotalRtCount() { return Instance().totalRtCount; }
    static std::int64_t GetTotalRtSize() { return Instance().totalRtSize; }    // bytes

    /// Once a frame: forgets at most one texture that came back more than a second ago.
    void Update();

private:
    struct TempRendertextureItem {
        ObjectId texture;
        int size;
        bool isUsing;
        float releaseTime;
    };
    void OnInitialize() override;
    void OnDispose() override;
    void TryIncRtSize(const RenderTexture& rt);
    void TryDescRtSize(const RenderTexture& rt);

    std::vector<TempRendertextureItem> tempRts;
    int totalRtCount = 0;
    std::int64_t totalRtSize = 0;
};

}    // namespace client
