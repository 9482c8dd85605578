#pragma once

#include "engine/lua/Core.h"

namespace engine::lua {

/// Pushes a function that calls the member. Of several members with one name it calls the one that suits the arguments.
void PushMember(Core& core, lua_State* lua, const ScriptMember& member);
void PushMembers(Core& core, lua_State* lua, const std::vector<const ScriptMember*>& members);

/// The members of a type that scripts find under a name. If the type itself has none, those of its nearest base class that has
/// some.
std::vector<const ScriptMember*> FindMembers(const Core& core, const TypeInfo& type, std::string_view name,
                                             std::initializer_list<ScriptMember::Kind> kinds);

/// Adds `__add`, `__len` and the other operators to the metatable on top of the stack.
void AddOperators(Core& core, lua_State* lua, const TypeInfo& type);

/// The look-up for the script in Prelude.h: (name, isWriting) -> isMethod, function. No results if there is no such member. The
/// type and the core are upvalues.
int ResolveMember(lua_State* lua);

/// The enumeration of the value at an index of the stack, or null.
const EnumInfo* FindEnum(lua_State* lua, int index);
int EnumValueAt(lua_State* lua, int index);
/// The value as a number. Throws unless this enumeration has it.
int CheckEnum(lua_State* lua, int index, const EnumInfo& info);
/// Pushes the userdata of an enumeration's value. It is the same each time.
void PushEnum(Core& core, lua_State* lua, const EnumInfo& info, int value);

/// Pushes the message of a C++ exception as a script error, for functions that are bound by hand:
///     try { ... } catch (const std::exception& e) { PushFailure(lua, "Json.Read", e); } return lua_error(lua);
void PushFailure(lua_State* lua, std::string_view place, const std::exception& exception);

}    // namespace engine::lua
