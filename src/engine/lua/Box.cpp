#include "engine/lua/Box.h"

#include "engine/lua/Member.h"
#include "engine/lua/Vectors.h"

namespace engine::lua {
namespace {

// The record itself is stored behind the box; for a shared object, its `shared_ptr`.
struct RecordBox : Box {
    void (*destroy)(void*);    // null for shared objects

    std::shared_ptr<void>* Owner() { return destroy ? nullptr : reinterpret_cast<std::shared_ptr<void>*>(this + 1); }
};

int CollectBox(lua_State* lua) {
    Box* box = FindBox(lua, 1);
    if (!box) return 0;    // scripts find this function with `debug`, and can pass anything
    Core& core = *static_cast<Core*>(lua_touserdata(lua, lua_upvalueindex(1)));
    if (Life* life = box->life) {
        box->life = nullptr;
        if (core.isReleaseDelayed && core.main)
            core.releasedObjects.push_back(life);
        else
            life->DropReference();
    } else if (auto* record = static_cast<RecordBox*>(box); box->object) {
        if (std::shared_ptr<void>* owner = record->Owner()) {
            if (core.isReleaseDelayed && core.main) core.releasedShared.push_back(std::move(*owner));
            owner->~shared_ptr();
        } else {
            record->destroy(box->object);
        }
    }
    box->object = nullptr;
    return 0;
}

int NameOfType(lua_State* lua) {
    const TypeInfo& type = *static_cast<const TypeInfo*>(lua_touserdata(lua, lua_upvalueindex(1)));
    const Box* box = FindBox(lua, 1);
    if (box && box->life)
        lua_pushfstring(lua, "%s #%d", type.name.c_str(), box->life->id);
    else
        lua_pushstring(lua, type.name.c_str());
    return 1;
}

void SetMetatable(Core& core, lua_State* lua, const TypeInfo& type) {
    PushMetatable(core, lua, type);
    lua_setmetatable(lua, -2);
}

}    // namespace

std::string TypeNameAt(lua_State* lua, int index) {
    if (const Box* box = FindBox(lua, index)) return box->IsThere() ? box->type->name : "destroyed " + box->type->name;
    if (const EnumInfo* info = FindEnum(lua, index)) return info->name;
    if (const TypeInfo* type = FindVector(lua, index)) return type->name;
    return lua_isnone(lua, index) ? "nothing" : luaL_typename(lua, index);
}

ArgumentError::ArgumentError(lua_State* lua, int index, std::string_view expected)
    : std::runtime_error(std::string(expected) + " expected, found " + TypeNameAt(lua, index)), index(index) {}

void PushObject(lua_State* lua, Life* life, const TypeInfo& type, void* object) {
    if (!object || !life || !life->object) {
        lua_pushnil(lua);
        return;
    }
    Core& core = Core::Current();
    const bool isWhole = object == life->object;
    if (isWhole) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, core.objects);
        lua_rawgeti(lua, -1, life->id);
        if (Box* known = static_cast<Box*>(lua_touserdata(lua, -1)); known && known->object) {
            lua_remove(lua, -2);
            return;
        }
        lua_pop(lua, 1);
    }
    Box* box = static_cast<Box*>(lua_newuserdata(lua, sizeof(Box)));
    *box = {&boxMark, &type, nullptr, nullptr};
    SetMetatable(core, lua, type);
    life->AddReference();
    box->life = life;
    box->object = object;
    if (isWhole) {
        lua_pushvalue(lua, -1);
        lua_rawseti(lua, -3, life->id);
        lua_remove(lua, -2);
    }
}

void* PushRecord(lua_State* lua, const TypeInfo& type, std::size_t size, void (*destroy)(void*)) {
    static_assert(sizeof(RecordBox) % alignof(double) == 0);
    RecordBox* box = static_cast<RecordBox*>(lua_newuserdata(lua, sizeof(RecordBox) + size));
    static_cast<Box&>(*box) = {&boxMark, &type, nullptr, nullptr};
    box->destroy = destroy;
    SetMetatable(Core::Current(), lua, type);
    box->object = box + 1;
    return box->object;
}

void PushShared(lua_State* lua, const TypeInfo& type, const std::shared_ptr<void>& object) {
    if (!object) return lua_pushnil(lua);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, Core::Current().objects);
    lua_pushlightuserdata(lua, object.get());
    lua_rawget(lua, -2);
    if (const Box* known = static_cast<Box*>(lua_touserdata(lua, -1)); known && known->object) {
        lua_remove(lua, -2);
        return;
    }
    lua_pop(lua, 1);
    void* owner = PushRecord(lua, type, sizeof(object), nullptr);
    new (owner) std::shared_ptr<void>(object);
    FindBox(lua, -1)->object = object.get();
    lua_pushlightuserdata(lua, object.get());
    lua_pushvalue(lua, -2);
    lua_rawset(lua, -4);
    lua_remove(lua, -2);
}

std::shared_ptr<void> FindShared(lua_State* lua, int index, const TypeInfo& type) {
    if (!FindObject(lua, index, type) || FindBox(lua, index)->life) return nullptr;
    const std::shared_ptr<void>* owner = static_cast<RecordBox*>(FindBox(lua, index))->Owner();
    return owner ? *owner : nullptr;
}

void Forget(Core& core, Life* life) {
    if (!core.main || !life) return;
    lua_State* lua = core.running;
    lua_rawgeti(lua, LUA_REGISTRYINDEX, core.objects);
    lua_rawgeti(lua, -1, life->id);
    if (Box* box = static_cast<Box*>(lua_touserdata(lua, -1)); box && box->life) {
        box->object = nullptr;
        std::exchange(box->life, nullptr)->DropReference();
    }
    lua_pushnil(lua);
    lua_rawseti(lua, -3, life->id);
    lua_pop(lua, 2);
}

void PushMetatable(Core& core, lua_State* lua, const TypeInfo& type) {
    if (type.scriptState == core.serial) {
        lua_rawgeti(lua, LUA_REGISTRYINDEX, type.scriptTable);
        return;
    }
    if (const auto lazy = core.lazyClasses.find(&type); lazy != core.lazyClasses.end()) {
        const auto open = std::move(lazy->second);
        core.lazyClasses.erase(lazy);
        open(lua);
    }
    PushNewMetatable(core, lua, type);
    // Hidden from scripts. Those of vectors are not, as scripts that copy tables copy the metatable, too.
    lua_pushboolean(lua, false);
    lua_setfield(lua, -2, "__metatable");
    lua_pushlightuserdata(lua, &core);
    lua_pushcclosure(lua, CollectBox, 1);
    lua_setfield(lua, -2, "__gc");
    lua_pushvalue(lua, -1);
    type.scriptTable = luaL_ref(lua, LUA_REGISTRYINDEX);
    type.scriptState = core.serial;
}

void PushNewMetatable(Core& core, lua_State* lua, const TypeInfo& type) {
    if (!type.IsDescribed()) throw std::logic_error("A value of " + type.GetLabel() + " can't be passed to scripts");
    lua_rawgeti(lua, LUA_REGISTRYINDEX, core.makeMetatable);
    lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
    lua_pushlightuserdata(lua, &core);
    lua_pushcclosure(lua, ResolveMember, 2);
    lua_pushlightuserdata(lua, const_cast<TypeInfo*>(&type));
    lua_pushcclosure(lua, NameOfType, 1);
    lua_call(lua, 2, 1);
    AddOperators(core, lua, type);
}

}    // namespace engine::lua
