/*
 * Escapes a text, mixes it with a repeating key and returns the result as Base64.
 */
#include "AuditCode.h"

#include <cctype>

#include "engine/base/Base64.h"
#include "engine/base/Text.h"

namespace server {

std::string EncodeForAudit(std::string_view text, std::string_view key) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string escaped;
    for (const char c : text) {
        const auto code = static_cast<unsigned char>(c);
        // Bytes from 0x80 up stay as they are, so that UTF-8 sequences survive for ToUtf16; a
        // space becomes %20.
        if (std::isalnum(code) || code >= 0x80)
            escaped += c;
        else
            escaped.append({'%', digits[code >> 4], digits[code & 15]});
    }
    std::u16string characters = engine::ToUtf16(escaped);
    // The key repeats and must not be empty, since its size is the divisor.
    for (std::size_t i = 0; i < characters.size(); ++i) characters[i] ^= static_cast<char16_t>(key[i % key.size()]);
    return engine::ToBase64("3abc" + engine::FromUtf16(characters));
}

}    // namespace server
