#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Decodes the answers of the query server at the audit URL.
struct DecodeUtility {
    /// Decodes Base64. The first character of the result is a digit that says how many characters to skip after it; the rest is
    /// XORed with the key. Returns an empty text if the input is not valid.
    static std::string DecodeBase64(std::string_view base64Str, std::string_view key);
    /// Replaces "%41" by "A". Each code is replaced in the whole text before the next one, so "%2541%41" becomes "AA". A code
    /// stands for a character, not for a byte.
    static std::string UrlDecode(std::string text);
};

}    // namespace client
