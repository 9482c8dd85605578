#pragma once

#include "engine/lua/Core.h"

namespace engine::lua {

/// Pushes a function that calls the member, or the best of several of one name.
void PushMember(Core& core, lua_State* lua, const ScriptMember& member);
void PushMembers(Core& core, lua_State* lua, const std::vector<const ScriptMember*>& members);

/// The members of a type and its bases that scripts find under a name, the type's own first. Those of the first class
/// that has the name hide the others.
std::vector<const ScriptMember*> FindMembers(const Core& core, const TypeInfo& type, std::string_view name,
                                             std::initializer_list<ScriptMember::Kind> kinds);

/// Puts `__add`, `__len` and the like into the metatable on top of the stack.
void AddOperators(Core& core, lua_State* lua, const TypeInfo& type);

/// For the closures that look members up: (type, name, is for writing) -> kind, function.
int ResolveMember(lua_State* lua);

/// The enumeration of the value at a place of the stack, or null.
const EnumInfo* FindEnum(lua_State* lua, int index);
int EnumValueAt(lua_State* lua, int index);
/// The same, but throws unless it is a value that this enumeration takes.
int CheckEnum(lua_State* lua, int index, const EnumInfo& info);
/// One userdata for each value, the same each time.
void PushEnum(Core& core, lua_State* lua, const EnumInfo& info, int value);

/// Raises a C++ exception as a script error, for functions that are bound by hand:
///     try { ... } catch (const std::exception& e) { PushFailure(lua, "Json.Read", e); } return lua_error(lua);
void PushFailure(lua_State* lua, std::string_view place, const std::exception& exception);

}    // namespace engine::lua
