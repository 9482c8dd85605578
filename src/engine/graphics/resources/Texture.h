#pragma once

#include <memory>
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
///     atlas->SetPixels(x, y, width, height, glyph);    // sent before the next draw that uses it, all parts at once
/// Rows go from the bottom up, like texture coordinates.
class Texture : public Object {
public:
    static void Describe();

    Texture();
    ~Texture() override;

    /// Cleared to zero; keeps its pixels on this side too, so that parts can be changed and read.
    static Ref<Texture> Create(int width, int height, TextureFormat format = TextureFormat::Rgba8, bool hasMips = false);
    /// From the bytes of a PNG or JPEG file; null when they are none.
    static Ref<Texture> Load(std::string_view encoded, bool hasMips = false);
    // Always there.
    static Ref<Texture> White();
    static Ref<Texture> Black();
    static Ref<Texture> Gray();
    static Ref<Texture> FlatNormal();

    /// Replaces size and content; false, and nothing changed, when the bytes are no picture.
    bool LoadImage(std::string_view encoded);
    /// All pixels, for the format `Rgba8`.
    void SetPixels(std::span<const Color32> pixels);
    /// A part, in the texture's own format. Needs `isReadable`.
    void SetPixels(int x, int y, int partWidth, int partHeight, const void* pixels);
    /// Empty when the texture is not readable.
    std::span<const Color32> GetPixels() const;
    /// The same as they are, for any format; empty when they are not kept.
    std::span<const std::uint8_t> GetBytes() const { return pixels; }

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    TextureFormat GetFormat() const { return format; }
    virtual int GetMipCount() const;
    /// Bytes on the GPU, without mips.
    std::size_t GetMemorySize() const;

    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Repeat;
    bool isReadable = false;    // keeps its pixels on this side after they were sent
    float mipBias = 0;          // stored for those who ask; what is drawn does not change

    /// For those who draw: the texture on the GPU, with all changes sent.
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
    Bytes image;    // between reading and OnLoaded
    std::vector<std::uint8_t> pixels;
    int changedFrom = 0, changedTo = 0;    // rows that have yet to be sent
    TextureFilter sentFilter = TextureFilter::Bilinear;
    TextureWrap sentWrap = TextureWrap::Repeat;
    bool isSamplingSent = false;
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
