#pragma once

#include <cstddef>

namespace engine {

/// Loads an object that is needed soon into the cache. For loops over thousands of small objects spread over the memory, which
/// spend most of their time waiting for it.
template <class T>
void Prefetch(const T& object) {
    constexpr std::size_t lineSize = 64;
    for (std::size_t line = 0; line < sizeof(T); line += lineSize)
        __builtin_prefetch(reinterpret_cast<const char*>(&object) + line);
}

}    // namespace engine
