#include "engine/lua/Stack.h"

#include <cmath>

namespace engine::lua {

void ExpectNumber(lua_State* lua, int index) {
    if (!lua_isnumber(lua, index)) throw ArgumentError(lua, index, "number");
}

std::int64_t CheckInteger(lua_State* lua, int index, std::int64_t low, std::int64_t high) {
    const double value = std::trunc(CheckNumber(lua, index));
    if (value >= static_cast<double>(low) && value <= static_cast<double>(high)) return static_cast<std::int64_t>(value);
    throw ArgumentError(index, Format("number from {0} to {1} expected, found {2}", low, high, value));
}

}    // namespace engine::lua
