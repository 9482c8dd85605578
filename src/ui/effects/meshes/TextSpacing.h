#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Widens the gaps between the letters of a text. The offset keeps growing from line to line.
class TextSpacing final : public UIMeshEffect {
public:
    static void Describe();

    float _textSpacing = 1;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
