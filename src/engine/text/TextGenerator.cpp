/*
 * Lays out a text as one quad per character. `Read` picks the font and splits the text, `Measure`
 * finds the pixel size and advance of each letter, and `BreakRows` divides the characters into
 * rows. `Populate` runs these steps, drops the rows that don't fit and places the quads, while the
 * preferred sizes stop after the rows. All steps share the members they fill, so each relies on
 * those before it having run for the same text and size. Rows follow each other without gaps from
 * character 0, so a quad's index is also its character's index, which `FindPlace` and
 * `FindCharacterAt` need.
 */
#include "engine/text/TextGenerator.h"

#include <algorithm>
#include <cmath>

#include "engine/text/RoundToPixel.h"

namespace engine {
namespace {

// Longer texts are cut off: players can send texts of any length, and an outline draws each letter five times.
constexpr int mostQuads = 16'000;
constexpr float mostSpacing = 1000;      // in lines; scripts may pass infinity, which would give letters no valid position
constexpr float roundingSlack = 0.1f;    // pixels; a text must fit its own preferred size

bool IsOneOf(char32_t character, std::u32string_view set) { return set.find(character) != std::u32string_view::npos; }

/// Chinese, Japanese and Korean letters: a line may end behind each of them.
bool IsWide(char32_t character) {
    // The upper ends are exclusive: the last Hangul syllable is 0xd7a3.
    return (character >= 0x2e80 && character < 0xa4d0) || (character >= 0xac00 && character < 0xd7a4) ||
           (character >= 0xf900 && character < 0xfb00) || (character >= 0xfe30 && character < 0xfe50) ||
           (character >= 0xff00 && character < 0xffef) || character >= 0x20000;
}

// The order of the tests matters. A space never starts a row, so in "a  b" the only place is
// before "b". Behind a space any other character may start a row, even "!", because the
// punctuation rules come later. These keep closing marks off the start of a row and opening marks
// off its end.
bool CanBreakBetween(char32_t before, char32_t behind) {
    if (behind == ' ') return false;
    if (before == '-' && behind >= '0' && behind <= '9') return false;    // "-25%"
    if (before == ' ' || before == '\t' || before == '-' || before == 0x200b) return true;
    if (IsOneOf(behind, U"!),.:;?]}%，。、；：？！）》」』】〕”’…—～·％") || IsOneOf(before, U"([{（《「『【〔“‘￥"))
        return false;
    return IsWide(before) || IsWide(behind);
}

bool CanHaveInk(const RichText::Character& character) { return !character.isTag && character.code > ' '; }

// The anchor as a share of the free space: `MiddleRight` is 5, so its column is 5 % 3 = 2, which
// gives 1, and its row is 5 / 3 = 1, which gives 0.5.
float ColumnOf(TextAnchor anchor) { return static_cast<float>(static_cast<int>(anchor) % 3) * 0.5f; }
float RowOf(TextAnchor anchor) { return static_cast<float>(static_cast<int>(anchor) / 3) * 0.5f; }

}    // namespace

void TextGenerator::Read(std::string_view text, const TextGenerationSettings& settings) {
    // The functions for preferred sizes come through here too and overwrite the rows and advances,
    // so the next `Populate` must not take its shortcut.
    isPopulated = false;
    font = settings.fontData.GetFont() ? settings.fontData.GetFont() : Font::System();
    const float spacing = settings.fontData.lineSpacing;
    // `clamp` would let NaN through, so it is caught first. Negative spacing is allowed.
    lineSpacing = std::isnan(spacing) ? 1 : std::clamp(spacing, -mostSpacing, mostSpacing);
    richText.Read(text, settings.fontData.richText);
}

// `size` is in units and applies to characters without a size tag. `sizes` and `fontStyles` get
// one entry per style, `advances` one per character, tags included, so that the indices stay the
// same.
void TextGenerator::Measure(const TextGenerationSettings& settings, int size) {
    const FontStyle plain = settings.fontData.fontStyle;
    // At least one pixel, however small the scale is: 14 units at a scale of 1.5 are 21 pixels,
    // and 1 unit at 0.2 is still 1.
    const auto pixels = [&](int units) { return std::max(RoundToInt(static_cast<float>(units) * settings.scaleFactor), 1); };
    sizes.clear();
    fontStyles.clear();
    for (const RichText::Style& style : richText.styles) {
        sizes.push_back(pixels(style.size > 0 ? style.size : size));
        const bool isBold = style.isBold || plain == FontStyle::Bold || plain == FontStyle::BoldAndItalic;
        const bool isItalic = style.isItalic || plain == FontStyle::Italic || plain == FontStyle::BoldAndItalic;
        // Relies on the order of `FontStyle`: Normal 0, Bold 1, Italic 2, BoldAndItalic 3.
        fontStyles.push_back(static_cast<FontStyle>(isBold + 2 * isItalic));
    }
    advances.clear();
    for (const RichText::Character& character : richText.characters) {
        const char32_t code = character.code;
        const int letterSize = sizes[character.style];
        const FontStyle style = fontStyles[character.style];
        advances.push_back(character.isTag || code == '\n' || code == '\r' ? 0
                           : code == '\t'                                  ? font->GetAdvance(' ', letterSize, style) * 4
                                                                           : font->GetAdvance(code, letterSize, style));
    }
}

// Fills a row until a letter crosses `width`, then goes back to the last possible break. With
// advances of 10 and a width of 45, "ab cd" overflows at "d": the row ends before "c" with a width
// of 20, and "c" is placed again at the start of the next row. There is at least one row
// afterwards, even for an empty text, and `CutRows` relies on that.
void TextGenerator::BreakRows(float width) {
    rows.clear();
    const std::vector<RichText::Character>& characters = richText.characters;
    const int count = static_cast<int>(characters.size());
    Row row;
    float pen = 0;           // behind the last character of the row
    int breakPlace = 0;      // where the row may end
    float breakWidth = 0;    // the row's width if it ends there
    char32_t before = 0;     // the last character that is no tag
    const auto finish = [&](int end, float rowWidth) {
        row.end = end;
        row.width = rowWidth;
        rows.push_back(row);
        row = {.first = end};
        pen = 0;
        breakPlace = end;
        breakWidth = 0;
        before = 0;
    };
    for (int i = 0; i < count; ++i) {
        const char32_t code = characters[i].code;
        if (characters[i].isTag) continue;
        if (code == '\n') {
            // The line feed belongs to the row it ends. A text that ends with one gets an empty
            // last row.
            finish(i + 1, row.width);
            continue;
        }
        if (i > row.first && before && CanBreakBetween(before, code)) {
            breakPlace = i;
            breakWidth = row.width;
        }
        const float next = pen + advances[i];
        // Spaces may stick out, so they never cause a break. `before` is 0 at the start of a row,
        // so each row takes at least one letter, even if that is wider than the row; otherwise the
        // loop would never move on.
        if (code != ' ' && next > width + roundingSlack && before) {
            // End the row at the last place where it may end. A word that is longer than a row is cut.
            const bool isWord = breakPlace > row.first;
            const int end = isWord ? breakPlace : i;
            finish(end, isWord ? breakWidth : row.width);
            // The loop's increment then continues at `end`, the first character of the new row.
            i = end - 1;
            continue;
        }
        pen = next;
        // Spaces at the end don't count, or centred and right-aligned rows would be shifted to the
        // left.
        if (code != ' ') row.width = pen;
        before = code;
    }
    finish(count, row.width);

    for (Row& each : rows) {
        // An empty line is as high as the text around it.
        int size = each.first < count ? sizes[characters[each.first].style] : sizes[count > 0 ? characters[count - 1].style : 0];
        bool isFirst = true;
        for (int i = each.first; i < each.end; ++i) {
            if (characters[i].isTag || characters[i].code == '\n') continue;
            const int own = sizes[characters[i].style];
            // The first letter replaces the starting size instead of competing with it, so that
            // size counts only in rows without letters.
            size = std::exchange(isFirst, false) ? own : std::max(size, own);
        }
        each.ascent = font->GetAscent(size);
        each.height = font->GetLineHeight(size);
    }
}

// The spacing applies between rows, so the last one counts in full: three rows of 20 with a
// spacing of 1.5 are 30 + 30 + 20 = 80 high.
float TextGenerator::GetRowsHeight() const {
    float height = rows.empty() ? 0 : rows.back().height;
    for (std::size_t i = 0; i + 1 < rows.size(); ++i) height += rows[i].height * lineSpacing;
    return height;
}

// Searches by halving, on the assumption that a text which fits at one size also fits at all
// smaller ones. The rows are left as the last attempt made them, so the caller must measure again.
int TextGenerator::FindFittingSize(const TextGenerationSettings& settings) {
    const FontData& data = settings.fontData;
    const Vector2 extents = settings.extents * settings.scaleFactor;
    const auto fits = [&](int size) {
        Measure(settings, size);
        BreakRows(data.horizontalOverflow == HorizontalWrapMode::Wrap ? extents.x : std::numeric_limits<float>::max());
        float width = 0;
        for (const Row& row : rows) width = std::max(width, row.width);
        return GetRowsHeight() <= extents.y + roundingSlack && width <= extents.x + roundingSlack;
    };
    int low = std::max(data.minSize, 1), high = std::max(data.maxSize, low);
    while (low < high) {
        // Rounds up, or `low = middle` would repeat forever when two sizes are left. From 10 to 40
        // the first attempt is 25.
        const int middle = low + (high - low + 1) / 2;    // can't overflow, even if `maxSize` is the largest `int`
        if (fits(middle))
            low = middle;
        else
            high = middle - 1;
    }
    // The smallest size is returned even if the text doesn't fit at it.
    return low;
}

void TextGenerator::Populate(std::string_view text, const TextGenerationSettings& settings) {
    const Ref<Font> wanted = settings.fontData.GetFont() ? settings.fontData.GetFont() : Font::System();
    // The version is compared too, because a rebuilt font texture makes the stored `uv` of all
    // quads invalid.
    if (isPopulated && font == wanted && lastVersion == font->GetVersion() && lastText == text && lastSettings == settings)
        return;
    Read(text, settings);
    fittedSize = settings.fontData.bestFit ? FindFittingSize(settings) : settings.fontData.fontSize;
    Measure(settings, fittedSize);
    const bool isWrapping = settings.fontData.horizontalOverflow == HorizontalWrapMode::Wrap;
    BreakRows(isWrapping ? settings.extents.x * settings.scaleFactor : std::numeric_limits<float>::max());
    // Must come before placing: the vertical alignment uses the height of the remaining rows.
    CutRows(settings);
    // Drawing a letter can rebuild the font's texture. Glyphs found before that are invalid, so start over.
    do {
        lastVersion = font->GetVersion();
        PlaceQuads(settings);
    } while (lastVersion != font->GetVersion());
    lastText = text;
    lastSettings = settings;
    isPopulated = true;
}

void TextGenerator::CutRows(const TextGenerationSettings& settings) {
    while (rows.size() > 1 && rows.back().first >= mostQuads) rows.pop_back();
    // Rows may be long, so the last one is shortened as well. Tags and spaces count towards the
    // limit, as they have quads too.
    rows.back().end = std::min(rows.back().end, mostQuads);
    if (settings.fontData.verticalOverflow != VerticalWrapMode::Truncate) return;
    // The first line is always shown, or a rectangle that is slightly too low would hide its text.
    const float most = settings.extents.y * settings.scaleFactor + roundingSlack;
    // Sizes and line heights are rounded to whole pixels, which adds up to two pixels a line on some screens. Lines that fit in
    // units are shown on all screens.
    const auto fitsInUnits = [&](std::size_t last, float pixels) {
        // Rejects hopeless rows without walking over their characters: for the third row, more
        // than 6 pixels too many can't come from rounding.
        if (pixels > most + 2 * static_cast<float>(last + 1)) return false;
        float height = 0;
        for (std::size_t i = 0; i <= last; ++i) {
            int size = 1;
            for (int c = rows[i].first; c < rows[i].end; ++c) {
                const int own = richText.styles[richText.characters[c].style].size;
                if (!richText.characters[c].isTag) size = std::max(size, own > 0 ? own : fittedSize);
            }
            height += font->GetLineHeight(size) * (i < last ? lineSpacing : 1);
        }
        return height <= settings.extents.y + roundingSlack;
    };
    float height = 0;
    std::size_t fitting = 0;
    for (; fitting < rows.size(); ++fitting) {
        const float end = height + rows[fitting].height;
        // With rows of 20, a spacing of 1.5 and a height of 50, the second row ends at 30 + 20 =
        // 50 and stays. The third would end at 80, far beyond the slack, and is cut.
        if (fitting > 0 && end > most && !fitsInUnits(fitting, end)) break;
        height += rows[fitting].height * lineSpacing;
    }
    rows.resize(fitting);
}

/// The largest size in which letters are drawn; larger ones are scaled up. This keeps the text within its share of the texture.
int TextGenerator::FindLargestDrawn() {
    const int room = font->GetRoomForText();
    const std::int64_t count = rows.empty() ? 0 : rows.back().end;
    const int largestSize = *std::max_element(sizes.begin(), sizes.end());
    // A cheap upper bound, as if each character were a different letter of the largest size. Most
    // short texts need no exact count.
    if (count * Font::GetPictureArea(largestSize, Font::largestPicture) <= room) return Font::largestPicture;

    letters.clear();
    for (int i = 0; i < count; ++i) {
        const RichText::Character& character = richText.characters[i];
        if (CanHaveInk(character))
            letters.push_back(std::uint64_t{character.code} << 40 |
                              static_cast<std::uint64_t>(std::min(sizes[character.style], Font::largestPicture)) << 8 |
                              static_cast<std::uint64_t>(fontStyles[character.style]));
    }
    std::sort(letters.begin(), letters.end());
    letters.erase(std::unique(letters.begin(), letters.end()), letters.end());
    int largest = Font::largestPicture;
    const auto fits = [&] {
        std::int64_t area = 0;
        for (const std::uint64_t letter : letters) area += Font::GetPictureArea(letter >> 8 & 0xffff, largest);
        return area <= room;
    };
    while (largest > Font::smallestPicture && !fits()) largest /= 2;
    return largest;
}

// Computes quads and lines from the finished rows. It can run several times for one text, so it
// starts by emptying its results and asks for the largest drawn size anew.
void TextGenerator::PlaceQuads(const TextGenerationSettings& settings) {
    quads.clear();
    lines.clear();
    isWaiting = false;
    const FontData& data = settings.fontData;
    const Vector2 extents = settings.extents * settings.scaleFactor;
    const int largestDrawn = FindLargestDrawn();

    // Letters are placed on whole pixels relative to the pivot, which the canvas puts on a whole pixel of the screen.
    const float left = -settings.pivot.x * extents.x, top = (1 - settings.pivot.y) * extents.y;
    // The y axis points up. With a pivot of 0.5, a height of 100 and rows of 40 in the middle,
    // `top` is 50 and the first row starts at 50 - 60 * 0.5 = 20.
    float rowTop = RoundToPixel(top - (extents.y - GetRowsHeight()) * RowOf(data.alignment));
    for (const Row& row : rows) {
        lines.push_back({row.first, rowTop, row.height});
        const float baseLine = RoundToPixel(rowTop - row.ascent);
        float pen = RoundToPixel(left + (extents.x - row.width) * ColumnOf(data.alignment));
        for (int i = row.first; i < row.end; ++i) {
            const RichText::Character& character = richText.characters[i];
            const RichText::Style& style = richText.styles[character.style];
            Glyph glyph;
            // Tags and spaces keep an empty glyph, but still get a quad, so the indices match the
            // characters.
            if (CanHaveInk(character))
                glyph = font->GetGlyph(character.code, sizes[character.style], fontStyles[character.style], largestDrawn);
            isWaiting |= glyph.isWaiting;
            Color color = style.color.value_or(settings.color);
            // A tag replaces the colour, but the opacity of the whole text still applies, so a
            // text fades as one.
            if (style.color) color.a *= settings.color.a;
            quads.push_back({i,
                             pen,
                             {pen + glyph.place.x, baseLine + glyph.place.y, glyph.place.width, glyph.place.height},
                             glyph.uv,
                             color});
            pen += advances[i];
        }
        lines.back().end = pen;
        rowTop -= row.height * lineSpacing;
    }
    if (!data.alignByGeometry) return;

    // Aligns the visible ink with the anchor, instead of the lines.
    Vector2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Quad& quad : quads) {
        // Quads without ink would stretch the bounds to places where nothing is visible.
        if (quad.place.width <= 0) continue;
        low = glm::min(low, quad.place.Position());
        high = glm::max(high, Vector2(quad.place.Right(), quad.place.Top()));
    }
    // True only if no quad has ink, when the bounds still have their starting values.
    if (low.x > high.x) return;
    const Vector2 room = extents - (high - low);
    // The distance from the ink's present edge to its wanted one. It is rounded, so letters stay
    // on whole pixels.
    const Vector2 move(RoundToPixel(left + room.x * ColumnOf(data.alignment) - low.x),
                       RoundToPixel(top - room.y * RowOf(data.alignment) - high.y));
    for (Quad& quad : quads) {
        quad.place.x += move.x;
        quad.place.y += move.y;
    }
}

