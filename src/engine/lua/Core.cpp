#include "engine/lua/Core.h"

namespace engine::lua {

Core* Core::current = nullptr;

void ProtectedCall(Core& core, lua_State* lua, int arguments, int results) {
    const int function = lua_gettop(lua) - arguments;
    lua_rawgeti(lua, LUA_REGISTRYINDEX, core.traceback);
    lua_insert(lua, function);
    if (lua_pcall(lua, arguments, results, function) == 0) {
        lua_remove(lua, function);
        return;
    }
    std::size_t length = 0;
    const char* text = lua_tolstring(lua, -1, &length);
    LuaException exception(text ? std::string(text, length) : "A script error without a text");
    lua_settop(lua, function - 1);
    throw exception;
}

}    // namespace engine::lua
