#pragma once

#include "engine/ui/graphics/Text.h"
#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Finds the vertices of single characters in the mesh of a text. Each character has six; those of tags and line feeds share
/// one point. Earlier effects may have added outlines and shadows under the letters: these are copies of all quads, and move
/// along. If the mesh doesn't match the characters, for example because of emojis, `Has` returns false for all.
class LetterQuads {
public:
    LetterQuads(std::vector<UIVertex>& verts, int count)
        : verts(verts),
          count(count > 0 && verts.size() / 6 % static_cast<std::size_t>(count) == 0 ? static_cast<std::size_t>(count) : 0),
          layers(this->count > 0 ? verts.size() / 6 / this->count : 0) {}

    bool Has(std::size_t character) const { return character < count; }
    Vector2 GetMiddle(std::size_t character) const {
        const UIVertex* corners = &verts[((layers - 1) * count + character) * 6];
        return (corners[0].position + corners[2].position) * 0.5f;
    }
    void Move(std::size_t character, Vector2 way) {
        for (std::size_t layer = 0; layer < layers; ++layer)
            for (std::size_t corner = 0; corner < 6; ++corner)
                verts[(layer * count + character) * 6 + corner].position += Vector3(way, 0);
    }

private:
    std::vector<UIVertex>& verts;
    const std::size_t count, layers;
};

/// Where the lines of a text begin: 0 at the left, 0.5 in the middle, 1 at the right.
inline float AlignmentFactor(TextAnchor anchor) { return static_cast<float>(static_cast<int>(anchor) % 3) * 0.5f; }

}    // namespace client
