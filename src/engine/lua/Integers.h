#pragma once

#include "engine/lua/Stack.h"

namespace engine::lua {

/// What scripts know as `LuaInt64` and `LuaUInt64`: all 64 bits, with arithmetic that wraps, comparison and text.
struct Int64 {
    std::int64_t value = 0;
};
struct UInt64 {
    std::uint64_t value = 0;
};

/// Describes both types for scripts. Calling it again does nothing.
void DescribeIntegers();

}    // namespace engine::lua
