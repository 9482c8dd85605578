#pragma once

#include "engine/graphics/resources/Texture.h"

namespace engine {

/// Everything that decides whether one render texture can replace another.
struct RenderTextureDescription {
    int width = 0, height = 0;
    TextureFormat format = TextureFormat::Rgba8;
    int depthBits = 0;          // 0, 16, 24 or 32; other numbers are rounded up. 24 and 32 include 8 bits of stencil
    int mipCount = 1;           // each level is drawn separately, with `TargetId::Mip`
    bool isWritable = false;    // by compute shaders

    /// With the sizes, mips and depth bits that a texture created from it really has.
    RenderTextureDescription Rounded() const;
    friend bool operator==(const RenderTextureDescription&, const RenderTextureDescription&) = default;
};

/// A texture that can be drawn into. Its content is undefined until then.
class RenderTexture final : public Texture {
public:
    static void Describe();
    static Ref<RenderTexture> Create(const RenderTextureDescription& description);
    static bool IsSupported(TextureFormat format);
    /// Whether compute shaders can write it.
    static bool IsWritable(TextureFormat format);
    int GetMipCount() const override { return description.mipCount; }

    const RenderTextureDescription& GetDescription() const { return description; }
    /// Its depth buffer as a texture, or null if it has none. A texture with a depth format is its own depth buffer.
    Ref<RenderTexture> GetDepth();
    /// Creates it on the GPU now instead of at its first use.
    void CreateNow() { GetGpu(); }

    void OnLoaded() override;
    void OnDestroyed() override;

protected:
    void Upload() override;

private:
    friend class RenderTexturePool;
    void Take(const RenderTextureDescription& wanted);
    void ResetSampling();

    RenderTextureDescription description;
    int depthBits = 24;    // as stored in content
    Ref<RenderTexture> depth;
};

/// Lends out render textures by description. A returned texture may be lent again as the same object. It is freed after a
/// second without use.
///     Ref<RenderTexture> half = RenderTexturePool::Take({.width = 640, .height = 360});
///     ...
///     RenderTexturePool::Return(half);
class RenderTexturePool {
public:
    static Ref<RenderTexture> Take(const RenderTextureDescription& description);
    static void Return(const Ref<RenderTexture>& texture);    // harmless for null
    static void FreeUnused();                                 // call it once a frame
    static void Clear();
    static int CountLent();
};

}    // namespace engine
