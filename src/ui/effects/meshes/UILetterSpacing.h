#pragma once

#include <string_view>

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Widens or narrows the gaps between the letters of a text.
class UILetterSpacing final : public UIMeshEffect {
public:
    static constexpr std::string_view RegexTags =
        "<b>|</b>|<i>|</i>|<size=.*?>|</size>|<color=.*?>|</color>|<material=.*?>|</material>";

    static void Describe();

    float spacing = 0;    // in font sizes

    struct Match {
        std::size_t index = 0, length = 0;
    };
    /// Returns the places of all tags in a text, in order, and the length of the text without them.
    static std::vector<Match> GetRegexMatchedTags(std::u32string_view text, std::size_t& lengthWithoutTags);

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
