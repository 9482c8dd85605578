#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Standard Base64, with "=" at the end where the length needs it.
std::string ToBase64(std::string_view bytes);
/// Nothing when the text is none.
std::optional<std::string> FromBase64(std::string_view text);

}    // namespace engine
