#pragma once

#include <concepts>

#include "engine/base/Color.h"
#include "engine/lua/Core.h"

namespace engine::lua {

/// Scripts use these types all the time, so they hold them as Lua tables, which need no finalizer, and no call to C++ to read a
/// component: a list of the components, with a metatable for each type. `Stack` copies them both ways, so code that describes
/// members needs nothing from here.
template <class T>
concept IsVector = std::same_as<T, Vector2> || std::same_as<T, Vector3> || std::same_as<T, Vector4> ||
    std::same_as<T, Quaternion> || std::same_as<T, Color>;

void PushVector(lua_State* lua, const TypeInfo& type, const void* value);
/// Reads the vector at an index of the stack into `value`. Throws an `ArgumentError` for another type, and if a component is no
/// number.
void CheckVector(lua_State* lua, int index, const TypeInfo& type, void* value);
/// The type of the vector at an index of the stack, found by its metatable; null for anything else.
const TypeInfo* FindVector(lua_State* lua, int index);
/// Whether the value is a table, but no vector.
inline bool IsTable(lua_State* lua, int index) { return lua_istable(lua, index) && !FindVector(lua, index); }

}    // namespace engine::lua
