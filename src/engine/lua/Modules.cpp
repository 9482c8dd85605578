/*
 * Builds the tables through which scripts reach modules, classes, enumerations and functions. The
 * stack is the working state: the table being filled is on top, `Begin` pushes another and `End`
 * pops it, and the destructor restores the original height. A class is a table whose metatable
 * finds static members and the constructor when scripts first use them, and caches the functions
 * it found. Lazy classes leave only a loader in `package.preload` and a function in the core that
 * puts the class into its module later.
 */
#include "engine/lua/Modules.h"

#include <algorithm>

namespace engine::lua {
namespace {

using Kind = ScriptMember::Kind;

const TypeInfo& TypeBehind(lua_State* lua) { return *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1))); }
// Closures here keep the type or enumeration in upvalue 1 and the core in upvalue 2, so this works
// in each of them.
Core& CoreBehind(lua_State* lua) { return *static_cast<Core*>(lua_touserdata(lua, lua_upvalueindex(2))); }

// Pushes the function that calls the members with this name; false if there are none. Scripts create values and read the time
// many times in each frame, so what was found is cached in the third upvalue, a table for this kind of member.
bool PushKnown(lua_State* lua, std::string_view name, Kind kind) {
    lua_pushlstring(lua, name.data(), name.size());
    lua_rawget(lua, lua_upvalueindex(3));
    if (!lua_isnil(lua, -1)) return true;
    lua_pop(lua, 1);
    const auto members = FindMembers(CoreBehind(lua), TypeBehind(lua), name, {kind});
    if (members.empty()) return false;
    PushMembers(CoreBehind(lua), lua, members);
    lua_pushlstring(lua, name.data(), name.size());
    lua_pushvalue(lua, -2);
    lua_rawset(lua, lua_upvalueindex(3));
    return true;
}

// `Class.Member`: static functions and values, and methods to be called with an object. Functions are cached in the class
// table.
int ReadClassMember(lua_State* lua) {
    std::size_t length = 0;
    const char* text = lua_type(lua, 2) == LUA_TSTRING ? lua_tolstring(lua, 2, &length) : nullptr;
    if (!text) return 0;
    const std::string_view name(text, length);
    // Static values come first and are called at each read. Storing the result in the class table
    // would keep `__index` from running again and freeze the value.
    if (PushKnown(lua, name, Kind::StaticGetter)) {
        lua_call(lua, 0, 1);
        return 1;
    }
    Core& core = CoreBehind(lua);
    auto functions = FindMembers(core, TypeBehind(lua), name, {Kind::Static});
    if (functions.empty()) functions = FindMembers(core, TypeBehind(lua), name, {Kind::Method});
    if (functions.empty()) return 0;
    PushMembers(core, lua, functions);
    if (!lua_istable(lua, 1)) return 1;    // called by a script, with anything
    lua_pushvalue(lua, 2);
    lua_pushvalue(lua, -2);
    lua_rawset(lua, 1);
    return 1;
}

int WriteClassMember(lua_State* lua) {
    if (lua_type(lua, 2) == LUA_TSTRING) {
        std::size_t length = 0;
        const char* text = lua_tolstring(lua, 2, &length);
        const std::string_view name(text, length);
        if (PushKnown(lua, name, Kind::StaticSetter)) {
            lua_pushvalue(lua, 3);
            lua_call(lua, 1, 0);
            return 0;
        }
        // Without this, a read-only value would be written into the class table, and later reads
        // would find that field instead of calling the getter.
        if (!FindMembers(CoreBehind(lua), TypeBehind(lua), name, {Kind::StaticGetter}).empty())
            return luaL_error(lua, "%s.%s can't be written", TypeBehind(lua).name.c_str(), text);
    }
    luaL_checktype(lua, 1, LUA_TTABLE);
    lua_settop(lua, 3);
    lua_rawset(lua, 1);    // scripts may add their own functions to a class
    return 0;
}

int Construct(lua_State* lua) {
    luaL_checkany(lua, 1);
    lua_remove(lua, 1);    // the class itself
    if (!PushKnown(lua, TypeBehind(lua).ShortName(), Kind::Constructor))
        return luaL_error(lua, "%s can't be created by scripts", TypeBehind(lua).name.c_str());
    // For `Label(5)` the stack was the class and 5. With the class removed and the constructor
    // pushed it is 5, constructor; moving the constructor to the bottom makes it ready for a call
    // with 2 - 1 = 1 argument.
    lua_insert(lua, 1);
    lua_call(lua, lua_gettop(lua) - 1, 1);
    return 1;
}

void PushClass(lua_State* lua, Core& core, const TypeInfo& type) {
    lua_newtable(lua);
    lua_createtable(lua, 0, 3);
    const auto add = [&](const char* name, lua_CFunction function) {
        lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
        lua_pushlightuserdata(lua, &core);
        // Each metamethod gets a cache of its own. In a shared one, a getter cached for `Time`
        // would also answer a write to `Time`.
        lua_newtable(lua);
        lua_pushcclosure(lua, function, 3);
        lua_setfield(lua, -2, name);
    };
    add("__index", ReadClassMember);
    add("__newindex", WriteClassMember);
    add("__call", Construct);
    lua_setmetatable(lua, -2);
}

int ConvertToEnum(lua_State* lua) {
    const EnumInfo& info = *static_cast<const EnumInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    const lua_Number number = luaL_checknumber(lua, 2);
    // Tested before the cast, which is undefined outside the range of `int`. NaN fails as well,
    // since it compares false. A fraction is cut off: 2.7 becomes 2.
    luaL_argcheck(lua, std::abs(number) < 2147483648.0, 2, "the value of an enumeration expected");
    PushEnum(CoreBehind(lua), lua, info, static_cast<int>(number));
    return 1;
}