// The position before a character. An index equal to the number of quads is valid and means the
// end of the last line; anything beyond, or a negative index, gives an empty result.
std::optional<TextGenerator::Place> TextGenerator::FindPlace(int character) const {
    // Searches from the end, so the first line that starts at or before the character is the one
    // that contains it.
    for (std::size_t i = lines.size(); i-- > 0;) {
        const Line& line = lines[i];
        if (character < line.firstCharacter) continue;
        const std::size_t index = static_cast<std::size_t>(character);
        if (index > quads.size()) return std::nullopt;
        return Place{index < quads.size() ? quads[index].pen : line.end, line.top, line.height};
    }
    return std::nullopt;
}

int TextGenerator::FindCharacterAt(Vector2 point) const {
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const bool isLast = i + 1 == lines.size();
        // Points above the text count for the first line, points below it for the last.
        if (!isLast && point.y < lines[i + 1].top) continue;
        // Stops before the last character of an inner line, as the index behind that already
        // belongs to the next line.
        const int end = isLast ? static_cast<int>(quads.size()) : lines[i + 1].firstCharacter - 1;
        for (int character = lines[i].firstCharacter; character < end; ++character) {
            const bool isLastOfLine = character + 1 >= static_cast<int>(quads.size()) || character + 1 == end;
            const float right = isLastOfLine ? lines[i].end : quads[character + 1].pen;
            // The middle of a letter decides: with pens at 0 and 10, a point at 4 is before the
            // letter and one at 6 is behind it.
            if (point.x < (quads[character].pen + right) / 2) return character;
        }
        return end;
    }
    return 0;
}

// Without a limit only line feeds end a row, so this is the longest line, in scaled pixels. It
// uses `fontSize`, even with `bestFit`.
float TextGenerator::GetPreferredWidth(std::string_view text, const TextGenerationSettings& settings) {
    Read(text, settings);
    Measure(settings, settings.fontData.fontSize);
    BreakRows(std::numeric_limits<float>::max());
    float width = 0;
    for (const Row& row : rows) width = std::max(width, row.width);
    return width;
}

// Needs the width in `settings.extents` when the text wraps, but ignores the height there and cuts
// no rows.
float TextGenerator::GetPreferredHeight(std::string_view text, const TextGenerationSettings& settings) {
    Read(text, settings);
    Measure(settings, settings.fontData.fontSize);
    const bool isWrapping = settings.fontData.horizontalOverflow == HorizontalWrapMode::Wrap;
    BreakRows(isWrapping ? settings.extents.x * settings.scaleFactor : std::numeric_limits<float>::max());
    return GetRowsHeight();
}

}    // namespace engine
