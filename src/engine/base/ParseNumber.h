#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace engine {

/// Converts a text to a number. The decimal separator is a point, whatever the device's language. Returns nothing if the text has
/// any other characters, or if T can't hold the number.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    T number{};
    const auto [rest, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || rest != text.data() + text.size()) return std::nullopt;
    return number;
}

}    // namespace engine
