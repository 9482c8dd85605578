#pragma once

#include <optional>

#include "core/Client.h"
#include "engine/base/Color.h"

namespace client {

/// Extends a rectangle around letters of a line by the next letter. The tallest letter determines the height.
void WidenTo(Rectangle& whole, const Rectangle& next);

/// Joins the letters of an underlined run into one rectangle for each line of the text.
class EmojiTextUnderLineBuilder {
public:
    struct Line {
        Rectangle place;    // from the first letter to the last one, as high as the tallest
        Color32 color;
    };

    /// Adds a letter or an emoji, in the order of the text; `lineIndex` is -1 if it is not underlined. Returns the run that has
    /// ended before it.
    std::optional<Line> Add(int lineIndex, const Rectangle& place, Color32 color, bool isNewLine);
    /// Returns the last run, at the end of the text.
    std::optional<Line> Finish() { return Add(-1, {}, {}, false); }

private:
    int curLineIndex = -1;
    Line line;
};

}    // namespace client
