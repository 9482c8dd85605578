#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/base/Color.h"

namespace client {

/// Widens what covers some letters of a line by the next one. The tallest gives the height.
void WidenTo(Rectangle& whole, const Rectangle& next);

/// Collects the letters of an underlined run until it ends, or its line does.
class EmojiTextUnderLineBuilder {
public:
    struct Line {
        Rectangle place;    // from the first letter to the last one, as high as the tallest
        Color32 color;
    };

    /// A letter or an emoji, in the order of the text; -1 for one that is not underlined. Answers what ended before it.
    std::optional<Line> Add(int lineIndex, const Rectangle& place, Color32 color, bool isNewLine);
    /// What is left at the end of the text.
    std::optional<Line> Finish() { return Add(-1, {}, {}, false); }

private:
    int curLineIndex = -1;
    Line line;
};

}    // namespace client
