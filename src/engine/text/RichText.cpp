/*
 * Turns a string into a flat list of characters, each with the index of its style, and a list of
 * these styles. `Read` decodes the text and calls `ReadTags` only if tags are wanted and a "<"
 * occurs. `ReadTags` works in two passes: the first collects tags through `ReadTag` and pairs
 * them, the second walks over the pairs and gives each character its style. Tags stay in the list,
 * marked with `isTag`, so indices still count every character of the source text.
 */
#include "engine/text/RichText.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

struct NamedColor {
    std::string_view name;
    std::uint32_t value;
};
// The values are red, green, blue and alpha from the highest byte to the lowest: orange is 0xff,
// 0xa5, 0x00 and the opaque 0xff.
constexpr NamedColor namedColors[] = {
    {"aqua", 0x00ffffff},     {"black", 0x000000ff},   {"blue", 0x0000ffff},   {"brown", 0xa52a2aff},  {"cyan", 0x00ffffff},
    {"darkblue", 0x0000a0ff}, {"fuchsia", 0xff00ffff}, {"green", 0x008000ff},  {"grey", 0x808080ff},   {"lightblue", 0xadd8e6ff},
    {"lime", 0x00ff00ff},     {"magenta", 0xff00ffff}, {"maroon", 0x800000ff}, {"navy", 0x000080ff},   {"olive", 0x808000ff},
    {"orange", 0xffa500ff},   {"purple", 0x800080ff},  {"red", 0xff0000ff},    {"silver", 0xc0c0c0ff}, {"teal", 0x008080ff},
    {"white", 0xffffffff},    {"yellow", 0xffff00ff},
};

constexpr std::string_view tagNames[] = {"b", "i", "color", "size", "material"};    // in the order of `TagKind`

std::string_view WithoutQuotes(std::string_view text) {
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front())
        return text.substr(1, text.size() - 2);
    return text;
}

}    // namespace

std::optional<Color> ReadColor(std::string_view text) {
    text = WithoutQuotes(text);
    std::uint32_t value = 0;
    if (text.starts_with('#')) {
        std::string digits(text.substr(1));
        // Short forms are brought to eight digits: "f80" becomes "ff8800" and then "ff8800ff",
        // which is opaque.
        if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
        if (digits.size() == 6) digits += "ff";
        const char* end = digits.data() + digits.size();
        const auto [rest, error] = std::from_chars(digits.data(), end, value, 16);
        // `from_chars` stops at the first character that is no hex digit and still reports
        // success, so `rest` must have reached the end. The length is checked too, as "#12" would
        // otherwise be read as a number.
        if (digits.size() != 8 || error != std::errc() || rest != end) return std::nullopt;
    } else {
        const std::string name = ToLower(text);
        const auto* found = std::find_if(std::begin(namedColors), std::end(namedColors),
                                         [&](const NamedColor& each) { return each.name == name; });
        if (found == std::end(namedColors)) return std::nullopt;
        value = found->value;
    }
    const auto channel = [&](int shift) { return static_cast<std::uint8_t>(value >> shift); };
    return Color32(channel(24), channel(16), channel(8), channel(0)).ToColor();
}

void RichText::Read(std::string_view text, bool hasTags) {
    characters.clear();
    // Style 0 changes nothing. Characters outside all tags keep it, and every other style is
    // derived from it.
    styles.assign(1, {});
    for (std::size_t position = 0; position < text.size();) characters.push_back({NextCharacter(text, position)});
    if (hasTags && text.find('<') != std::string_view::npos) ReadTags();
}

