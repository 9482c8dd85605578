#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Ref.h"
#include "engine/lua/Box.h"
#include "engine/lua/Member.h"
#include "engine/lua/Reference.h"
#include "engine/lua/Vectors.h"

namespace engine::lua {

/// How values of a C++ type are passed to scripts and back. `Push` adds a value to the stack, `Check` reads one or throws an
/// `ArgumentError`, and `Is` tells whether a value has the type, to choose between overloads. Vectors and records are copied,
/// objects are passed by reference.
template <class T>
struct Stack;

template <class T>
concept HasLife = requires(T& object) {
    { object.GetLife() } -> std::convertible_to<Life*>;
};

std::int64_t CheckInteger(lua_State* lua, int index, std::int64_t low, std::int64_t high);
/// Throws unless the value is a number, or a text that can be read as one.
void ExpectNumber(lua_State* lua, int index);
inline double CheckNumber(lua_State* lua, int index) {
    const double value = lua_tonumber(lua, index);
    if (value == 0) ExpectNumber(lua, index);    // other values read as 0, too
    return value;
}

template <>
struct Stack<bool> {
    static void Push(lua_State* lua, bool value) { lua_pushboolean(lua, value); }
    static bool Is(lua_State* lua, int index) { return lua_type(lua, index) == LUA_TBOOLEAN; }
    static bool Check(lua_State* lua, int index) {
        if (!Is(lua, index)) throw ArgumentError(lua, index, "boolean");
        return lua_toboolean(lua, index);
    }
};

template <std::floating_point T>
struct Stack<T> {
    static void Push(lua_State* lua, T value) { lua_pushnumber(lua, value); }
    static bool Is(lua_State* lua, int index) { return lua_type(lua, index) == LUA_TNUMBER; }
    static T Check(lua_State* lua, int index) { return static_cast<T>(CheckNumber(lua, index)); }
};

/// Fractions are cut off; a number outside the range of T is an error.
template <std::integral T>
requires(sizeof(T) < 8) struct Stack<T> {
    static void Push(lua_State* lua, T value) { lua_pushnumber(lua, value); }
    static bool Is(lua_State* lua, int index) { return lua_type(lua, index) == LUA_TNUMBER; }
    static T Check(lua_State* lua, int index) {
        return static_cast<T>(CheckInteger(lua, index, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
};

/// A text of one letter, or its code.
template <>
struct Stack<char> {
    static void Push(lua_State* lua, char value) { lua_pushlstring(lua, &value, 1); }
    static bool Is(lua_State* lua, int index) {
        return lua_type(lua, index) == LUA_TNUMBER || (lua_type(lua, index) == LUA_TSTRING && lua_objlen(lua, index) == 1);
    }
    static char Check(lua_State* lua, int index) {
        if (lua_type(lua, index) == LUA_TNUMBER) return static_cast<char>(CheckInteger(lua, index, 0, 255));
        if (!Is(lua, index)) throw ArgumentError(lua, index, "one character");
        return *lua_tostring(lua, index);
    }
};

/// Pushed as userdata, because a Lua number would lose digits. Scripts may also pass whole numbers and decimal texts.
template <>
struct Stack<std::int64_t> {
    static void Push(lua_State* lua, std::int64_t value);
    static bool Is(lua_State* lua, int index);
    static std::int64_t Check(lua_State* lua, int index);
};
template <>
struct Stack<std::uint64_t> {
    static void Push(lua_State* lua, std::uint64_t value);
    static bool Is(lua_State* lua, int index);
    static std::uint64_t Check(lua_State* lua, int index);
};
template <>
struct Stack<long long> : Stack<std::int64_t> {};
template <>
struct Stack<unsigned long long> : Stack<std::uint64_t> {};

/// Texts and byte strings, with their length. A view is valid until the function returns.
template <>
struct Stack<std::string_view> {
    static void Push(lua_State* lua, std::string_view value) { lua_pushlstring(lua, value.data(), value.size()); }
    static bool Is(lua_State* lua, int index) { return lua_type(lua, index) == LUA_TSTRING || lua_isnoneornil(lua, index); }
    static std::string_view Check(lua_State* lua, int index) {
        const int type = lua_type(lua, index);
        if (type == LUA_TNIL) return {};    // nil and an empty text are the same
        if (type != LUA_TSTRING && type != LUA_TNUMBER) throw ArgumentError(lua, index, "string");
        std::size_t length = 0;
        const char* text = lua_tolstring(lua, index, &length);
        return {text, length};
    }
};
template <>
struct Stack<std::string> : Stack<std::string_view> {
    static std::string Check(lua_State* lua, int index) { return std::string(Stack<std::string_view>::Check(lua, index)); }
};
template <>
struct Stack<const char*> : Stack<std::string_view> {
    static void Push(lua_State* lua, const char* value) { lua_pushstring(lua, value); }
};

template <class T>
requires std::is_enum_v<T>
struct Stack<T> {
    static void Push(lua_State* lua, T value) { PushEnum(Core::Current(), lua, EnumOf<T>(), static_cast<int>(value)); }
    static bool Is(lua_State* lua, int index) { return FindEnum(lua, index) == &EnumOf<T>(); }
    static T Check(lua_State* lua, int index) { return static_cast<T>(CheckEnum(lua, index, EnumOf<T>())); }
};

/// Objects. Null and destroyed objects are nil.
template <class T>
requires HasLife<T>
struct Stack<T*> {
    static void Push(lua_State* lua, const T* object) {
        if (!object) return lua_pushnil(lua);
        Life* life = const_cast<T*>(object)->GetLife();
        PushObject(lua, life, *life->type, life->object);
    }
    static bool Is(lua_State* lua, int index) {
        if (lua_isnoneornil(lua, index)) return true;
        const Box* box = FindBox(lua, index);
        return box && box->type->Is(TypeOf<T>());
    }
    static T* Check(lua_State* lua, int index) {
        if (lua_isnoneornil(lua, index)) return nullptr;
        if (const Box* box = FindBox(lua, index); box && !box->IsThere() && box->type->Is(TypeOf<T>())) return nullptr;
        return static_cast<T*>(CheckObject(lua, index, TypeOf<T>()));
    }
};
template <class T>
struct Stack<Ref<T>> : Stack<T*> {
    static void Push(lua_State* lua, const Ref<T>& object) { Stack<T*>::Push(lua, object.Get()); }
    static Ref<T> Check(lua_State* lua, int index) { return Stack<T*>::Check(lua, index); }
};

/// An object that must exist, or a record.
template <class T>
struct Stack {
    static void Push(lua_State* lua, const T& value) {
        if constexpr (HasLife<T>) {
            Stack<T*>::Push(lua, &value);
        } else {
            void* place = PushRecord(lua, TypeOf<T>(), sizeof(T), [](void* old) { static_cast<T*>(old)->~T(); });
            new (place) T(value);
        }
    }
    static bool Is(lua_State* lua, int index) { return FindObject(lua, index, TypeOf<T>()) != nullptr; }
    static T& Check(lua_State* lua, int index) { return *static_cast<T*>(CheckObject(lua, index, TypeOf<T>())); }
};

template <IsVector T>
struct Stack<T> {
    static void Push(lua_State* lua, const T& value) { PushVector(lua, TypeOf<T>(), &value); }
    static bool Is(lua_State* lua, int index) { return FindVector(lua, index) == &TypeOf<T>(); }
    static T Check(lua_State* lua, int index) {
        T value;
        CheckVector(lua, index, TypeOf<T>(), &value);
        return value;
    }
};

/// Objects that C++ code and scripts own together. If the class has derived classes, `GetRecordType` must return the actual
/// type.
template <class T>
struct Stack<std::shared_ptr<T>> {
    static void Push(lua_State* lua, const std::shared_ptr<T>& value) {
        const TypeInfo* type = &TypeOf<T>();
        if constexpr (requires { value->GetRecordType(); })
            if (value) type = &value->GetRecordType();
        PushShared(lua, *type, std::const_pointer_cast<std::remove_cv_t<T>>(value));
    }
    static bool Is(lua_State* lua, int index) { return lua_isnoneornil(lua, index) || FindShared(lua, index, TypeOf<T>()); }
    static std::shared_ptr<T> Check(lua_State* lua, int index) {
        if (lua_isnoneornil(lua, index)) return nullptr;
        if (auto owner = FindShared(lua, index, TypeOf<T>())) return std::static_pointer_cast<T>(owner);
        throw ArgumentError(lua, index, TypeOf<T>().name);
    }
};

/// A part of an object, which scripts change in place. It exists only as long as its owner.
template <class T>
struct PartOf {
    static_assert(!IsVector<T>, "Vectors, rotations and colours are passed as copies: use Field or Variable.");
    Life* owner;
    T* part;
};
template <class T>
struct Stack<PartOf<T>> {
    static void Push(lua_State* lua, const PartOf<T>& value) { PushObject(lua, value.owner, TypeOf<T>(), value.part); }
};

template <>
struct Stack<Reference> {
    static void Push(lua_State* lua, const Reference& value) { value.Push(lua); }
    static bool Is(lua_State*, int) { return true; }
    static Reference Check(lua_State* lua, int index) { return Reference(lua, index); }
};

template <class T>
struct Stack<std::optional<T>> {
    static void Push(lua_State* lua, const std::optional<T>& value) {
        if (value)
            Stack<T>::Push(lua, *value);
        else
            lua_pushnil(lua);
    }
    static bool Is(lua_State* lua, int index) { return lua_isnoneornil(lua, index) || Stack<T>::Is(lua, index); }
    static std::optional<T> Check(lua_State* lua, int index) {
        if (lua_isnoneornil(lua, index)) return std::nullopt;
        return Stack<T>::Check(lua, index);
    }
};

/// Scripts get a list as a table that starts at 1, and pass a table for one.
template <class T>
struct Stack<std::vector<T>> {
    static void Push(lua_State* lua, const std::vector<T>& values) {
        lua_createtable(lua, static_cast<int>(values.size()), 0);
        int place = 0;
        for (const auto& value : values) {
            Stack<T>::Push(lua, value);
            lua_rawseti(lua, -2, ++place);
        }
    }
    static bool Is(lua_State* lua, int index) { return IsTable(lua, index); }
    static std::vector<T> Check(lua_State* lua, int index) {
        if (!Is(lua, index)) throw ArgumentError(lua, index, "table");
        std::vector<T> values(lua_objlen(lua, index));
        for (std::size_t i = 0; i < values.size(); ++i) {
            lua_rawgeti(lua, index, static_cast<int>(i) + 1);
            if (!Stack<T>::Is(lua, -1)) {
                const std::string found = TypeNameAt(lua, -1);
                lua_pop(lua, 1);
                throw std::runtime_error("entry " + std::to_string(i + 1) + " of the table has the wrong type: " + found);
            }
            values[i] = Stack<T>::Check(lua, -1);
            lua_pop(lua, 1);
        }
        return values;
    }
};

/// Pushes what a function returns, and returns the number of values: none, one, or each of a tuple.
template <class T>
int PushResult(lua_State* lua, const T& value) {
    Stack<std::remove_cvref_t<T>>::Push(lua, value);
    return 1;
}
template <class... T>
int PushResult(lua_State* lua, const std::tuple<T...>& values) {
    std::apply([&](const auto&... each) { (PushResult(lua, each), ...); }, values);
    return sizeof...(T);
}

}    // namespace engine::lua
