#include "engine/text/GlyphAtlas.h"

#include <algorithm>

namespace engine {
namespace {

constexpr int gap = 1;    // a scaled letter must not show its neighbour

}    // namespace

std::optional<GlyphAtlas::Place> GlyphAtlas::FindPlace(int width, int height) {
    width += gap;
    height += gap;
    int top = 0;
    for (Shelf& shelf : shelves) {
        top = shelf.y + shelf.height;
        // A letter may go on a shelf that is a little too high, but not waste more than a quarter of the height.
        if (height > shelf.height || height * 4 < shelf.height * 3 || shelf.used + width > size) continue;
        shelf.used += width;
        return Place{shelf.used - width, shelf.y};
    }
    if (width > size || top + height > size) return std::nullopt;
    // A new shelf is a little higher than its first letter; otherwise each slightly larger letter would need another shelf.
    shelves.push_back({top, std::min(height + height / 16 + 1, size - top), width});
    return Place{0, top};
}

std::optional<GlyphAtlas::Place> GlyphAtlas::Add(int width, int height, const std::uint8_t* rows, int pitch) {
    if (!texture) MakeTexture();
    const std::optional<Place> place = FindPlace(width, height);
    if (!place) return std::nullopt;
    // Includes the gap, which may still show parts of older letters.
    const int partWidth = std::min(width + gap, size - place->x), partHeight = std::min(height + gap, size - place->y);
    part.assign(static_cast<std::size_t>(partWidth) * partHeight, 0);
    for (int y = 0; y < height; ++y)
        std::copy_n(rows + static_cast<std::ptrdiff_t>(height - 1 - y) * pitch, width,
                    part.begin() + static_cast<std::ptrdiff_t>(y) * partWidth);
    texture->SetPixels(place->x, place->y, partWidth, partHeight, part.data());
    return place;
}

bool GlyphAtlas::Grow() {
    if (size >= largestSize) return false;
    const Ref<Texture> old = texture;
    const int oldSize = size;
    size *= 2;
    MakeTexture();
    texture->SetPixels(0, 0, oldSize, oldSize, old->GetBytes().data());
    return true;
}

void GlyphAtlas::MakeTexture() {
    texture = Texture::Create(size, size, TextureFormat::R8);
    texture->isReadable = true;    // letters are added all the time
    texture->wrap = TextureWrap::Clamp;
    texture->name = "Letters";
}

}    // namespace engine
