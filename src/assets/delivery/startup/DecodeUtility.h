#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Undoes the code in which the query server answers at the audit URL.
struct DecodeUtility {
    /// Base64 of a text whose first character tells how many more to drop; the rest is crossed with the key. Empty when the
    /// text is no such thing.
    static std::string DecodeBase64(std::string_view base64Str, std::string_view key);
    /// "%41" becomes "A": one code after the other, each in the whole text, so "%2541%41" becomes "AA". A code is a character,
    /// not a byte.
    static std::string UrlDecode(std::string text);
};

}    // namespace client
