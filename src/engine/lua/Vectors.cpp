#include "engine/lua/Vectors.h"

#include <cstring>

#include "engine/lua/Stack.h"

namespace engine::lua {
namespace {

/// Adds the components to the metatable that has the described members. Reading them needs no call to C++.
constexpr const char* componentScript = R"lua(
local meta, name, letters, rename, toFloat, typeName = ...
local slots, isSlot = {}, {}
for slot = 1, #letters do slots[rename(letters:sub(slot, slot))], isSlot[slot] = slot, true end
local readDescribed, writeDescribed = meta.__index, meta.__newindex

function meta.__index(self, key)
    local slot = slots[key]
    if slot then return self[slot] end
    return readDescribed(self, key)
end

function meta.__newindex(self, key, value)
    local slot = slots[key]
    if not slot then
        if isSlot[key] then return rawset(self, key, value) end    -- scripts may copy the metatable before the components
        return writeDescribed(self, key, value)
    end
    local number = toFloat(value)
    if number then
        self[slot] = number
    else
        error(name .. "." .. letters:sub(slot, slot) .. ": argument 1: number expected, found " .. typeName(value), 2)
    end
end
)lua";

/// The letters of a type's components, in the order in which they are stored; empty if the type is no vector.
std::string_view ComponentsOf(const TypeInfo& type) {
    static_assert(offsetof(Quaternion, x) == 0);
    if (&type == &TypeOf<Vector2>()) return "xy";
    if (&type == &TypeOf<Vector3>()) return "xyz";
    if (&type == &TypeOf<Vector4>() || &type == &TypeOf<Quaternion>()) return "xyzw";
    return &type == &TypeOf<Color>() ? "rgba" : "";
}

int RenameMember(lua_State* lua, const ScriptMember&) {
    const std::string name = Stack<std::string>::Check(lua, 1);
    return PushResult(lua, Core::Current().rename ? Core::Current().rename(name) : name);
}

int ToFloat(lua_State* lua, const ScriptMember&) {
    if (!lua_isnumber(lua, 1)) return 0;
    return PushResult(lua, static_cast<float>(lua_tonumber(lua, 1)));
}

int NameTypeOfValue(lua_State* lua, const ScriptMember&) { return PushResult(lua, TypeNameAt(lua, 1)); }

const Core::VectorType& AddVectorType(Core& core, lua_State* lua, const TypeInfo& type) {
    static const ScriptMember rename{.name = "rename", .kind = ScriptMember::Kind::Static, .call = RenameMember};
    static const ScriptMember toFloat{.name = "toFloat", .kind = ScriptMember::Kind::Static, .call = ToFloat};
    static const ScriptMember typeName{.name = "typeName", .kind = ScriptMember::Kind::Static, .call = NameTypeOfValue};
    const std::string_view components = ComponentsOf(type);
    PushNewMetatable(core, lua, type);
    if (luaL_loadbuffer(lua, componentScript, std::strlen(componentScript), "=vectors") != 0) lua_error(lua);
    lua_pushvalue(lua, -2);
    PushResult(lua, std::tuple(type.name, components));
    PushMember(core, lua, rename);
    PushMember(core, lua, toFloat);
    PushMember(core, lua, typeName);
    lua_call(lua, 6, 0);
    lua_getfield(lua, -1, "__index");
    const void* reader = lua_topointer(lua, -1);
    luaL_ref(lua, LUA_REGISTRYINDEX);    // a script may replace the function; nothing else may get its address
    Core::VectorType added{
        .type = &type, .size = static_cast<int>(components.size()), .address = lua_topointer(lua, -1), .reader = reader};
    added.metatable = luaL_ref(lua, LUA_REGISTRYINDEX);
    return core.vectorTypes.emplace_back(added);
}

Core::VectorType GetVectorType(Core& core, lua_State* lua, const TypeInfo& type) {
    for (const Core::VectorType& known : core.vectorTypes)
        if (known.type == &type) return known;
    return AddVectorType(core, lua, type);
}

const Core::VectorType* FindByMetatable(lua_State* lua, int index) {
    if (!lua_istable(lua, index) || !lua_getmetatable(lua, index)) return nullptr;
    const void* metatable = lua_topointer(lua, -1);
    lua_pop(lua, 1);
    for (const Core::VectorType& known : Core::Current().vectorTypes)
        if (known.address == metatable) return &known;
    // Functions for deep copies copy the metatable, too.
    if (!luaL_getmetafield(lua, index, "__index")) return nullptr;
    const void* reader = lua_topointer(lua, -1);
    lua_pop(lua, 1);
    for (const Core::VectorType& known : Core::Current().vectorTypes)
        if (known.reader == reader) return &known;
    return nullptr;
}

}    // namespace

void PushVector(lua_State* lua, const TypeInfo& type, const void* value) {
    const Core::VectorType known = GetVectorType(Core::Current(), lua, type);
    lua_createtable(lua, known.size, 0);
    for (int i = 0; i < known.size; ++i) {
        lua_pushnumber(lua, static_cast<const float*>(value)[i]);
        lua_rawseti(lua, -2, i + 1);
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, known.metatable);
    lua_setmetatable(lua, -2);
}

void CheckVector(lua_State* lua, int index, const TypeInfo& type, void* value) {
    const Core::VectorType* found = FindByMetatable(lua, index);
    if (!found || found->type != &type) throw ArgumentError(lua, index, type.name);
    // Scripts can give any table this metatable, and put anything into a vector.
    int count = 0, isNumber = true;
    for (; count < found->size && isNumber; ++count) {
        lua_rawgeti(lua, index < 0 ? index - count : index, count + 1);
        static_cast<float*>(value)[count] = static_cast<float>(lua_tonumberx(lua, -1, &isNumber));
    }
    lua_pop(lua, count);
    if (!isNumber) throw ArgumentError(index, Format("component {0} of the {1} is no number", count, type.name));
}

const TypeInfo* FindVector(lua_State* lua, int index) {
    const Core::VectorType* found = FindByMetatable(lua, index);
    return found ? found->type : nullptr;
}

}    // namespace engine::lua
