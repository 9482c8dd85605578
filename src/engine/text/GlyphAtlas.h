#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/graphics/resources/Texture.h"

namespace engine {

/// Packs small grey pictures into one texture, shelf by shelf.
class GlyphAtlas {
public:
    struct Place {
        int x = 0, y = 0;
    };

    /// Where the picture went, its rows from the top down; nothing when there is no room.
    std::optional<Place> Add(int width, int height, const std::uint8_t* rows, int pitch);
    /// Twice as large in both directions, everything in its place; false when it is as large as it may be.
    bool Grow();
    /// All room is free again, in the same texture.
    void Clear() { shelves.clear(); }

    int GetSize() const { return size; }
    const Ref<Texture>& GetTexture() const { return texture; }

    static constexpr int firstSize = 1024, largestSize = 4096;

private:
    struct Shelf {
        int y, height, used;
    };
    std::optional<Place> FindPlace(int width, int height);
    void MakeTexture();

    int size = firstSize;
    std::vector<std::uint8_t> part;    // of the letter that is added, kept for its memory
    std::vector<Shelf> shelves;
    Ref<Texture> texture;
};

}    // namespace engine
