#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Distorts a graphic by moving its four corners.
class UISkew final : public UIMeshEffect {
public:
    enum class SkewMode { FullRect, TextArea };    // whose corners: those of the rectangle, or of what is drawn

    static void Describe();

    SkewMode skewMode = SkewMode::FullRect;
    Vector2 lowerLeftOffset{0.0f}, lowerRightOffset{0.0f}, upperLeftOffset{0.0f}, upperRightOffset{0.0f};

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
