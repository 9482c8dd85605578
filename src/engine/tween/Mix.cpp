#include "engine/tween/Mix.h"

#include "engine/base/Text.h"

namespace engine {
namespace {

/// The length of the tag that begins here; 0 when there is none.
std::size_t TagLength(std::string_view text) {
    if (text.size() < 3 || text[0] != '<' || !(std::isalnum(static_cast<unsigned char>(text[1])) || text[1] == '/')) return 0;
    const std::size_t end = text.find_first_of("<>", 1);
    return end != std::string_view::npos && text[end] == '>' ? end + 1 : 0;
}

/// The length of a word in brackets that begins here; 0 when there is none.
std::size_t BracketsLength(std::string_view text) {
    const std::size_t end = text.starts_with('[') ? text.find_first_of("[]<> \n", 1) : text.npos;
    return end != text.npos && text[end] == ']' ? end + 1 : 0;
}

/// Calls `visit` with each letter, and with each tag or word in brackets as a whole.
template <class F>
void ForEachPiece(std::string_view text, F visit) {
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t tag = TagLength(text.substr(start));
        std::size_t end = start + (tag > 0 ? tag : BracketsLength(text.substr(start)));
        if (end == start) NextCharacter(text, end);
        visit(text.substr(start, end - start), tag != 0);
        start = end;
    }
}

}    // namespace

Quaternion Mix(Quaternion from, Quaternion to, float part) { return part == 1 ? to : Slerp(from, to, part); }

Color Mix(Color from, Color to, float part) {
    return {Mix(from.r, to.r, part), Mix(from.g, to.g, part), Mix(from.b, to.b, part), Mix(from.a, to.a, part)};
}

Rectangle Mix(const Rectangle& from, const Rectangle& to, float part) {
    return {Mix(from.x, to.x, part), Mix(from.y, to.y, part), Mix(from.width, to.width, part), Mix(from.height, to.height, part)};
}

RectangleOffset Mix(const RectangleOffset& from, const RectangleOffset& to, float part) {
    return {Mix(from.left, to.left, part), Mix(from.right, to.right, part), Mix(from.top, to.top, part),
            Mix(from.bottom, to.bottom, part)};
}

std::string Mix(const std::string&, const std::string& to, float part) {
    int letters = 0;
    ForEachPiece(to, [&](std::string_view, bool isTag) { letters += !isTag; });
    int shown = RoundToInt(static_cast<float>(letters) * part);
    std::string text;
    ForEachPiece(to, [&](std::string_view piece, bool isTag) {
        if (isTag || shown-- > 0) text += piece;
    });
    return text;
}

}    // namespace engine
