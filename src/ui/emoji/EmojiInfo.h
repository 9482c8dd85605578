#pragma once

#include <algorithm>

#include "core/Client.h"

namespace client {

/// The place of an emoji in the atlas. Positions and sizes are fractions of the texture, counted from the bottom left.
struct EmojiInfo {
    float x = 0, y = 0;              // the lower left corner of its first cell
    float size_x = 0, size_y = 0;    // of a cell
    int emojiCount = 0;              // cells of a long emoji, which continues in the row above when its row is full
    int advanced = 0;                // its kind: 1 normal, 2 big, 4 long; and 8 for one that keeps the size of the text

    bool IsNormalEmoji() const { return (advanced & 1) != 0; }
    bool IsBigEmoji() const { return (advanced & 2) != 0; }
    bool IsLongEmoji() const { return (advanced & 4) != 0; }
    bool IsIgnoreScale() const { return (advanced & 8) != 0; }

    /// The number of letters that it replaces. The table is downloaded, so there is a limit.
    int CountCells() const { return IsLongEmoji() ? std::clamp(emojiCount, 1, 64) : 1; }

    static EmojiInfo Empty() { return {}; }
};

}    // namespace client
