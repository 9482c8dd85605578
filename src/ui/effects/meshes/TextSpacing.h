#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Moves each letter of a text further right than the one before it. It counts on from line to line.
class TextSpacing final : public UIMeshEffect {
public:
    static void Describe();

    float _textSpacing = 1;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
