#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Spreads the characters of a text over a width. A text that is wider than that stays as it is.
class UITextExpand final : public UIMeshEffect {
public:
    static void Describe();

    std::int32_t N = 0;     // stored in content, but without effect
    float fitWidth = -1;    // 0 or less: the width of the rectangle
    /// Gaps that stay as they are: 0 is the first one of a line, -1 the last.
    std::vector<std::int32_t> skips;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    bool IsSkipped(int gap, int lineLength) const;
};

}    // namespace client
