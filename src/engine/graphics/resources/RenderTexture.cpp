#include "engine/graphics/resources/RenderTexture.h"

#include <algorithm>
#include <bit>

#include "engine/base/Clock.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/resources/LentTextures.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

struct PooledTexture {
    ObjectId id;
    // Null while it is lent: if the borrower forgets the texture, its last reference frees it like any other asset.
    Ref<RenderTexture> texture = nullptr;
    double returned = 0;    // seconds
};

std::vector<PooledTexture>& PooledTextures() {
    static auto* const pool = new std::vector<PooledTexture>;
    return *pool;
}

constexpr double idleSeconds = 1;    // effects request the same texture again in every frame

bool IsDepthFormat(TextureFormat format) { return format == TextureFormat::Depth || format == TextureFormat::Shadow; }

}    // namespace

RenderTextureDescription RenderTextureDescription::Rounded() const {
    RenderTextureDescription rounded = *this;
    rounded.width = std::max(width, 1);
    rounded.height = std::max(height, 1);
    rounded.depthBits = depthBits <= 0 ? 0 : depthBits <= 16 ? 16 : depthBits <= 24 ? 24 : 32;
    if (IsDepthFormat(format) && rounded.depthBits == 0) rounded.depthBits = 16;
    const int mostMips = std::bit_width(static_cast<unsigned>(std::max(rounded.width, rounded.height)));
    rounded.mipCount = std::clamp(mipCount, 1, mostMips);
    return rounded;
}

void RenderTexture::Describe() {
    Description<RenderTexture>("RenderTexture")
        .Base<Texture>()
        .Constructor([](int width, int height,
                        int depthBits) { return Create({.width = width, .height = height, .depthBits = depthBits}); },
                     24)
        .Stored("width", &RenderTexture::width)
        .Stored("height", &RenderTexture::height)
        .Stored("format", &RenderTexture::format)
        .Stored("depthBits", &RenderTexture::depthBits);
}

Ref<RenderTexture> RenderTexture::Create(const RenderTextureDescription& wanted) {
    Ref<RenderTexture> texture = MakeAsset<RenderTexture>();
    texture->Take(wanted);
    return texture;
}

void RenderTexture::Take(const RenderTextureDescription& wanted) {
    description = wanted.Rounded();
    width = description.width;
    height = description.height;
    format = description.format;
    depthBits = description.depthBits;
    ResetSampling();
}

void RenderTexture::ResetSampling() {
    wrap = TextureWrap::Clamp;
    filter = format == TextureFormat::Depth ? TextureFilter::Point : TextureFilter::Bilinear;
}

bool RenderTexture::IsSupported(TextureFormat format) { return Device::Get().IsSupported(format); }

bool RenderTexture::IsWritable(TextureFormat format) {
    // OpenGL ES 3.1 allows no other of our formats for images.
    return format == TextureFormat::Rgba8 || format == TextureFormat::RgbaHalf || format == TextureFormat::RFloat;
}

Ref<RenderTexture> RenderTexture::GetDepth() {
    if (IsDepthFormat(format)) return this;
    if (!depth && description.depthBits > 0) {
        depth = Create({width, height, TextureFormat::Depth, description.depthBits});
        depth->name = name;
    }
    return depth;
}

void RenderTexture::OnLoaded() { Take({width, height, format, depthBits}); }

void RenderTexture::OnDestroyed() {
    Texture::OnDestroyed();
    depth = nullptr;
    std::erase_if(PooledTextures(), [&](const PooledTexture& pooled) { return pooled.id == GetId(); });
}

void RenderTexture::Upload() {
    MakeGpu({.width = width,
             .height = height,
             .format = format,
             .depthBits = description.depthBits,
             .mipCount = GetMipCount(),
             .isWritable = description.isWritable});
}

Ref<RenderTexture> RenderTexturePool::Take(const RenderTextureDescription& wanted) {
    const RenderTextureDescription description = wanted.Rounded();
    for (PooledTexture& pooled : PooledTextures()) {
        if (!pooled.texture || pooled.texture->GetDescription() != description) continue;
        pooled.texture->ResetSampling();
        return std::exchange(pooled.texture, nullptr);
    }
    Ref<RenderTexture> texture = RenderTexture::Create(description);
    PooledTextures().push_back({texture->GetId()});
    return texture;
}

void RenderTexturePool::Return(const Ref<RenderTexture>& texture) {
    if (!texture) return;
    for (PooledTexture& pooled : PooledTextures())
        if (pooled.id == texture->GetId()) {
            pooled.texture = texture;
            pooled.returned = Clock::RealTime();
        }
}

void RenderTexturePool::FreeUnused() {
    std::erase_if(PooledTextures(), [](const PooledTexture& pooled) {
        const bool isOld = pooled.texture && Clock::RealTime() - pooled.returned > idleSeconds;
        if (isOld) Destroy(pooled.texture.Get());    // frees its memory even if something still refers to it
        return isOld;
    });
}

void RenderTexturePool::Clear() { PooledTextures().clear(); }

bool IsLent(ObjectId texture) {
    return std::ranges::any_of(PooledTextures(),
                               [&](const PooledTexture& pooled) { return pooled.id == texture && !pooled.texture; });
}

int RenderTexturePool::CountLent() {
    return static_cast<int>(std::ranges::count_if(PooledTextures(), [](const PooledTexture& pooled) { return !pooled.texture; }));
}

}    // namespace engine
