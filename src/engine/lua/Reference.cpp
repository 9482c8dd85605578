#include "engine/lua/Reference.h"

namespace engine::lua {

Reference::Reference(lua_State* lua, int index) {
    const int type = lua_type(lua, index);
    if (type <= LUA_TNIL) return;
    core = &Core::Current();
    if (index < 0) index += lua_gettop(lua) + 1;
    // A function or table keeps one number while any reference holds it, so that all references to it are equal.
    const bool hasIdentity = type == LUA_TFUNCTION || type == LUA_TTABLE;
    if (hasIdentity) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, core->functions);
        lua_pushvalue(lua, index);
        lua_rawget(lua, -2);
        number = static_cast<int>(lua_tointeger(lua, -1));
        lua_pop(lua, 1);
    }
    if (number == 0) {
        lua_pushvalue(lua, index);
        number = luaL_ref(lua, LUA_REGISTRYINDEX);
        if (hasIdentity) {
            lua_pushvalue(lua, index);
            lua_pushinteger(lua, number);
            lua_rawset(lua, -3);
        }
        if (core->counts.size() <= static_cast<std::size_t>(number)) core->counts.resize(number * 2 + 16);
        core->counts[number] = 0;
    }
    if (hasIdentity) lua_pop(lua, 1);
    ++core->counts[number];
    core->Hold();
}

Reference::Reference(const Reference& other) : core(other.core), number(other.number) {
    if (!core) return;
    core->Hold();
    if (core->main) ++core->counts[number];
}

void Reference::Push(lua_State* lua) const {
    if (*this && core == Core::current)
        lua_rawgeti(lua, LUA_REGISTRYINDEX, number);
    else
        lua_pushnil(lua);
}

void Reference::Release() {
    if (!core) return;
    // Scripts may be running, so the value is released at the next `CollectReleased`, unless it is referenced again by then.
    if (core->main && --core->counts[number] == 0) core->released.push_back(number);
    number = 0;
    std::exchange(core, nullptr)->Drop();
}

}    // namespace engine::lua
