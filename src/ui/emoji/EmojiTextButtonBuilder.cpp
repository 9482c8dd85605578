/*
 * Collects the rectangles of links letter by letter, one for each stretch within a line, and looks
 * up the link under a point. Where rectangles overlap, the one added first wins.
 */
#include "ui/emoji/EmojiTextButtonBuilder.h"

#include "ui/emoji/EmojiTextUnderLineBuilder.h"

namespace client {

void EmojiTextButtonBuilder::Add(int buttonIndex, const Rectangle& place, bool isFollowing) {
    if (isFollowing && !buttonRects.empty())
        WidenTo(buttonRects.back().place, place);
    else
        buttonRects.push_back({buttonIndex, place});
}

std::optional<int> EmojiTextButtonBuilder::Find(Vector2 point, Vector2 scale) const {
    for (const auto& [buttonIndex, place] : buttonRects) {
        // Half the scaled size: at scale 2, a link 40 wide reaches 40 to each side.
        const Vector2 fromMiddle = glm::abs(point - place.Center()), reach = place.Size() * scale * 0.5f;
        if (fromMiddle.x <= reach.x && fromMiddle.y <= reach.y) return buttonIndex;
    }
    return std::nullopt;
}

}    // namespace client
