#include "engine/text/TextGenerator.h"

#include <cmath>

namespace engine {
namespace {

constexpr float roundingSlack = 0.1f;    // pixels: a text must fit the size that it asked for itself

bool IsOneOf(char32_t character, std::u32string_view set) { return set.find(character) != std::u32string_view::npos; }

/// Chinese, Japanese and Korean letters: a line may end behind each of them.
bool IsWide(char32_t character) {
    return (character >= 0x2e80 && character < 0xa4d0) || (character >= 0xac00 && character < 0xd7a4) ||
           (character >= 0xf900 && character < 0xfb00) || (character >= 0xfe30 && character < 0xfe50) ||
           (character >= 0xff00 && character < 0xffef) || character >= 0x20000;
}

bool CanBreakBetween(char32_t before, char32_t behind) {
    if (behind == ' ') return false;
    if (before == ' ' || before == '\t' || before == '-' || before == 0x200b) return true;
    if (IsOneOf(behind, U"!),.:;?]}%，。、；：？！）》」』】〕”’…—～·％") || IsOneOf(before, U"([{（《「『【〔“‘￥"))
        return false;
    return IsWide(before) || IsWide(behind);
}

float ColumnOf(TextAnchor anchor) { return static_cast<float>(static_cast<int>(anchor) % 3) * 0.5f; }
float RowOf(TextAnchor anchor) { return static_cast<float>(static_cast<int>(anchor) / 3) * 0.5f; }

}    // namespace

void TextGenerator::Prepare(std::string_view text, const TextGenerationSettings& settings, int size) {
    const FontData& data = settings.fontData;
    font = data.GetFont() ? data.GetFont() : Font::System();
    lineSpacing = data.lineSpacing;
    richText.Read(text, data.richText);

    const auto pixels = [&](int units) { return std::max(RoundToInt(static_cast<float>(units) * settings.scaleFactor), 1); };
    sizes.clear();
    std::vector<FontStyle> fontStyles;
    for (const RichText::Style& style : richText.styles) {
        sizes.push_back(pixels(style.size > 0 ? style.size : size));
        const bool isBold = style.isBold || data.fontStyle == FontStyle::Bold || data.fontStyle == FontStyle::BoldAndItalic;
        const bool isItalic = style.isItalic || data.fontStyle == FontStyle::Italic || data.fontStyle == FontStyle::BoldAndItalic;
        fontStyles.push_back(static_cast<FontStyle>(isBold + 2 * isItalic));
    }

    // Drawing a letter can rebuild the font's texture; what was found before is void then. Should the text be too much for
    // one texture, it shows what there is.
    for (int attempt = 0; attempt < 3; ++attempt) {
        const unsigned version = font->GetVersion();
        glyphs.assign(richText.characters.size(), {});
        for (std::size_t i = 0; i < glyphs.size(); ++i) {
            const RichText::Character& character = richText.characters[i];
            if (character.isTag || character.code == '\n' || character.code == '\r') continue;
            const bool isTab = character.code == '\t';
            const Glyph* glyph =
                font->GetGlyph(isTab ? U' ' : character.code, sizes[character.style], fontStyles[character.style]);
            if (!glyph) continue;
            glyphs[i] = *glyph;
            if (isTab) glyphs[i].advance *= 4;
        }
        if (font->GetVersion() == version) break;
    }
}

void TextGenerator::BreakRows(float width) {
    rows.clear();
    const std::vector<RichText::Character>& characters = richText.characters;
    const int count = static_cast<int>(characters.size());
    Row row;
    float pen = 0;           // behind the last character of the row
    int breakPlace = 0;      // where the row may end
    float breakWidth = 0;    // its width if it does
    char32_t before = 0;     // the last character that is no tag
    const auto finish = [&](int end, float rowWidth) {
        row.end = end;
        row.width = rowWidth;
        rows.push_back(row);
        row = {.first = end};
        pen = rowWidth = 0;
        breakPlace = end;
        breakWidth = 0;
        before = 0;
    };
    for (int i = 0; i < count; ++i) {
        const char32_t code = characters[i].code;
        if (characters[i].isTag) continue;
        if (code == '\n') {
            finish(i + 1, row.width);
            continue;
        }
        if (i > row.first && before && CanBreakBetween(before, code)) {
            breakPlace = i;
            breakWidth = row.width;
        }
        const float next = pen + glyphs[i].advance;
        if (code != ' ' && next > width + roundingSlack && before) {
            // Back to the last place where a line may end; a word that is longer than a line is cut.
            const bool isWord = breakPlace > row.first;
            const int end = isWord ? breakPlace : i;
            finish(end, isWord ? breakWidth : row.width);
            i = end - 1;
            continue;
        }
        pen = next;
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
            size = std::exchange(isFirst, false) ? own : std::max(size, own);
        }
        each.ascent = font->GetAscent(size);
        each.height = font->GetLineHeight(size);
    }
}

float TextGenerator::GetRowsHeight() const {
    float height = rows.empty() ? 0 : rows.back().height;
    for (std::size_t i = 0; i + 1 < rows.size(); ++i) height += rows[i].height * lineSpacing;
    return height;
}

