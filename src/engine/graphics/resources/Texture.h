#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Color.h"
#include "engine/graphics/device/TextureFormat.h"
#include "engine/object/ValueType.h"

namespace engine {

class GpuTexture;
struct GpuTextureInfo;

/// A picture on the GPU. `CubeMap` and `RenderTexture` are textures too.
///     Ref<Texture> icon = Texture::Load(pngBytes);
///     Ref<Texture> atlas = Texture::Create(1024, 1024, TextureFormat::R8);
///     atlas->SetPixels(x, y, width, height, glyph);    // uploaded before the next draw that uses it, all changes at once
/// The bottom row is stored first, like texture coordinates.
class Texture : public Object {
public:
    static void Describe();

    Texture();
    ~Texture() override;

    /// All pixels are zero. The texture is readable, so that parts of it can be changed and read.
    static Ref<Texture> Create(int width, int height, TextureFormat format = TextureFormat::Rgba8, bool hasMips = false);
    /// Decodes a PNG or JPEG file; null if the bytes are neither.
    static Ref<Texture> Load(std::string_view encoded, bool hasMips = false);
    // Shared textures of one pixel.
    static Ref<Texture> White();
    static Ref<Texture> Black();
    static Ref<Texture> Gray();
    static Ref<Texture> FlatNormal();

    /// Replaces size and content. If the bytes are no picture, it changes nothing and returns false.
    bool LoadImage(std::string_view encoded);
    /// Replaces all pixels. Only for the format `Rgba8`.
    void SetPixels(std::span<const Color32> pixels);
    /// Replaces a part, given in the texture's own format. Needs `isReadable`.
    void SetPixels(int x, int y, int partWidth, int partHeight, const void* pixels);
    /// Empty if the texture is not readable, or has another format than `Rgba8`.
    std::span<const Color32> GetPixels() const;
    /// The stored pixels of any format; empty if the texture is not readable.
    std::span<const std::uint8_t> GetBytes() const { return pixels; }

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    TextureFormat GetFormat() const { return format; }
    virtual int GetMipCount() const;
    /// The size on the GPU in bytes, without mips.
    std::size_t GetMemorySize() const;

    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Repeat;
    bool isReadable = false;    // keeps the pixels in memory after the upload

    /// Makes distant surfaces sharper (below 0) or softer, if their shader supports it: see MIP_BIAS in Shader.h.
    void SetMipBias(float bias);
    float GetMipBias() const { return mipBias; }
    static unsigned GetMipBiasVersion() { return mipBiasVersion; }    // grows when the bias of any texture changes

    /// For drawing code: the texture on the GPU, with all changes uploaded.
    GpuTexture& GetGpu();

    void OnLoaded() override;
    void OnDestroyed() override;

protected:
    virtual void Upload();
    void MakeGpu(const GpuTextureInfo& info);

    int width = 0, height = 0;
    TextureFormat format = TextureFormat::Rgba8;
    bool hasMips = false;
    std::unique_ptr<GpuTexture> gpu;

private:
    Bytes image;    // used only between reading and `OnLoaded`
    std::vector<std::uint8_t> pixels;
    int changedFrom = 0, changedTo = 0;    // rows that still have to be uploaded
    std::optional<TextureSampling> sentSampling;
    float mipBias = 0;
    static inline unsigned mipBiasVersion = 0;
};

/// Six square pictures around a point, in the order right, left, top, bottom, front, back.
class CubeMap final : public Texture {
public:
    static void Describe();
    void OnLoaded() override;
    void SetFace(int face, int size, std::span<const Color32> pixels);

protected:
    void Upload() override;

private:
    std::vector<Bytes> images;
    std::vector<Color32> faces;
};

}    // namespace engine
