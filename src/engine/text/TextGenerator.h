#pragma once

#include "engine/text/FontData.h"
#include "engine/text/RichText.h"

namespace engine {

/// The settings for the layout of a text.
struct TextGenerationSettings {
    FontData fontData;
    Color color = white;
    Vector2 extents{0.0f};    // the size of the text's rectangle, in units
    Vector2 pivot{0.0f};      // the origin's place in the rectangle, from 0 to 1
    float scaleFactor = 1;    // pixels per unit, so that letters are drawn in their size on the screen

    friend bool operator==(const TextGenerationSettings&, const TextGenerationSettings&) = default;
};

/// Turns a text into the quads of its letters. The last result is cached, so repeating the same call costs nothing.
///     generator.Populate("你好", settings);
///     for (const TextGenerator::Quad& quad : generator.GetQuads()) ...
/// All results are in pixels: divide by the settings' scale factor for units. Measuring a text does not draw its letters, and
/// letters that are cut off are never drawn.
class TextGenerator {
public:
    /// The place of a character that was laid out. Spaces, line feeds and tags have a quad without area.
    struct Quad {
        int character = 0;      // index in the text's characters
        float pen = 0;          // x where the character begins, including the space before its ink
        Rectangle place, uv;    // `place` is relative to the pivot
        Color32 color;
    };
    struct Line {
        int firstCharacter = 0;
        float top = 0, height = 0;
        float end = 0;    // x behind the last character
    };

    void Populate(std::string_view text, const TextGenerationSettings& settings);
    const std::vector<Quad>& GetQuads() const { return quads; }
    const std::vector<Line>& GetLines() const { return lines; }
    /// All characters of the text, including those that were cut off.
    const std::vector<RichText::Character>& GetCharacters() const { return richText.characters; }
    /// The number of characters that were laid out; less than the text has when some were cut off.
    int GetVisibleCharacterCount() const { return static_cast<int>(quads.size()); }
    /// Whether letters are missing because the font's texture has no room before the next frame.
    bool IsWaiting() const { return isWaiting; }
    /// The font size in units; with `bestFit`, the one that was chosen.
    int GetFittedSize() const { return fittedSize; }

    /// The place of a caret in front of a character. The index may also be one past the last character. Empty when the character
    /// was cut off.
    struct Place {
        float x = 0, top = 0, height = 0;
    };
    std::optional<Place> FindPlace(int character) const;
    /// The character in front of which a caret is closest to a point.
    int FindCharacterAt(Vector2 point) const;

    /// The width without automatic line breaks.
    float GetPreferredWidth(std::string_view text, const TextGenerationSettings& settings);
    /// The height of all lines, wrapped at the width of the extents unless the settings let lines overflow.
    float GetPreferredHeight(std::string_view text, const TextGenerationSettings& settings);
    /// The advance of each character, from the last call that laid out or measured a text.
    const std::vector<float>& GetAdvances() const { return advances; }

    /// Makes the next `Populate` lay out the text again even if nothing has changed.
    void Invalidate() { isPopulated = false; }

private:
    struct Row {
        int first = 0, end = 0;    // indices of characters
        float width = 0;           // without spaces at its end
        float ascent = 0, height = 0;
    };
    void Read(std::string_view text, const TextGenerationSettings& settings);
    void Measure(const TextGenerationSettings& settings, int size);
    void BreakRows(float width);
    float GetRowsHeight() const;
    int FindFittingSize(const TextGenerationSettings& settings);
    void CutRows(const TextGenerationSettings& settings);
    int FindLargestDrawn();
    void PlaceQuads(const TextGenerationSettings& settings);

    RichText richText;
    std::vector<float> advances;    // of each character
    // One for each style of the text.
    std::vector<int> sizes;    // in pixels
    std::vector<FontStyle> fontStyles;
    std::vector<Row> rows;
    Ref<Font> font;
    float lineSpacing = 1;
    std::vector<std::uint64_t> letters;    // a member to reuse its memory

    std::vector<Quad> quads;
    std::vector<Line> lines;
    int fittedSize = 0;

    std::string lastText;
    TextGenerationSettings lastSettings;
    unsigned lastVersion = 0;
    bool isPopulated = false;
    bool isWaiting = false;
};

}    // namespace engine
