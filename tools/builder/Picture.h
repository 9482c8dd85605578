#pragma once

#include "Source.h"

namespace builder {

/// Throws a `ContentError` for a PNG or JPEG that players would not see as it is: too large for the graphics of a phone, with
/// printing colours, or rotated by a tag. Reads only the header, because the decoded picture may take gigabytes.
void CheckPicture(std::string_view bytes);

/// Pixels of a picture, four bytes each, from the top down.
struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;

    Picture(int width, int height) : width(width), height(height), pixels(static_cast<std::size_t>(width) * height) {}
    /// Decodes a PNG or JPEG. If the bytes are neither, the error names `file`.
    Picture(std::string_view bytes, const Path& file);

    std::uint32_t& At(int x, int y) { return pixels[x + static_cast<std::size_t>(y) * width]; }
    std::uint32_t At(int x, int y) const { return pixels[x + static_cast<std::size_t>(y) * width]; }
    std::string ToPng();
};

}    // namespace builder
