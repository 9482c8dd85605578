#pragma once

#include "engine/text/FontData.h"
#include "engine/text/RichText.h"

namespace engine {

/// What a text is laid out with.
struct TextGenerationSettings {
    FontData fontData;
    Color color = white;
    Vector2 extents{0.0f};    // the rectangle that it has to fit, in units
    Vector2 pivot{0.0f};      // where in it the origin lies
    float scaleFactor = 1;    // pixels a unit: letters are drawn for the size that they have on the screen

    friend bool operator==(const TextGenerationSettings&, const TextGenerationSettings&) = default;
};

/// Turns a text into the quads of its letters. It remembers what it did last, so asking the same again costs nothing.
///     generator.Populate("你好", settings);
///     for (const TextGenerator::Quad& quad : generator.GetQuads()) ...
/// All results are in pixels: divide by the settings' scale factor for units. Sizes are found without drawing a letter, and
/// only those that show are drawn.
class TextGenerator {
public:
    /// One for each character that was laid out, in order; those of spaces, line feeds and tags have no area.
    struct Quad {
        int character = 0;      // its place in the text, counted in characters
        float pen = 0;          // where it begins, the room before its ink included
        Rectangle place, uv;    // seen from the pivot
        Color32 color;
    };
    struct Line {
        int firstCharacter = 0;
        float top = 0, height = 0;
        float end = 0;    // behind the last character
    };

    void Populate(std::string_view text, const TextGenerationSettings& settings);
    const std::vector<Quad>& GetQuads() const { return quads; }
    const std::vector<Line>& GetLines() const { return lines; }
    /// The characters of the text, those that were cut off included.
    const std::vector<RichText::Character>& GetCharacters() const { return richText.characters; }
    /// How many characters were laid out; fewer than the text has when it was cut.
    int GetVisibleCharacterCount() const { return static_cast<int>(quads.size()); }
    /// Whether letters are missing that the font has room for only in the next frame.
    bool IsWaiting() const { return isWaiting; }
    /// The size that was found with best fit, in units.
    int GetFittedSize() const { return fittedSize; }

    /// Where a caret before a character stands; one behind the last character is fine too. Nothing when it was cut off.
    struct Place {
        float x = 0, top = 0, height = 0;
    };
    std::optional<Place> FindPlace(int character) const;
    /// The character before which a caret stands nearest to a point.
    int FindCharacterAt(Vector2 point) const;

    /// Without any line break but those in the text.
    float GetPreferredWidth(std::string_view text, const TextGenerationSettings& settings);
    /// Of all lines, broken at the width of the extents.
    float GetPreferredHeight(std::string_view text, const TextGenerationSettings& settings);
    /// How far the pen moved on behind each character, in the text of the last call of any kind.
    const std::vector<float>& GetAdvances() const { return advances; }

    /// The next call does its work even if nothing has changed.
    void Invalidate() { isPopulated = false; }

private:
    struct Row {
        int first = 0, end = 0;    // characters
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
    std::vector<std::uint64_t> letters;    // kept for its memory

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
