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

int BitsPerPixel(TextureFormat format);

}    // namespace engine
