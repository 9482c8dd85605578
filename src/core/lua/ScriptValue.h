#pragma once

#include <string>
#include <variant>

#include "core/Client.h"
#include "engine/lua/Stack.h"
#include "engine/object/Object.h"

namespace client {

/// An arbitrary script value. Numbers, texts and client objects stay valid when the script state is closed; tables and
/// functions then read as nil.
struct ScriptValue {
    std::variant<std::monostate, bool, double, std::string, Ref<Object>, lua::Reference> content;
};

}    // namespace client

template <>
struct engine::lua::Stack<client::ScriptValue> {
    static void Push(lua_State* lua, const client::ScriptValue& value) {
        std::visit(
            [lua]<class T>(const T& content) {
                if constexpr (std::is_same_v<T, std::monostate>)
                    lua_pushnil(lua);
                else
                    Stack<T>::Push(lua, content);
            },
            value.content);
    }
    static bool Is(lua_State*, int) { return true; }
    static client::ScriptValue Check(lua_State* lua, int index) {
        switch (lua_type(lua, index)) {
            case LUA_TNONE:
            case LUA_TNIL:
                return {};
            case LUA_TBOOLEAN:
                return {Stack<bool>::Check(lua, index)};
            case LUA_TNUMBER:
                return {Stack<double>::Check(lua, index)};
            case LUA_TSTRING:
                return {Stack<std::string>::Check(lua, index)};
            default:
                break;
        }
        if (Stack<Object*>::Is(lua, index)) return {Ref<Object>(Stack<Object*>::Check(lua, index))};
        return {Reference(lua, index)};
    }
};
