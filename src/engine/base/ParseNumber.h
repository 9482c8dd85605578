#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace engine {

/// The number that the whole text is, with a point for decimals whatever the language of the device. Nothing for any other
/// text, and for a number that T can't hold.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    T number{};
    const auto [rest, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || rest != text.data() + text.size()) return std::nullopt;
    return number;
}

}    // namespace engine
