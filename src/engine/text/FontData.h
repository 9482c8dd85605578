#pragma once

#include "engine/text/Font.h"

namespace engine {

// Row by row, so that the column is the value modulo 3.
enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
enum class HorizontalWrapMode { Wrap, Overflow };
enum class VerticalWrapMode { Truncate, Overflow };

/// How a text looks. `FontData{}` is an empty record; `Default` is what new texts start with.
struct FontData {
    Ref<Font> font;
    int fontSize = 0;
    FontStyle fontStyle = FontStyle::Normal;
    bool bestFit = false;    // uses the largest size from `minSize` to `maxSize` at which the text fits
    int minSize = 0, maxSize = 0;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool alignByGeometry = false;    // aligns the visible ink, not the lines
    bool richText = false;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    float lineSpacing = 0;

    /// `font`, or the default font if that is null.
    const Ref<Font>& GetFont() const { return font ? font : defaultFont; }

    static Ref<Font> defaultFont;
    static FontData Default();
    static void Describe();

    friend bool operator==(const FontData&, const FontData&) = default;
};

}    // namespace engine
