#pragma once

#include <memory>
#include <tuple>
#include <utility>

#include "engine/lua/Function.h"

namespace engine::lua {

/// Result and parameters of anything that can be called.
template <class F>
struct SignatureOf : SignatureOf<decltype(&F::operator())> {};
template <class R, class... Args>
struct SignatureOf<R (*)(Args...)> {
    using Result = R;
    using Parameters = std::tuple<Args...>;
};
template <class R, class... Args>
struct SignatureOf<R (*)(Args...) noexcept> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...)> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...) const> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...) noexcept> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...) const noexcept> : SignatureOf<R (*)(Args...)> {};

/// Calls one C++ function from the scripts. T is the class of the object it works on, void for none. Trailing
/// parameters may have defaults, which serve when a script leaves them out or passes nil.
template <class T, class F, class... Defaults>
class Call {
    static constexpr bool isMember = std::is_member_function_pointer_v<F>;
    static constexpr bool hasSelf = !std::is_void_v<T>;
    using Signature = SignatureOf<F>;
    using All = typename Signature::Parameters;
    static constexpr std::size_t skipped = hasSelf && !isMember;    // a plain function takes the object first
    static constexpr std::size_t count = std::tuple_size_v<All> - skipped;
    static constexpr std::size_t required = count - sizeof...(Defaults);
    template <std::size_t I>
    using Parameter = std::tuple_element_t<I + skipped, All>;
    template <std::size_t I>
    using Value = std::remove_cvref_t<Parameter<I>>;

    struct Target {
        F function;
        std::tuple<Defaults...> defaults;
    };

public:
    static ScriptMember Make(std::string name, ScriptMember::Kind kind, const TypeInfo* owner, F function, Defaults... defaults) {
        return {.name = std::move(name),
                .kind = kind,
                .call = Invoke,
                .suits = Suits,
                .fewest = static_cast<int>(required),
                .most = static_cast<int>(count),
                .target = BoundValue(Target{std::move(function), {std::move(defaults)...}}),
                .owner = owner};
    }

    /// The same as a member of `owner`.
    static void Add(TypeInfo& owner, std::string_view name, ScriptMember::Kind kind, F function, Defaults... defaults) {
        owner.AddMember(name, kind, Invoke, Suits, static_cast<int>(required), static_cast<int>(count),
                        BoundValue(Target{std::move(function), {std::move(defaults)...}}));
    }

private:
    template <std::size_t I>
    static decltype(auto) Read(lua_State* lua, const Target& target) {
        constexpr int index = static_cast<int>(I) + 1 + hasSelf;
        if constexpr (I >= required) {
            if (lua_isnoneornil(lua, index)) return Value<I>(std::get<I - required>(target.defaults));
            return Value<I>(Stack<Value<I>>::Check(lua, index));
        } else {
            return Stack<Value<I>>::Check(lua, index);
        }
    }

    static int Invoke(lua_State* lua, const ScriptMember& member) {
        return Invoke(lua, member, std::make_index_sequence<count>());
    }
    template <std::size_t... I>
    static int Invoke([[maybe_unused]] lua_State* lua, const ScriptMember& member, std::index_sequence<I...>) {
        const Target& target = member.target.Get<Target>();
        const auto call = [&]() -> decltype(auto) {
            if constexpr (hasSelf) {
                T& self = *static_cast<T*>(CheckObject(lua, 1, *member.owner));
                if constexpr (isMember)
                    return (self.*target.function)(Read<I>(lua, target)...);
                else
                    return target.function(self, Read<I>(lua, target)...);
            } else {
                return target.function(Read<I>(lua, target)...);
            }
        };
        if constexpr (std::is_void_v<typename Signature::Result>) {
            call();
            return 0;
        } else {
            return PushResult(lua, call());
        }
    }

    static bool Suits(lua_State* lua, const ScriptMember&) { return Suits(lua, std::make_index_sequence<count>()); }
    template <std::size_t... I>
    static bool Suits([[maybe_unused]] lua_State* lua, std::index_sequence<I...>) {
        return (SuitsOne<I>(lua) && ...);
    }
    template <std::size_t I>
    static bool SuitsOne(lua_State* lua) {
        constexpr int index = static_cast<int>(I) + 1 + hasSelf;
        return (I >= required && lua_isnoneornil(lua, index)) || Stack<Value<I>>::Is(lua, index);
    }
};

/// A stored field, by its distance from the beginning of the object: the code is shared by all fields of one type.
template <class F>
struct FieldAccess {
    static F& Find(lua_State* lua, const ScriptMember& member) {
        char* object = static_cast<char*>(CheckObject(lua, 1, *member.owner));
        return *reinterpret_cast<F*>(object + member.target.Get<std::size_t>());
    }
    static int Get(lua_State* lua, const ScriptMember& member) { return PushResult(lua, Find(lua, member)); }
    static int Set(lua_State* lua, const ScriptMember& member) {
        F& field = Find(lua, member);
        field = Stack<F>::Check(lua, 2);
        return 0;
    }
    static bool Suits(lua_State*, const ScriptMember&) { return true; }
};

}    // namespace engine::lua
