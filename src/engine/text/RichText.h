#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Color.h"
#include "engine/text/Font.h"

namespace engine {

/// Splits a text into characters and reads their styles from its tags: `<b>`, `<i>`, `<size=20>`, `<color=#ff8000>`,
/// `<color=red>` and `<material=1>`, which has no effect. A tag without its counterpart is plain text. When a tag is closed, all
/// tags inside it that are still open are plain text, too.
class RichText {
public:
    struct Style {
        int size = 0;    // 0: the size of the whole text
        bool isBold = false, isItalic = false;
        std::optional<Color> color;
    };
    struct Character {
        char32_t code = 0;
        std::uint16_t style = 0;    // index in `styles`
        bool isTag = false;
    };

    void Read(std::string_view text, bool hasTags);

    std::vector<Character> characters;
    std::vector<Style> styles;

private:
    enum class TagKind { Bold, Italic, Color, Size, Material };
    struct Tag {
        int first = 0, last = 0;    // indices of "<" and ">"
        TagKind kind = TagKind::Bold;
        bool isClosing = false, isMatched = false;
        int openBefore = 0;    // the tag of the same kind that was open before: its index in `open` plus 1
        int size = 0;
        std::optional<Color> color;
    };
    bool ReadTag(int first, Tag& tag);
    void ReadTags();
    std::uint16_t AddStyle(std::uint16_t outer, const Tag& tag);

    // Members only to reuse their memory.
    std::vector<Tag> tags;
    std::vector<int> open;
    std::vector<std::uint16_t> outerStyles;
    std::string body;
};

/// "#rgb", "#rrggbb", "#rrggbbaa" or the name of a common colour; empty for anything else.
std::optional<Color> ReadColor(std::string_view text);

}    // namespace engine
