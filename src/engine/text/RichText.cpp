#include "engine/text/RichText.h"

#include <algorithm>
#include <charconv>

#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

struct NamedColor {
    std::string_view name;
    std::uint32_t value;
};
constexpr NamedColor namedColors[] = {
    {"aqua", 0x00ffffff},     {"black", 0x000000ff},   {"blue", 0x0000ffff},   {"brown", 0xa52a2aff},  {"cyan", 0x00ffffff},
    {"darkblue", 0x0000a0ff}, {"fuchsia", 0xff00ffff}, {"green", 0x008000ff},  {"grey", 0x808080ff},   {"lightblue", 0xadd8e6ff},
    {"lime", 0x00ff00ff},     {"magenta", 0xff00ffff}, {"maroon", 0x800000ff}, {"navy", 0x000080ff},   {"olive", 0x808000ff},
    {"orange", 0xffa500ff},   {"purple", 0x800080ff},  {"red", 0xff0000ff},    {"silver", 0xc0c0c0ff}, {"teal", 0x008080ff},
    {"white", 0xffffffff},    {"yellow", 0xffff00ff},
};

struct Tag {
    std::size_t first, last;    // places of "<" and ">"
    std::string name, value;
    bool isClosing = false;
};

std::string_view WithoutQuotes(std::string_view text) {
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front())
        return text.substr(1, text.size() - 2);
    return text;
}

/// Whether an opening tag makes sense, and what it changes.
bool ApplyTag(const Tag& tag, RichText::Style& style) {
    if (tag.name == "b" || tag.name == "i") {
        (tag.name == "b" ? style.isBold : style.isItalic) = true;
        return tag.value.empty();
    }
    if (tag.name == "color") {
        style.color = ReadColor(tag.value);
        return style.color.has_value();
    }
    if (tag.name == "material") return !tag.value.empty();
    if (tag.name != "size") return false;
    style.size = ParseNumber<int>(tag.value).value_or(0);
    return style.size > 0;
}

}    // namespace

std::optional<Color> ReadColor(std::string_view text) {
    text = WithoutQuotes(text);
    std::uint32_t value = 0;
    if (text.starts_with('#')) {
        std::string digits(text.substr(1));
        if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
        if (digits.size() == 6) digits += "ff";
        const char* end = digits.data() + digits.size();
        const auto [rest, error] = std::from_chars(digits.data(), end, value, 16);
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
    styles.assign(1, {});
    for (std::size_t position = 0; position < text.size();) characters.push_back({NextCharacter(text, position)});
    if (hasTags && text.find('<') != std::string_view::npos) ReadTags();
}

void RichText::ReadTags() {
    std::vector<Tag> open, matched;    // `matched` holds both ends of each pair
    for (std::size_t i = 0; i < characters.size(); ++i) {
        if (characters[i].code != '<') continue;
        Tag tag{i, i};
        std::string body;
        for (++tag.last; tag.last < characters.size() && characters[tag.last].code != '>' && characters[tag.last].code != '<';
             ++tag.last)
            AppendCharacter(body, characters[tag.last].code);
        if (tag.last >= characters.size() || characters[tag.last].code != '>') continue;
        tag.isClosing = body.starts_with('/');
        const std::size_t equals = body.find('=');
        tag.name = ToLower(body.substr(tag.isClosing, equals == std::string::npos ? equals : equals - tag.isClosing));
        if (equals != std::string::npos) tag.value = body.substr(equals + 1);
        if (!tag.isClosing) {
            Style ignored;
            if (ApplyTag(tag, ignored)) open.push_back(std::move(tag));
            continue;
        }
        const auto opening = std::find_if(open.rbegin(), open.rend(), [&](const Tag& each) { return each.name == tag.name; });
        if (opening == open.rend()) continue;
        matched.push_back(*opening);
        matched.push_back(std::move(tag));
        open.erase(opening.base() - 1, open.end());
    }

    std::sort(matched.begin(), matched.end(), [](const Tag& a, const Tag& b) { return a.first < b.first; });
    std::vector<std::uint16_t> outer{0};    // the style to go back to when a tag closes
    std::size_t next = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
        if (next < matched.size() && matched[next].first == i) {
            const Tag& tag = matched[next++];
            for (; i < tag.last; ++i) characters[i] = {characters[i].code, outer.back(), true};
            characters[i] = {characters[i].code, outer.back(), true};
            if (tag.isClosing) {
                outer.pop_back();
            } else if (styles.size() < 0xffff) {
                Style style = styles[outer.back()];
                ApplyTag(tag, style);
                styles.push_back(style);
                outer.push_back(static_cast<std::uint16_t>(styles.size() - 1));
            } else {
                outer.push_back(outer.back());
            }
            continue;
        }
        characters[i].style = outer.back();
    }
}

}    // namespace engine
