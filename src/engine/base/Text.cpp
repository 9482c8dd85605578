/*
 * Converts between UTF-8, UTF-16 and single code points, and offers small helpers for splitting,
 * joining and editing strings. The conversions from UTF-8 all go through `NextCharacter`, so they
 * treat malformed input alike: it becomes U+FFFD and decoding goes on.
 */
#include "engine/base/Text.h"

namespace engine {

// Decodes the character at `position`, which must be below the size of the text, and moves past
// it. Malformed input moves it by one byte only, so a valid character right after a broken one is
// still read.
char32_t NextCharacter(std::string_view text, std::size_t& position) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(position++);
    if (first < 0x80) return first;
    const int more = first >= 0xC2 && first < 0xE0   ? 1
                     : first >= 0xE0 && first < 0xF0 ? 2
                     : first >= 0xF0 && first < 0xF5 ? 3
                                                     : 0;
    if (more == 0 || position + more > text.size()) return 0xFFFD;
    // Keeps the payload bits of the first byte: 5, 4 or 3 of them for 1, 2 or 3 more bytes. E2 82
    // AC starts with 2, then becomes 0x82 and finally 0x20AC, the euro sign.
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        if ((byte(position + i) & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (byte(position + i) & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    // Rejects characters spelt with more bytes than they need, such as E0 80 80 for 0, as well as
    // surrogates and values beyond Unicode.
    if (character < smallest[more] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) return 0xFFFD;
    position += more;
    return character;
}

// Expects a code point up to 0x10FFFF; surrogates are not filtered out here.
void AppendCharacter(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += static_cast<char>(0xC0 | c >> 6);
        text += static_cast<char>(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
        text += static_cast<char>(0xE0 | c >> 12);
        text += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        text += static_cast<char>(0x80 | (c & 0x3F));
    } else {
        text += static_cast<char>(0xF0 | c >> 18);
        text += static_cast<char>(0x80 | (c >> 12 & 0x3F));
        text += static_cast<char>(0x80 | (c >> 6 & 0x3F));
        text += static_cast<char>(0x80 | (c & 0x3F));
    }
}

std::u32string ToCharacters(std::string_view text) {
    std::u32string out;
    out.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) out += NextCharacter(text, i);
    return out;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        const char32_t c = NextCharacter(text, i);
        if (c < 0x10000) {
            out += static_cast<char16_t>(c);
        } else {
            // Splits the 20 bits above 0x10000 into two halves: U+1F600 leaves 0xF600, which gives
            // D83D and DE00.
            out += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            out += static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    }
    return out;
}

std::string FromUtf16(std::u16string_view text) {
    std::string out;
    out.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        const bool isHigh = c >= 0xD800 && c < 0xDC00;
        // Only a high surrogate directly followed by a low one forms a pair; a lone one of either
        // kind becomes U+FFFD.
        if (isHigh && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000)
            c = 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00);
        else if (c >= 0xD800 && c < 0xE000)
            c = 0xFFFD;
        AppendCharacter(out, c);
    }
    return out;
}

// Equals the size of `ToUtf16(text)`, without building that string.
std::size_t Utf16Length(std::string_view text) {
    std::size_t length = 0;
    for (std::size_t i = 0; i < text.size();) length += NextCharacter(text, i) < 0x10000 ? 1 : 2;
    return length;
}

// Keeps empty parts: "a,,b" gives three, and an empty text gives one empty part.
std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (;;) {
        const std::size_t end = text.find(separator);
        parts.emplace_back(text.substr(0, end));
        if (end == std::string_view::npos) return parts;
        text.remove_prefix(end + 1);
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string out;
    for (const std::string& part : parts) {
        // Compares addresses, not contents, so a later part equal to the first still gets its
        // separator.
        if (&part != &parts.front()) out += separator;
        out += part;
    }
    return out;
}

std::string Replace(std::string text, std::string_view from, std::string_view to) {
    if (from.empty()) return text;
    // Goes on behind the inserted text, so replacing "a" by "aa" ends.
    for (std::size_t i = text.find(from); i != std::string::npos; i = text.find(from, i + to.size()))
        text.replace(i, from.size(), to);
    return text;
}

std::string ToLower(std::string_view text) {
    std::string out(text);
    // Changes ASCII letters only; the bytes of longer UTF-8 characters are all above this range.
    for (char& c : out)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return out;
}

// The result is a view into the same characters, so it is valid only as long as they are.
std::string_view Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const std::size_t begin = text.find_first_not_of(blanks);
    // With nothing but blanks, `begin` is `npos`, and `substr` would throw.
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(blanks) - begin + 1);
}

}    // namespace engine
