#pragma once

#include <type_traits>

#include "core/Client.h"

namespace client {

/// Enumerations of bits say that they are ones; then they can be combined and asked.
///     template <> inline constexpr bool isFlags<AttributeFlag> = true;
///     if (Has(flags, AttributeFlag::DepthMap | AttributeFlag::HDR)) ...    // any of them
template <class E>
inline constexpr bool isFlags = false;

template <class E>
concept Flags = isFlags<E>;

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

}    // namespace client
