#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Texts are UTF-8. Use these functions to count or cut characters.

/// Reads the character at `position` and moves `position` behind it. In an invalid sequence, each byte is read as U+FFFD.
char32_t NextCharacter(std::string_view text, std::size_t& position);
void AppendCharacter(std::string& text, char32_t character);

std::u32string ToCharacters(std::string_view text);
std::u16string ToUtf16(std::string_view text);
/// Unpaired surrogates become U+FFFD.
std::string FromUtf16(std::u16string_view text);
/// The length in UTF-16 code units, in which scripts and servers count.
std::size_t Utf16Length(std::string_view text);

std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string text, std::string_view from, std::string_view to);
std::string ToLower(std::string_view text);    // ASCII letters only
std::string_view Trim(std::string_view text);

}    // namespace engine
