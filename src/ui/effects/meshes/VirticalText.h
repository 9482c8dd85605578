#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Writes a text from the top down, in columns.
class VirticalText final : public UIMeshEffect {
public:
    enum class PosType { leftToRight, righTotLeft };    // how the columns follow each other

    static void Describe();

    float spacing = 1;    // from letter to letter, in font sizes
    PosType orientation = PosType::leftToRight;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    // Set by `Modify` for the current text.
    float lineSpacing = 1, textSpacing = 1;
    float xOffset = 0, yOffset = 0;
};

}    // namespace client
