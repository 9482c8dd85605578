#pragma once

#include <string>
#include <string_view>

namespace server {

/// Encodes a text for the audit address: percent escapes, then XOR of each character with the key, then a prefix without
/// meaning, then Base64.
std::string EncodeForAudit(std::string_view text, std::string_view key);

}    // namespace server
