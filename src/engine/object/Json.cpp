/*
 * Parses and writes JSON text, with a check of the nesting depth before the parser sees it.
 */
#include "engine/object/Json.h"

template class nlohmann::basic_json<nlohmann::ordered_map>;

namespace engine {
namespace {

/// The library copies and writes a value by recursion, so a deeply nested text from outside could exhaust the stack.
void CheckDepth(std::string_view text) {
    constexpr int deepest = 512;
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"') {
            // A backslash skips the character after it, so in `"a\"]"` the bracket is still text
            // and isn't counted.
            for (++i; i < text.size() && text[i] != '"'; ++i) i += text[i] == '\\';
        } else if (c == '/') {
            const bool isBlock = text.substr(i).starts_with("/*");
            i = isBlock ? text.find("*/", i + 2) : text.find_first_of("\r\n", i);
            if (i == std::string_view::npos) return;
            i += isBlock;
        } else if (c == ']' || c == '}') {
            // This may go below zero, but the parser stops at the surplus bracket anyway.
            --depth;
        } else if ((c == '[' || c == '{') && ++depth > deepest) {
            // 512 levels pass, the 513th throws.
            throw std::runtime_error("the text is nested more than " + std::to_string(deepest) + " deep");
        }
    }
}

}    // namespace

Json ParseJson(std::string_view text, bool mayHaveComments) {
    CheckDepth(text);
    return Json::parse(text, nullptr, true, mayHaveComments);
}

// Without `replace`, the library would throw on invalid UTF-8.
std::string WriteJson(const Json& json, int indent) { return json.dump(indent, ' ', false, Json::error_handler_t::replace); }

}    // namespace engine
