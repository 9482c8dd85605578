#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Texts are UTF-8. These helpers serve the places that count or cut characters.

/// Reads the character that begins at `position` and moves behind it. A broken sequence gives U+FFFD for each byte.
char32_t NextCharacter(std::string_view text, std::size_t& position);
void AppendCharacter(std::string& text, char32_t character);

std::u32string ToCharacters(std::string_view text);
std::u16string ToUtf16(std::string_view text);
/// Lone halves of a pair become U+FFFD.
std::string FromUtf16(std::u16string_view text);
/// The length in 16-bit units: what scripts and peers of the system count in.
std::size_t Utf16Length(std::string_view text);

std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string text, std::string_view from, std::string_view to);
std::string ToLower(std::string_view text);    // ASCII letters only
std::string_view Trim(std::string_view text);

}    // namespace engine
