#pragma once

#include "engine/graphics/resources/Texture.h"

namespace engine {

/// All that decides whether one render texture can stand in for another.
struct RenderTextureDescription {
    int width = 0, height = 0;
    TextureFormat format = TextureFormat::Rgba8;
    int depthBits = 0;          // 0, 16, 24 or 32; other numbers are rounded up. 24 and 32 come with 8 bits of stencil
    int mipCount = 1;           // each is drawn on its own: `TargetId::Mip`
    bool isWritable = false;    // by compute shaders

    /// With the depth bits and sizes that a texture made from it really has.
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
    /// Its depth buffer as a texture; null when it has none. One with a depth format is its own.
    Ref<RenderTexture> GetDepth();
    /// Makes it on the GPU now, not at its first use.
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
    int depthBits = 24;    // as content writes it
    Ref<RenderTexture> depth;
};

/// Lends out render textures by description. One that came back may be lent again as the same object; after a second
/// without use it is freed.
///     Ref<RenderTexture> half = RenderTexturePool::Take({.width = 640, .height = 360});
///     ...
///     RenderTexturePool::Return(half);
class RenderTexturePool {
public:
    static Ref<RenderTexture> Take(const RenderTextureDescription& description);
    static void Return(const Ref<RenderTexture>& texture);    // harmless for nothing
    static void FreeUnused();                                 // once a frame
    static void Clear();
    static int CountLent();
};

}    // namespace engine
