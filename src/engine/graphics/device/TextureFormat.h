#pragma once

namespace engine {

enum class TextureFormat {
    Rgba8,
    Rgb565,
    R8,
    RgbaHalf,
    Rg11B10Float,
    RHalf,
    RFloat,
    Depth,     // depth alone, readable as a texture
    Shadow,    // the same, sampled with a comparison
};
enum class TextureFilter { Point, Bilinear, Trilinear };
enum class TextureWrap { Repeat, Clamp, Mirror };

/// How shaders read a texture.
struct TextureSampling {
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Repeat;
    int skippedMips = 0;    // the largest ones, which are never read
    friend bool operator==(const TextureSampling&, const TextureSampling&) = default;
};

int BitsPerPixel(TextureFormat format);

}    // namespace engine
