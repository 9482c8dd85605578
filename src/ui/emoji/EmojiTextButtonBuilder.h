#pragma once

#include <optional>
#include <vector>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// Where the links of a text lie: a rectangle for each line that one spans, in the space of the text.
class EmojiTextButtonBuilder {
public:
    void Clear() { buttonRects.clear(); }
    /// Letters and emojis come in the order of the text. Those that follow each other in one line share a rectangle.
    void Add(int buttonIndex, const Rectangle& place, bool isFollowing);
    /// The number of the link at a point. `scale` enlarges each around its middle.
    std::optional<int> Find(Vector2 point, Vector2 scale) const;

private:
    struct ButtonRect {
        int buttonIndex;
        Rectangle place;
    };
    std::vector<ButtonRect> buttonRects;
};

}    // namespace client
