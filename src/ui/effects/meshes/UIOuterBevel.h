#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// A bright rim at the upper left of a graphic and a dark one at the lower right, as if it stood out.
class UIOuterBevel final : public UIMeshEffect {
public:
    static void Describe();

    Color highlightColor = white, shadowColor = black;
    Vector2 bevelDirectionAndDepth{1, 1};
    bool useGraphicAlpha = true;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
