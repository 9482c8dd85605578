/*
 * Carries a script value into C++ and back onto a script stack. Check sorts the value by its Lua
 * type into content; for a value kept as a reference it also tries to fill copy. Push uses the
 * reference while it belongs to the current script core and otherwise falls back on the copy.
 */
#pragma once

#include <string>
#include <variant>

#include "core/native/ChannelUserInfo.h"
#include "core/util/AssetID.h"
#include "engine/lua/Integers.h"
#include "engine/object/Object.h"

namespace client {

/// An arbitrary script value. Numbers, texts and client objects stay valid when the script state is closed. Later states get
/// copies of vectors, enumeration values and the records listed below; tables and functions read as nil.
struct ScriptValue {
    struct EnumValue {
        const EnumInfo* info;
        int value;
    };
    std::variant<std::monostate, bool, double, std::string, Ref<Object>, lua::Reference> content;
    // Stays empty unless content holds a reference to a value of one of these types.
    std::variant<std::monostate, EnumValue, lua::Int64, lua::UInt64, Vector2, Vector3, Vector4, Quaternion, Color, Rectangle,
                 RectangleOffset, Bounds, Ray, LayerMask, AssetID, ChannelUserInfo>
        copy{};    // of what the reference refers to
};

}    // namespace client

template <>
struct engine::lua::Stack<client::ScriptValue::EnumValue> {
    static void Push(lua_State* lua, const client::ScriptValue::EnumValue& value) {
        PushEnum(Core::Current(), lua, *value.info, value.value);
    }
    static bool Is(lua_State* lua, int index) { return FindEnum(lua, index); }
    // Call this only after Is has returned true: info is null for a value without an enumeration,
    // and Push dereferences it.
    static client::ScriptValue::EnumValue Check(lua_State* lua, int index) {
        return {FindEnum(lua, index), EnumValueAt(lua, index)};
    }
};

template <>
struct engine::lua::Stack<client::ScriptValue> {
    static void Push(lua_State* lua, const client::ScriptValue& value) {
        const Reference* reference = std::get_if<Reference>(&value.content);
        // True for a reference that is empty or comes from another core. An empty copy is then
        // pushed as nil.
        if (reference && !(*reference && reference->GetCore() == &Core::Current()))
            PushAny(lua, value.copy);
        else
            PushAny(lua, value.content);
    }
    static bool Is(lua_State*, int) { return true; }
    static client::ScriptValue Check(lua_State* lua, int index) {
        // Goes by the actual type, so the text "12" stays a text and does not become a number.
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
        // Tested before the general case, so that a client object is held by its own Ref and does
        // not depend on the script state.
        if (Stack<Object*>::Is(lua, index)) return {Ref<Object>(Stack<Object*>::Check(lua, index))};
        client::ScriptValue value{Reference(lua, index)};
        CopyAny(lua, index, value.copy);
        return value;
    }

private:
    template <class... T>
    static void PushAny(lua_State* lua, const std::variant<std::monostate, T...>& any) {
        std::visit(
            [lua]<class V>(const V& value) {
                if constexpr (std::is_same_v<V, std::monostate>)
                    lua_pushnil(lua);
                else
                    Stack<V>::Push(lua, value);
            },
            any);
    }
    /// Leaves `any` empty if the value has none of the types.
    template <class... T>
    static void CopyAny(lua_State* lua, int index, std::variant<std::monostate, T...>& any) {
        // The fold stops at the first type that matches, so the order of the variant's types
        // decides if a value fits several.
        static_cast<void>(((Stack<T>::Is(lua, index) && (any = T(Stack<T>::Check(lua, index)), true)) || ...));
    }
};