int OpenLazyClass(lua_State* lua) {
    PushMetatable(CoreBehind(lua), lua, TypeBehind(lua));    // also registers the class if necessary
    lua_pushvalue(lua, lua_upvalueindex(3));
    // `AddLazyClass` arranges for the class to be stored in the module table under its short name,
    // so it is read from there as the result of `require`.
    lua_getfield(lua, -1, std::string(TypeBehind(lua).ShortName()).c_str());
    return 1;
}

}    // namespace

// `height` is taken before the table of globals is pushed, so the destructor also removes that
// table and modules still open.
Modules::Modules(State& state) : state(state), height(lua_gettop(state.Raw())) { lua_pushvalue(state.Raw(), LUA_GLOBALSINDEX); }

Modules::~Modules() { lua_settop(state.Raw(), height); }

void Modules::Begin(const std::string& name) {
    lua_State* lua = state.Raw();
    lua_pushlstring(lua, name.data(), name.size());
    lua_rawget(lua, -2);
    // An existing table stays on the stack and is extended. Another value under this name, such as
    // a function, is not replaced but makes `Begin` throw.
    if (lua_istable(lua, -1)) return;
    const bool isFree = lua_isnil(lua, -1);
    lua_pop(lua, 1);
    if (!isFree || name.empty() || !lua_checkstack(lua, 8)) throw LuaException("Cannot open module " + name);
    lua_newtable(lua);
    lua_pushlstring(lua, name.data(), name.size());
    lua_pushvalue(lua, -2);
    lua_rawset(lua, -4);
}

void Modules::End() {
    if (lua_gettop(state.Raw()) <= height + 1) throw std::logic_error("There is no open module to end");
    lua_pop(state.Raw(), 1);
}

void Modules::SetField(const std::string& name) {
    lua_State* lua = state.Raw();
    lua_pushlstring(lua, name.data(), name.size());
    // `lua_rawset` wants the key below the value. It is raw so that adding to a class doesn't run
    // `WriteClassMember`.
    lua_insert(lua, -2);
    lua_rawset(lua, -3);
}

std::string Modules::Renamed(const std::string& name) const {
    return state.GetCore().rename ? state.GetCore().rename(name) : name;
}

void Modules::AddClass(const TypeInfo& type, const std::string& name) {
    if (!type.IsDescribed()) throw std::logic_error("The class " + name + " has not been described");
    PushClass(state.Raw(), state.GetCore(), type);
    SetField(name.empty() ? std::string(type.ShortName()) : name);
}

void Modules::AddEnum(const EnumInfo& info, const std::string& name) {
    if (!info.IsDescribed()) throw std::logic_error("The enumeration " + name + " has not been described");
    lua_State* lua = state.Raw();
    lua_newtable(lua);
    for (const auto& [text, value] : info.values) {
        PushEnum(state.GetCore(), lua, info, value);
        SetField(Renamed(text));
    }
    lua_createtable(lua, 0, 1);
    lua_pushlightuserdata(lua, const_cast<EnumInfo*>(&info));
    lua_pushlightuserdata(lua, &state.GetCore());
    lua_pushcclosure(lua, ConvertToEnum, 2);
    lua_setfield(lua, -2, "__call");
    lua_setmetatable(lua, -2);
    SetField(name.empty() ? std::string(info.ShortName()) : name);
}

void Modules::AddCallback(const TypeInfo& type, const std::string& name) {
    const auto constructor = std::find_if(type.members.begin(), type.members.end(),
                                          [](const ScriptMember& member) { return member.kind == Kind::Constructor; });
    if (constructor == type.members.end()) throw std::logic_error("The callback type " + name + " has not been described");
    PushMember(state.GetCore(), state.Raw(), *constructor);
    SetField(Renamed(name.empty() ? constructor->name : name));
}

void Modules::AddMember(const std::string& name, ScriptMember member) {
    lua_State* lua = state.Raw();
    // The closure only points to the member, so the state owns it.
    state.GetCore().functionsOfModules.push_back(std::make_unique<ScriptMember>(std::move(member)));
    // The list holds pointers, so the member stays in place when later ones make it grow.
    PushMember(state.GetCore(), lua, *state.GetCore().functionsOfModules.back());
    SetField(Renamed(name));
}

void Modules::AddLazyClass(const std::string& requireName, const TypeInfo& type) {
    lua_State* lua = state.Raw();
    Core& core = state.GetCore();
    lua_pushvalue(lua, -1);
    const int module = luaL_ref(lua, LUA_REGISTRYINDEX);
    // Must run at most once: it gives back the reference to the module at its end, and the number
    // may then belong to another value.
    core.lazyClasses[&type] = [&core, &type, module](lua_State* lua) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, module);
        const std::string_view name = type.ShortName();
        lua_pushlstring(lua, name.data(), name.size());
        PushClass(lua, core, type);
        lua_rawset(lua, -3);
        lua_pop(lua, 1);
        luaL_unref(lua, LUA_REGISTRYINDEX, module);
    };
    lua_getglobal(lua, "package");
    lua_getfield(lua, -1, "preload");
    lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
    lua_pushlightuserdata(lua, &core);
    // Above the module now lie `package`, `preload`, the type and the core, so it is at -5.
    lua_pushvalue(lua, -5);
    lua_pushcclosure(lua, OpenLazyClass, 3);
    lua_setfield(lua, -2, requireName.c_str());
    lua_pop(lua, 2);
}

}    // namespace engine::lua
