/*
 * Copies a `std::map` with text keys into a new script table and back, so entries added later on
 * one side don't reach the other. Values go through `Stack<T>` one at a time.
 */
#pragma once

#include <map>

#include "engine/lua/Stack.h"

namespace engine::lua {

/// Scripts get a map as a table, and pass a table for one. Include this file where such a member is described.
template <class T>
struct Stack<std::map<std::string, T>> {
    static void Push(lua_State* lua, const std::map<std::string, T>& values) {
        lua_createtable(lua, 0, static_cast<int>(values.size()));
        for (const auto& [name, value] : values) {
            lua_pushlstring(lua, name.data(), name.size());
            Stack<T>::Push(lua, value);
            lua_rawset(lua, -3);
        }
    }
    static bool Is(lua_State* lua, int index) { return IsTable(lua, index); }
    static std::map<std::string, T> Check(lua_State* lua, int index) {
        if (!Is(lua, index)) throw ArgumentError(lua, index, "table");
        if (index < 0) index += lua_gettop(lua) + 1;
        std::map<std::string, T> values;
        for (lua_pushnil(lua); lua_next(lua, index); lua_pop(lua, 1)) {
            // The key's type is compared rather than converted: `lua_tolstring` would turn a
            // number key into text on the stack, and `lua_next` then couldn't find it. So `{10,
            // 20}` is refused at key 1.
            if (lua_type(lua, -2) != LUA_TSTRING || !Stack<T>::Is(lua, -1))
                throw std::runtime_error("the table has an entry of the wrong type: " + TypeNameAt(lua, -2) + " = " +
                                         TypeNameAt(lua, -1));
            values.emplace(Stack<std::string>::Check(lua, -2), Stack<T>::Check(lua, -1));
        }
        return values;
    }
};

}    // namespace engine::lua
