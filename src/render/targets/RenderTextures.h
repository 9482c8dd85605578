#pragma once

#include <vector>

#include "engine/graphics/resources/RenderTexture.h"
#include "render/kernel/RenderService.h"
#include "render/settings/PipelineTypes.h"

namespace client {

class PipelineContext;

/// Lends temporary render textures and counts the memory that they use. A returned texture still counts for about a second,
/// because the engine keeps it for reuse for that long.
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
    static void ReleaseTemporary(const Ref<RenderTexture>& rt);    // null is allowed

    // For textures that are kept between frames. `EnsureSize` replaces the texture if the wanted size has changed; `Release`
    // returns it and sets the reference to null.
    static void EnsureSize(Ref<RenderTexture>& texture, const RenderTextureDescription& description, const char* name);
    static void Release(Ref<RenderTexture>& texture);

    struct Size {
        int width, height;
    };
    /// A size relative to that of the current camera.
    static Size GetRenderTextureSize(RtDimensionSize size);
    /// The wanted format, or a similar one if the device does not support it.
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

    /// Call it once a frame. Stops counting one texture at most that was returned more than a second ago.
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
