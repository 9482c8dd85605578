#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Gives a graphic a thickness: four layers of one colour, each farther away than the one above it.
class UIDepthEffect final : public UIMeshEffect {
public:
    static void Describe();

    Color effectColor = black;
    Vector2 directionAndDepth{-1, 1};
    Vector2 depthPerspectiveStrength{0.0f};    // how far the deepest layer shrinks towards the middle
    /// Only the letters of a text get it, not the outlines and shadows that effects before this one have made.
    bool onlyInitialCharactersGenerateDepth = true;
    bool useGraphicAlpha = true;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    void MoveLayer(std::span<UIVertex> layer, float depth) const;

    // Bounds of the part that gets the layers, for the perspective.
    Vector2 overallTextSize{0.0f}, topLeftPos{0.0f}, bottomRightPos{0.0f};
};

}    // namespace client
