#pragma once

#include <cstddef>

namespace engine {

/// Asks the memory for an object that is needed in a moment. For loops over thousands of small ones that lie apart: there most
/// of the time goes into waiting for them.
template <class T>
void Prefetch(const T& object) {
    constexpr std::size_t lineSize = 64;
    for (std::size_t line = 0; line < sizeof(T); line += lineSize)
        __builtin_prefetch(reinterpret_cast<const char*>(&object) + line);
}

}    // namespace engine
