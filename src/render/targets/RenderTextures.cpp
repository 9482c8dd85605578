#include "render/targets/RenderTextures.h"

#include <algorithm>
#include <utility>

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/schedule/SRPTime.h"
#include "engine/graphics/resources/LentTextures.h"
#include "engine/object/Describe.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

TextureFormat FormatOf(ColorRtForamt format) {
    switch (format) {
        case ColorRtForamt::DefaultHDR:
        case ColorRtForamt::ARGBHalf:
            return TextureFormat::RgbaHalf;
        case ColorRtForamt::RGB111110Float:
            return TextureFormat::Rg11B10Float;
        case ColorRtForamt::RGB565:
            return TextureFormat::Rgb565;
        case ColorRtForamt::RHalf:
            return TextureFormat::RHalf;
        case ColorRtForamt::RFloat:
            return TextureFormat::RFloat;
        default:
            return TextureFormat::Rgba8;
    }
}

}    // namespace

void RenderTextures::Describe() {
    Description<RenderTextures>("RenderTextures")
        .StaticOnly()
        // Without a format, the texture is opaque.
        .Static("GetTemporary",
                [](int width, int height, int depthBufferBits) { return GetTemporary(width, height, depthBufferBits); })
        .Static("GetTemporary", [](int width, int height, int depthBufferBits,
                                   TextureFormat format) { return GetTemporary(width, height, depthBufferBits, format); })
        .Static("GetTemporary", [](RtDimensionSize size, int depthBufferBits,
                                   TextureFormat format) { return GetTemporary(size, depthBufferBits, format); })
        .Static("ReleaseTemporary", [](RenderTexture* rt) { ReleaseTemporary(rt); })
        .Static("GetRenderTextureSize",
                [](RtDimensionSize dimension) {
                    const Size size = GetRenderTextureSize(dimension);
                    return std::tuple(size.width, size.height);
                })
        .Static("GetRenderTextureFormat", &GetRenderTextureFormat)
        .Static("SupportsRenderTextureFormat", &RenderTexture::IsSupported)
        .Static("GetTotalRtCount", &GetTotalRtCount)
        .Static("GetTotalRtSize", [] { return static_cast<double>(GetTotalRtSize()); });
}

// Taking and returning

Ref<RenderTexture> RenderTextures::GetTemporary(const RenderTextureDescription& descriptor) {
    Ref<RenderTexture> rt = RenderTexturePool::Take(descriptor);
    Instance().TryIncRtSize(*rt);
    return rt;
}
Ref<RenderTexture> RenderTextures::GetTemporary(int width, int height, int depthBufferBits, TextureFormat format) {
    return GetTemporary({.width = width, .height = height, .format = format, .depthBits = depthBufferBits});
}
Ref<RenderTexture> RenderTextures::GetTemporary(int width, int height, int depthBufferBits) {
    return GetTemporary(width, height, depthBufferBits, GetRenderTextureFormat(ColorRtForamt::RGB565, false));
}
Ref<RenderTexture> RenderTextures::GetTemporary(RtDimensionSize dimension, int depthBufferBits, TextureFormat format) {
    const Size size = GetRenderTextureSize(dimension);
    return GetTemporary(size.width, size.height, depthBufferBits, format);
}

void RenderTextures::ReleaseTemporary(const Ref<RenderTexture>& rt) {
    if (!rt) return;
    RenderTexturePool::Return(rt);
    Instance().TryDescRtSize(*rt);
}

void RenderTextures::EnsureSize(Ref<RenderTexture>& texture, const RenderTextureDescription& description, const char* name) {
    if (texture && (texture->GetWidth() != description.width || texture->GetHeight() != description.height)) Release(texture);
    if (texture) return;
    texture = GetTemporary(description);
    texture->name = name;
}

void RenderTextures::Release(Ref<RenderTexture>& texture) { ReleaseTemporary(std::exchange(texture, nullptr)); }

// Sizes and formats

RenderTextures::Size RenderTextures::GetRenderTextureSize(RtDimensionSize dimension) {
    const float part = static_cast<float>(dimension) * 0.01f;
    return {static_cast<int>(part * static_cast<float>(Cameras::s_cameraWidth)),
            static_cast<int>(part * static_cast<float>(Cameras::s_cameraHeight))};
}

TextureFormat RenderTextures::GetRenderTextureFormat(ColorRtForamt colorFormat, bool isNeedAlpha) {
    if (isNeedAlpha) {
        if (colorFormat == ColorRtForamt::RGB565) colorFormat = ColorRtForamt::Default;
        if (colorFormat == ColorRtForamt::RGB111110Float) colorFormat = ColorRtForamt::ARGBHalf;
    }
    if (RenderTexture::IsSupported(FormatOf(colorFormat))) return FormatOf(colorFormat);
    switch (colorFormat) {
        case ColorRtForamt::ARGBHalf:
        case ColorRtForamt::RGB565:
            return FormatOf(ColorRtForamt::Default);
        case ColorRtForamt::RGB111110Float:
            return FormatOf(ColorRtForamt::DefaultHDR);
        case ColorRtForamt::RHalf:
            return FormatOf(ColorRtForamt::RFloat);
        default:
            return FormatOf(colorFormat);
    }
}