int TextGenerator::FindFittingSize(std::string_view text, const TextGenerationSettings& settings) {
    const FontData& data = settings.fontData;
    const Vector2 extents = settings.extents * settings.scaleFactor;
    const auto fits = [&](int size) {
        Prepare(text, settings, size);
        BreakRows(data.horizontalOverflow == HorizontalWrapMode::Wrap ? extents.x : std::numeric_limits<float>::max());
        float width = 0;
        for (const Row& row : rows) width = std::max(width, row.width);
        return GetRowsHeight() <= extents.y + roundingSlack && width <= extents.x + roundingSlack;
    };
    int low = std::max(data.minSize, 1), high = std::max(data.maxSize, low);
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        if (fits(middle))
            low = middle;
        else
            high = middle - 1;
    }
    return low;
}

void TextGenerator::Populate(std::string_view text, const TextGenerationSettings& settings) {
    const Ref<Font> wanted = settings.fontData.GetFont() ? settings.fontData.GetFont() : Font::System();
    if (isPopulated && font == wanted && lastVersion == font->GetVersion() && lastText == text && lastSettings == settings)
        return;
    fittedSize = settings.fontData.bestFit ? FindFittingSize(text, settings) : settings.fontData.fontSize;
    Prepare(text, settings, fittedSize);
    const bool isWrapping = settings.fontData.horizontalOverflow == HorizontalWrapMode::Wrap;
    BreakRows(isWrapping ? settings.extents.x * settings.scaleFactor : std::numeric_limits<float>::max());
    PlaceQuads(settings);
    lastText = text;
    lastSettings = settings;
    lastVersion = font->GetVersion();
    isPopulated = true;
}

void TextGenerator::PlaceQuads(const TextGenerationSettings& settings) {
    quads.clear();
    lines.clear();
    const FontData& data = settings.fontData;
    const Vector2 extents = settings.extents * settings.scaleFactor;

    if (data.verticalOverflow == VerticalWrapMode::Truncate) {
        // The first line always shows: a rectangle that is a little low must not make its text vanish.
        float height = 0;
        std::size_t fitting = 0;
        while (fitting < rows.size() && (fitting == 0 || height + rows[fitting].height <= extents.y + roundingSlack))
            height += rows[fitting++].height * lineSpacing;
        rows.resize(fitting);
    }

    // Letters stand on whole pixels, seen from the pivot: the canvas puts that on a whole pixel of the screen.
    const float left = -settings.pivot.x * extents.x, top = (1 - settings.pivot.y) * extents.y;
    float rowTop = std::round(top - (extents.y - GetRowsHeight()) * RowOf(data.alignment));
    for (const Row& row : rows) {
        lines.push_back({row.first, rowTop, row.height});
        const float baseLine = std::round(rowTop - row.ascent);
        float pen = std::round(left + (extents.x - row.width) * ColumnOf(data.alignment));
        for (int i = row.first; i < row.end; ++i) {
            const Glyph& glyph = glyphs[i];
            const RichText::Style& style = richText.styles[richText.characters[i].style];
            Color color = style.color.value_or(settings.color);
            if (style.color) color.a *= settings.color.a;
            quads.push_back({i,
                             pen,
                             {pen + glyph.place.x, baseLine + glyph.place.y, glyph.place.width, glyph.place.height},
                             glyph.uv,
                             color});
            pen += glyph.advance;
        }
        lines.back().end = pen;
        rowTop -= row.height * lineSpacing;
    }
    if (!data.alignByGeometry) return;

    // Moves the ink, instead of the lines, to where the anchor wants it.
    Vector2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (const Quad& quad : quads) {
        if (quad.place.width <= 0) continue;
        low = glm::min(low, quad.place.Position());
        high = glm::max(high, Vector2(quad.place.Right(), quad.place.Top()));
    }
    if (low.x > high.x) return;
    const Vector2 room = extents - (high - low);
    const Vector2 move =
        glm::round(Vector2(left + room.x * ColumnOf(data.alignment) - low.x, top - room.y * RowOf(data.alignment) - high.y));
    for (Quad& quad : quads) {
        quad.place.x += move.x;
        quad.place.y += move.y;
    }
}

std::optional<TextGenerator::Place> TextGenerator::FindPlace(int character) const {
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
        if (!isLast && point.y < lines[i + 1].top) continue;
        const int end = isLast ? static_cast<int>(quads.size()) : lines[i + 1].firstCharacter - 1;
        for (int character = lines[i].firstCharacter; character < end; ++character) {
            const bool isLastOfLine = character + 1 >= static_cast<int>(quads.size()) || character + 1 == end;
            const float right = isLastOfLine ? lines[i].end : quads[character + 1].pen;
            if (point.x < (quads[character].pen + right) / 2) return character;
        }
        return end;
    }
    return 0;
}

float TextGenerator::GetPreferredWidth(std::string_view text, const TextGenerationSettings& settings) {
    isPopulated = false;
    Prepare(text, settings, settings.fontData.fontSize);
    BreakRows(std::numeric_limits<float>::max());
    float width = 0;
    for (const Row& row : rows) width = std::max(width, row.width);
    return width;
}

float TextGenerator::GetPreferredHeight(std::string_view text, const TextGenerationSettings& settings) {
    isPopulated = false;
    Prepare(text, settings, settings.fontData.fontSize);
    const bool isWrapping = settings.fontData.horizontalOverflow == HorizontalWrapMode::Wrap;
    BreakRows(isWrapping ? settings.extents.x * settings.scaleFactor : std::numeric_limits<float>::max());
    return GetRowsHeight();
}

}    // namespace engine
