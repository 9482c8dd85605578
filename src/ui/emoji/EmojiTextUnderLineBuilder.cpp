/*
 * Joins neighbouring letters into rectangles. Add hands a rectangle back only when the next letter
 * starts another run or line, so the last one has to be fetched with Finish.
 */
#include "ui/emoji/EmojiTextUnderLineBuilder.h"

namespace client {

void WidenTo(Rectangle& whole, const Rectangle& next) {
    // Needs letters from left to right: from x 10, a letter ending at 35 gives width 25.
    whole.width = next.Right() - whole.x;
    if (next.height <= whole.height) return;
    whole.y = next.y;
    whole.height = next.height;
}

std::optional<EmojiTextUnderLineBuilder::Line> EmojiTextUnderLineBuilder::Add(int lineIndex, const Rectangle& place,
                                                                              Color32 color, bool isNewLine) {
    const bool isSameRun = lineIndex == curLineIndex;
    if (isSameRun && !isNewLine) {
        WidenTo(line.place, place);
        return std::nullopt;
    }
    const std::optional<Line> ended = curLineIndex >= 0 ? std::optional(line) : std::nullopt;
    // A run keeps the colour of its first letter, also over several lines.
    line = {place, isSameRun ? line.color : color};
    curLineIndex = lineIndex;
    return ended;
}

}    // namespace client
