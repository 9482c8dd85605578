/*
 * Shifts the letters of a text sideways in proportion to their place in the line. Modify walks the
 * lines of the text generator and has GetRegexMatchedTags find the tags in each, since tags have
 * quads but must not widen the line. The index glyph runs through the quads of the whole text, in
 * step with place, which restarts with each line.
 */
#include "ui/effects/meshes/UILetterSpacing.h"

#include "engine/base/Log.h"
#include "engine/object/SceneObject.h"
#include "ui/effects/EffectDescription.h"
#include "ui/effects/meshes/LetterQuads.h"

namespace client {

void UILetterSpacing::Describe() {
    EffectDescription<UILetterSpacing, UIMeshEffect>("Zolten.UILetterSpacing")
        .Setting("spacing", &UILetterSpacing::spacing)
        .Needs<Text>();
}

// Tries the alternatives of RegexTags in turn at each opening bracket. A letter b between its two
// bold tags makes 8 characters: the matches are at 0 and 4, with lengths 3 and 4, and the length
// without tags is 8 - 7 = 1.
std::vector<UILetterSpacing::Match> UILetterSpacing::GetRegexMatchedTags(std::u32string_view text,
                                                                         std::size_t& lengthWithoutTags) {
    // Players write these texts, and for some of them a regex library takes ages or the whole stack. This parser takes one
    // pass: ".*?>" ends at the next ">" of the line, wherever its tag begins.
    constexpr std::string_view wildcard = ".*?";
    std::vector<Match> matches;
    lengthWithoutTags = text.size();
    std::size_t nextEnd = 0;
    for (std::size_t place = text.find('<'); place != text.npos; place = text.find('<', place)) {
        std::size_t length = 0;
        for (std::string_view rest = RegexTags; !rest.empty() && length == 0;) {
            const std::string_view tag = rest.substr(0, rest.find('|'));
            rest.remove_prefix(std::min(rest.size(), tag.size() + 1));
            const std::string_view start = tag.substr(0, tag.find(wildcard));
            if (!std::equal(start.begin(), start.end(), text.begin() + static_cast<std::ptrdiff_t>(place),
                            text.begin() + static_cast<std::ptrdiff_t>(std::min(place + start.size(), text.size()))))
                continue;
            length = start.size();
            if (start == tag) continue;
            // Searches again only when the last end found lies behind, so that many unfinished
            // tags on a long line don't each scan it anew.
            if (nextEnd < place + length) nextEnd = std::min(text.find_first_of(U">\n", place + length), text.size());
            // If the line or the text ends before a closing bracket, the length goes back to 0 and
            // the next alternative is tried.
            length = nextEnd < text.size() && text[nextEnd] == '>' ? nextEnd + 1 - place : 0;
        }
        if (length > 0) matches.push_back({place, length});
        lengthWithoutTags -= length;
        // At least one step, or the search would find the same bracket forever.
        place += std::max<std::size_t>(length, 1);
    }
    return matches;
}

bool UILetterSpacing::Modify(std::vector<UIVertex>& verts) {
    auto* text = owner.GetComponent<Text>();
    if (!text) {
        Log::Warning("LetterSpacing: Missing Text component");
        return false;
    }
    const FontData& data = text->GetFontData();
    const float letterOffset = spacing * static_cast<float>(data.fontSize);
    const std::vector<RichText::Character>& shown = text->GetGenerator().GetCharacters();
    std::u32string characters;
    for (const RichText::Character& character : shown) characters += character.code;

    const std::vector<TextGenerator::Line>& lines = text->GetGenerator().GetLines();
    const auto visibleCount = static_cast<std::size_t>(text->GetGenerator().GetVisibleCharacterCount());
    LetterQuads quads(verts, static_cast<int>(visibleCount));
    std::size_t glyph = 0;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const auto start = static_cast<std::size_t>(lines[i].firstCharacter);
        const std::size_t end = i + 1 < lines.size() ? static_cast<std::size_t>(lines[i + 1].firstCharacter) : characters.size();
        // Keeps the unsigned differences below from wrapping around.
        if (start > end || glyph > visibleCount) return true;
        std::u32string line = characters.substr(start, end - start);
        if (visibleCount - glyph < line.size()) {    // the text was cut off
            line.resize(visibleCount - glyph);
            line += ' ';
        }
        std::size_t length = line.size();
        std::vector<Match> tags;
        if (data.richText) {
            tags = GetRegexMatchedTags(line, length);
            // A tag without its counterpart is shown as plain text.
            std::erase_if(tags, [&](const Match& tag) {
                const bool isPlain = !shown[start + tag.index].isTag;
                // GetRegexMatchedTags has already taken these characters off the length, so they
                // are added again.
                if (isPlain) length += tag.length;
                return isPlain;
            });
        }
        const float trailing = line.ends_with(U' ') || line.ends_with(U'\n') ? 1 : 0;
        // Keeps the line aligned. Three letters and a line feed have a length of 4 and a trailing
        // of 1. With a factor of 0.5 and a letterOffset of 2, this is 0.5 * 2 * (1 - 3) = -2, so
        // the letters move by -2, 0 and 2.
        const float lineOffset = AlignmentFactor(data.alignment) * letterOffset * (trailing - (static_cast<float>(length) - 1));

        auto tag = tags.begin();
        int letter = 0;
        for (std::size_t place = 0; place < line.size(); ++place, ++glyph, ++letter) {
            if (tag != tags.end() && tag->index == place) {
                // Goes to the last character of the tag; the loop then steps past it. Since letter
                // is lowered to make up for that step, the next letter gets the number that it
                // would have without the tag.
                place += tag->length - 1;
                glyph += tag->length - 1;
                --letter;
                ++tag;
            }
            // Ends the work but keeps the shifts made so far.
            if (!quads.Has(glyph)) return true;
            quads.Move(glyph, {lineOffset + letterOffset * static_cast<float>(letter), 0});
        }
    }
    return true;
}

}    // namespace client
