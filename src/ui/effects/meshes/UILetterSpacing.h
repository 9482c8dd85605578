#pragma once

#include <string_view>

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Puts more room between the letters of a text, or less.
class UILetterSpacing final : public UIMeshEffect {
public:
    static constexpr std::string_view RegexTags =
        "<b>|</b>|<i>|</i>|<size=.*?>|</size>|<color=.*?>|</color>|<material=.*?>|</material>";

    static void Describe();

    float spacing = 0;    // in sizes of the font

    struct Match {
        std::size_t index = 0, length = 0;
    };
    /// Where tags stand in a text, from the first to the last, and how long it is without them.
    static std::vector<Match> GetRegexMatchedTags(std::u32string_view text, std::size_t& lengthWithoutTags);

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
