#pragma once

#include <concepts>

#include "engine/base/Color.h"
#include "engine/lua/Core.h"

namespace engine::lua {

/// Scripts calculate with these all day, so they hold them as Lua tables, which their compiler sees through: a list of the
/// components, with a metatable for each type. `Stack` copies them both ways; whoever describes a member needs nothing from here.
template <class T>
concept IsVector = std::same_as<T, Vector2> || std::same_as<T, Vector3> || std::same_as<T, Vector4> ||
    std::same_as<T, Quaternion> || std::same_as<T, Color>;
bool IsVectorType(const TypeInfo& type);

void PushVector(lua_State* lua, const TypeInfo& type, const void* value);
/// Fills `value` from a place of the stack. Throws an `ArgumentError` for another type, and for components that are no numbers.
void CheckVector(lua_State* lua, int index, const TypeInfo& type, void* value);
/// The type of the vector at a place of the stack, by its metatable; null for anything else.
const TypeInfo* FindVector(lua_State* lua, int index);
/// Whether there is a table that is no vector.
inline bool IsTable(lua_State* lua, int index) { return lua_istable(lua, index) && !FindVector(lua, index); }

/// Gives the class on top of the stack its constructor and those static functions that are written in Lua.
void CompleteVectorClass(Core& core, lua_State* lua, const TypeInfo& type);

}    // namespace engine::lua