RenderTextureDescription RenderTextures::GetColorRtDescriptor(const PipelineContext& context, RtDimensionSize dimension,
                                                              bool needAlpha) {
    const Size size = GetRenderTextureSize(dimension);
    return {.width = size.width, .height = size.height, .format = GetRenderTextureFormat(context.quality.colorFormat, needAlpha)};
}
RenderTextureDescription RenderTextures::GetHDRColorRtDescriptor(const PipelineContext& context, RtDimensionSize dimension,
                                                                 bool needAlpha) {
    RenderTextureDescription descriptor = GetColorRtDescriptor(context, dimension, needAlpha);
    if (Cameras::GetCameraIsUseHdr(context))
        descriptor.format = GetRenderTextureFormat(context.quality.hdrColorFormat, needAlpha);
    return descriptor;
}
RenderTextureDescription RenderTextures::GetHDRColorDepthRtDescriptor(const PipelineContext& context, RtDimensionSize dimension,
                                                                      bool needAlpha, int depthBufferBits) {
    RenderTextureDescription descriptor = GetHDRColorRtDescriptor(context, dimension, needAlpha);
    descriptor.depthBits = depthBufferBits;
    return descriptor;
}
RenderTextureDescription RenderTextures::GetDepthRtDescriptor(const PipelineContext&, int width, int height,
                                                              int depthBufferBits) {
    return {.width = width, .height = height, .format = TextureFormat::Depth, .depthBits = depthBufferBits};
}
RenderTextureDescription RenderTextures::GetDepthRtDescriptor(const PipelineContext& context, int depthBufferBits) {
    return GetDepthRtDescriptor(context, Cameras::s_cameraWidth, Cameras::s_cameraHeight, depthBufferBits);
}
RenderTextureDescription RenderTextures::GetGPUDepthRtDescriptor(const PipelineContext&, int width, int height,
                                                                 int depthBufferBits) {
    return {.width = width, .height = height, .format = TextureFormat::RFloat, .depthBits = depthBufferBits, .isWritable = true};
}
RenderTextureDescription RenderTextures::GetGPUDepthRtDescriptor(const PipelineContext& context, RtDimensionSize dimension,
                                                                 int depthBufferBits) {
    const Size size = GetRenderTextureSize(dimension);
    return GetGPUDepthRtDescriptor(context, size.width, size.height, depthBufferBits);
}

int RenderTextures::GetDepthBit(const PipelineContext& context) {
    int bits = 0;
    if (context.isMainCamera) bits = static_cast<int>(context.quality.mainCameraDepthBit);
    if (bits == 0 && context.isUIcamera) bits = static_cast<int>(context.quality.uiCameraDepthBit);
    return RenderTextureDescription{.depthBits = bits == 0 ? 32 : bits}.Rounded().depthBits;
}

// Counting memory

void RenderTextures::OnInitialize() {
    tempRts.clear();
    totalRtCount = 0;
    totalRtSize = 0;
}

// This does not subtract our share from `WebGLMemory::graphicMem`, which was already reset to 0 when the game stopped.
void RenderTextures::OnDispose() { OnInitialize(); }

void RenderTextures::TryIncRtSize(const RenderTexture& rt) {
    if (!IsInitialized()) return;
    for (TempRendertextureItem& item : tempRts)
        if (item.texture == rt.GetId()) {
            item.isUsing = true;
            return;
        }
    const int size = WebGLMemory::CalcRTSize(rt);
    tempRts.push_back({rt.GetId(), size, true, 0});
    totalRtSize += size;
    ++totalRtCount;
    WebGLMemory::graphicMem += size;
}

void RenderTextures::TryDescRtSize(const RenderTexture& rt) {
    for (TempRendertextureItem& item : tempRts)
        if (item.texture == rt.GetId()) {
            item.isUsing = false;
            item.releaseTime = SRPTime::GetFrameTime();
        }
}

void RenderTextures::Update() {
    const float now = SRPTime::GetFrameTime();
    const auto old = std::find_if(tempRts.begin(), tempRts.end(), [now](const TempRendertextureItem& item) {
        const bool isForgotten = item.isUsing && !IsLent(item.texture);
        return isForgotten || (!item.isUsing && now - item.releaseTime > 1);
    });
    if (old == tempRts.end()) return;
    totalRtSize -= old->size;
    --totalRtCount;
    WebGLMemory::graphicMem -= old->size;
    tempRts.erase(old);
}

}    // namespace client