// Reads the tag whose "<" is at `first`. False means that the characters stay plain text; `tag`
// may be partly filled then.
bool RichText::ReadTag(int first, Tag& tag) {
    const int count = static_cast<int>(characters.size());
    int end = first + 1;
    body.clear();
    // Stopping at the next "<" lets "a < b <i>" still find its "<i>", and keeps the scans from
    // overlapping, however many "<" a text has.
    for (; end < count && characters[end].code != '>' && characters[end].code != '<'; ++end)
        AppendCharacter(body, characters[end].code);
    if (end == count || characters[end].code != '>') return false;

    std::string_view name = body, value;
    tag = {.first = first, .last = end, .isClosing = body.starts_with('/')};
    if (tag.isClosing) name.remove_prefix(1);
    const std::size_t equals = name.find('=');
    if (equals != std::string_view::npos) {
        value = name.substr(equals + 1);
        name = name.substr(0, equals);
    }
    const auto* found = std::find_if(std::begin(tagNames), std::end(tagNames), [&](std::string_view each) {
        // Setting the bit of the space turns ASCII capitals into small letters: 'B' is 0x42 and
        // becomes 0x62, 'b'.
        return std::equal(each.begin(), each.end(), name.begin(), name.end(),
                          [](char wanted, char letter) { return wanted == (letter | ' '); });
    });
    if (found == std::end(tagNames)) return false;
    tag.kind = static_cast<TagKind>(found - std::begin(tagNames));
    // A closing tag needs only its name; a value behind it is ignored.
    if (tag.isClosing) return true;
    switch (tag.kind) {
        case TagKind::Color:
            tag.color = ReadColor(value);
            return tag.color.has_value();
        case TagKind::Size:
            tag.size = ParseNumber<int>(value).value_or(0);
            return tag.size > 0;
        case TagKind::Material:
            return !value.empty();
        default:
            return value.empty();
    }
}

void RichText::ReadTags() {
    // Players can send any text, so this must take linear time: each tag stores the tag of its kind that was open before it, and
    // no search is needed.
    tags.clear();
    open.clear();
    std::array<int, std::size(tagNames)> lastOpen{};    // for each kind, its index in `open` plus 1; 0: none is open
    for (int i = 0; i < static_cast<int>(characters.size()); ++i) {
        Tag tag;
        if (characters[i].code != '<' || !ReadTag(i, tag)) continue;
        int& last = lastOpen[static_cast<std::size_t>(tag.kind)];
        if (tag.isClosing) {
            if (last == 0) continue;
            tags[open[last - 1]].isMatched = tag.isMatched = true;
            // Closes the tag and everything opened inside it. In "<b><i>x</b>", `open` holds both
            // tags and `last` is 1, so "<i>" is removed first, unmatched, and then "<b>". The loop
            // needs its own copy of `last`, because it overwrites that entry when it restores
            // `openBefore`.
            for (const int first = last; static_cast<int>(open.size()) >= first; open.pop_back()) {
                const Tag& closed = tags[open.back()];
                lastOpen[static_cast<std::size_t>(closed.kind)] = closed.openBefore;
            }
        } else {
            open.push_back(static_cast<int>(tags.size()));
            tag.openBefore = std::exchange(last, static_cast<int>(open.size()));
        }
        tags.push_back(tag);
    }

    outerStyles.clear();    // the styles to return to when tags close
    std::uint16_t style = 0;
    int next = 0;
    for (const Tag& tag : tags) {
        if (!tag.isMatched) continue;
        // Characters up to the end of the tag still get the style from before it; those from "<"
        // on are marked as tag.
        for (; next <= tag.last; ++next) {
            characters[next].style = style;
            characters[next].isTag = next >= tag.first;
        }
        if (tag.isClosing) {
            // Can't be empty: matched tags are properly nested, since unmatched ones between them
            // were skipped.
            style = outerStyles.back();
            outerStyles.pop_back();
        } else {
            outerStyles.push_back(style);
            style = AddStyle(style, tag);
        }
    }
    for (; next < static_cast<int>(characters.size()); ++next) characters[next].style = style;
}

std::uint16_t RichText::AddStyle(std::uint16_t outer, const Tag& tag) {
    // Indices have 16 bits. Once 65536 styles exist, further tags are hidden but change nothing.
    if (styles.size() > 0xffff) return outer;
    Style style = styles[outer];
    if (tag.kind == TagKind::Bold) style.isBold = true;
    if (tag.kind == TagKind::Italic) style.isItalic = true;
    if (tag.kind == TagKind::Size) style.size = tag.size;
    if (tag.kind == TagKind::Color) style.color = tag.color;
    styles.push_back(style);
    return static_cast<std::uint16_t>(styles.size() - 1);
}

}    // namespace engine
