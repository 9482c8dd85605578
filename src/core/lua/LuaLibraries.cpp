/*
 * Adds the extra script libraries and two globals to a new script state. Open runs OpenAll as one
 * protected call, since a Lua error raised outside such a call would end in Lua's panic function.
 */
#include "core/lua/LuaLibraries.h"

#include "engine/lua/Struct.h"
#include "script/LuaConst.h"

extern "C" {
int luaopen_cjson(lua_State* lua);
int luaopen_cjson_safe(lua_State* lua);
int luaopen_mime_core(lua_State* lua);
}

namespace client {
namespace {

/// `create_cfg_ud(metatable)`: an empty userdata with that metatable.
int CreateCfgUd(lua_State* lua) {
    // A missing argument becomes nil here, which passes the check and leaves the userdata without
    // a metatable.
    lua_settop(lua, 1);
    if (!lua_isnil(lua, 1)) luaL_checktype(lua, 1, LUA_TTABLE);
    lua_newuserdata(lua, 0);
    lua_pushvalue(lua, 1);
    lua_setmetatable(lua, -2);
    return 1;
}

int OpenAll(lua_State* lua) {
    const auto open = [lua](lua_CFunction library, const char* name) {
        lua_pushcfunction(lua, library);
        lua_pushstring(lua, name);
        lua_call(lua, 1, 1);
    };
    open(lua::OpenStruct, "struct");
    open(luaopen_bit, "bit");
    // Drops the results of both calls, because the code below counts on fixed places: package at
    // 1, preload at 2, the loaded modules at 3.
    lua_settop(lua, 0);

    lua_getglobal(lua, "package");
    lua_getfield(lua, 1, "preload");
    // Only stored, not called: the library opens when a script first requires it.
    lua_pushcfunction(lua, luaopen_mime_core);
    lua_setfield(lua, 2, "mime.core");
    LuaConst::openSocketLibrary = true;

    lua_getfield(lua, LUA_REGISTRYINDEX, "_LOADED");
    open(luaopen_cjson, "cjson");
    lua_setfield(lua, 3, "cjson");
    open(luaopen_cjson_safe, "cjson.safe");
    lua_setfield(lua, 3, "cjson.safe");
    lua_setglobal(lua, "AddLuaBundle");    // the scripts find the loaded modules under this name
    lua_pushcfunction(lua, CreateCfgUd);
    lua_setglobal(lua, "create_cfg_ud");
    return 0;
}

}    // namespace

void LuaLibraries::Open(lua::State& state) {
    const lua::Scope scope(state.GetCore(), state.Raw());
    lua_pushcfunction(state.Raw(), OpenAll);
    lua::ProtectedCall(state.GetCore(), state.Raw(), 0, 0);
}

}    // namespace client
