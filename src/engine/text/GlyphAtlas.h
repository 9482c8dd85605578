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

    /// Copies a picture into the texture, its rows given from top to bottom, and returns its place. Empty when there is no room.
    std::optional<Place> Add(int width, int height, const std::uint8_t* rows, int pitch);
    /// Doubles the width and height, with all pictures in the same place. False when the texture already has its largest size.
    bool Grow();
    /// Frees all room, but keeps the texture.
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
    std::vector<std::uint8_t> part;    // the picture being added; a member to reuse its memory
    std::vector<Shelf> shelves;
    Ref<Texture> texture;
};

}    // namespace engine
