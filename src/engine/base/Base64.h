#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Standard Base64, padded with "=".
std::string ToBase64(std::string_view bytes);
/// Returns nothing if the text is not valid Base64.
std::optional<std::string> FromBase64(std::string_view text);

}    // namespace engine
