#pragma once

#include <optional>
#include <vector>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// The areas of the links in a text: a rectangle for each line that a link spans, in the space of the text.
class EmojiTextButtonBuilder {
public:
    void Clear() { buttonRects.clear(); }
    /// Adds a letter or an emoji of a link, in the order of the text. Neighbours in one line share a rectangle.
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
