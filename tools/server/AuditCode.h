#pragma once

#include <string>
#include <string_view>

namespace server {

/// A text in the code of the audit address: percent escapes, then each character crossed with the key, then some
/// characters in front that mean nothing, then Base64.
std::string EncodeForAudit(std::string_view text, std::string_view key);

}    // namespace server
