#pragma once

#include "engine/base/Ref.h"
#include "engine/lua/Core.h"

namespace engine::lua {

/// The userdata through which scripts hold a C++ value: an object or a part of one by reference, or a record that is stored
/// behind the box.
struct Box {
    const void* mark;    // distinguishes our userdata from others
    const TypeInfo* type;
    Life* life;      // null for records
    void* object;    // null when scripts no longer hold it

    bool IsThere() const { return object && (!life || life->object); }
};

inline constexpr char boxMark = 0;

/// Our box at an index of the stack, or null.
inline Box* FindBox(lua_State* lua, int index) {
    Box* box = static_cast<Box*>(lua_touserdata(lua, index));
    return box && lua_objlen(lua, index) >= sizeof(Box) && box->mark == &boxMark ? box : nullptr;
}

/// The type of the value at an index of the stack, for error messages: "string", "Follower", "nil".
std::string TypeNameAt(lua_State* lua, int index);

/// An argument has an unsuitable type or value. The class and member are added to the text before scripts get it.
class ArgumentError : public std::runtime_error {
public:
    ArgumentError(lua_State* lua, int index, std::string_view expected);
    ArgumentError(int index, const std::string& text) : std::runtime_error(text), index(index) {}
    int index;
};

/// The object at an index of the stack if it has this type and still exists, or otherwise null.
inline void* FindObject(lua_State* lua, int index, const TypeInfo& type) {
    const Box* box = FindBox(lua, index);
    return box && box->IsThere() && (box->type == &type || box->type->Is(type)) ? box->object : nullptr;
}
/// Like `FindObject`, but throws instead of returning null.
inline void* CheckObject(lua_State* lua, int index, const TypeInfo& type) {
    if (void* object = FindObject(lua, index, type)) return object;
    throw ArgumentError(lua, index, type.name);
}

/// Pushes an object or a part of one. While scripts hold an object, they get the same userdata for it each time. Null and
/// destroyed objects are pushed as nil.
void PushObject(lua_State* lua, Life* life, const TypeInfo& type, void* object);
/// Pushes a new box with room for a record behind it. The caller constructs the record there.
void* PushRecord(lua_State* lua, const TypeInfo& type, std::size_t size, void (*destroy)(void*));

/// Pushes an object that C++ code and scripts own together. Scripts get the same userdata for it each time.
void PushShared(lua_State* lua, const TypeInfo& type, const std::shared_ptr<void>& object);
/// The owner of the shared object at an index of the stack, or null for anything else.
std::shared_ptr<void> FindShared(lua_State* lua, int index, const TypeInfo& type);

/// Releases the scripts' reference to an object. If they still use it, they are told that it is destroyed.
void Forget(Core& core, Life* life);

/// Pushes the metatable of a type, which is created when it is first needed.
void PushMetatable(Core& core, lua_State* lua, const TypeInfo& type);
/// Pushes a new metatable with the described members and operators, for values that have no box.
void PushNewMetatable(Core& core, lua_State* lua, const TypeInfo& type);

}    // namespace engine::lua
