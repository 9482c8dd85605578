#pragma once

#include "engine/base/Ref.h"
#include "engine/lua/Core.h"

namespace engine::lua {

/// How scripts hold anything of ours: an object by reference, a part of one, or a record by value behind the box.
struct Box {
    const void* mark;    // tells our userdata from others
    const TypeInfo* type;
    Life* life;      // null for records
    void* object;    // null when scripts no longer hold it

    bool IsThere() const { return object && (!life || life->object); }
};

inline constexpr char boxMark = 0;

/// Our box at a place of the stack, or null.
inline Box* FindBox(lua_State* lua, int index) {
    Box* box = static_cast<Box*>(lua_touserdata(lua, index));
    return box && lua_objlen(lua, index) >= sizeof(Box) && box->mark == &boxMark ? box : nullptr;
}

/// What stands at a place of the stack, in words for an error: "string", "Follower", "nil".
std::string TypeNameAt(lua_State* lua, int index);

/// A value on the stack does not suit. The gate adds the class and member to the text.
class ArgumentError : public std::runtime_error {
public:
    ArgumentError(lua_State* lua, int index, std::string_view expected);
    ArgumentError(int index, const std::string& text) : std::runtime_error(text), index(index) {}
    int index;
};

/// The object at a place of the stack when it is of this type and still there; else null, with the box if there is one.
inline void* FindObject(lua_State* lua, int index, const TypeInfo& type) {
    const Box* box = FindBox(lua, index);
    return box && box->IsThere() && (box->type == &type || box->type->Is(type)) ? box->object : nullptr;
}
/// The same, but it must be there.
inline void* CheckObject(lua_State* lua, int index, const TypeInfo& type) {
    if (void* object = FindObject(lua, index, type)) return object;
    throw ArgumentError(lua, index, type.name);
}

/// Pushes an object or a part of one: the same userdata each time while scripts hold it. Null and destroyed give nil.
void PushObject(lua_State* lua, Life* life, const TypeInfo& type, void* object);
/// Room for a record behind a new box on the stack. The caller constructs it there.
void* PushRecord(lua_State* lua, const TypeInfo& type, std::size_t size, void (*destroy)(void*));

/// Pushes something that C++ code and scripts own together: the same userdata each time, as above.
void PushShared(lua_State* lua, const TypeInfo& type, const std::shared_ptr<void>& object);
/// The owner of what stands there, or nothing when it is a plain record or gone.
std::shared_ptr<void> FindShared(lua_State* lua, int index, const TypeInfo& type);

/// Scripts that still hold the object find "an object that is no longer held" from now on.
void Forget(Core& core, Life* life);

/// The metatable of a type, made when first needed.
void PushMetatable(Core& core, lua_State* lua, const TypeInfo& type);
/// Another one with the described members and operators, for values that are no boxes.
void PushNewMetatable(Core& core, lua_State* lua, const TypeInfo& type);

}    // namespace engine::lua
