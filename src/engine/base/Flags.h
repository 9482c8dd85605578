#pragma once

#include <type_traits>

namespace engine {

/// Lets the values of an enumeration be combined and tested as bit flags. The enumeration has to opt in:
///     constexpr bool IsFlags(AttributeFlag) { return true; }    // beside the enumeration, in its namespace
///     if (Has(flags, AttributeFlag::DepthMap | AttributeFlag::HDR)) ...    // any of them
template <class E>
concept Flags = std::is_enum_v<E> && IsFlags(E{});

template <Flags E>
constexpr E operator|(E a, E b) {
    return static_cast<E>(static_cast<std::underlying_type_t<E>>(a) | static_cast<std::underlying_type_t<E>>(b));
}
template <Flags E>
constexpr E operator&(E a, E b) {
    return static_cast<E>(static_cast<std::underlying_type_t<E>>(a) & static_cast<std::underlying_type_t<E>>(b));
}
template <Flags E>
constexpr E& operator|=(E& a, E b) {
    return a = a | b;
}
template <Flags E>
constexpr bool Has(E flags, E any) {
    return (flags & any) != E{};
}

}    // namespace engine
