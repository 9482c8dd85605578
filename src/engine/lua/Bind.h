/*
 * Makes C++ functions and data fields callable from Lua. `SignatureOf` takes a callable's type
 * apart, and `IsMember` uses that to refuse unsuitable functions at compile time. `Call` stores
 * the function and its defaults in a script member; when a script uses it, `Invoke` gets them
 * back, reads the arguments from the Lua stack, calls the function and pushes the result.
 * `FieldAccess` does the like for a field, of which only the offset is stored. Where only numbers
 * are involved, both also offer a `NumberAccess`, which works without the stack.
 */
#pragma once

#include <memory>
#include <tuple>
#include <utility>

#include "engine/base/Numbers.h"
#include "engine/lua/Function.h"

namespace engine::lua {

/// Result and parameters of anything that can be called.
template <class F>
struct SignatureOf {};
// Lambdas and other objects take the signature of their call operator. If that is a template or
// overloaded, it has no single address, so the empty version above applies and `IsMember` reports
// it.
template <class F>
requires requires { &F::operator(); }
struct SignatureOf<F> : SignatureOf<decltype(&F::operator())> {};
// The versions below drop the class, `const` or `noexcept` and end here.
template <class R, class... Args>
struct SignatureOf<R (*)(Args...)> {
    using Result = R;
    using Parameters = std::tuple<Args...>;
};
// `noexcept` is part of a function's type, so such functions need versions of their own.
template <class R, class... Args>
struct SignatureOf<R (*)(Args...) noexcept> : SignatureOf<R (*)(Args...)> {};
// The object is not among the `Parameters` of a member function, whereas a plain function that
// takes it has it there as the first one.
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...)> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...) const> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...) noexcept> : SignatureOf<R (*)(Args...)> {};
template <class T, class R, class... Args>
struct SignatureOf<R (T::*)(Args...) const noexcept> : SignatureOf<R (*)(Args...)> {};

/// Whether F can be a member of that kind. T is the class of the object, or void if there is none. If F is unsuitable, the
/// compiler says why in one sentence.
template <class T, ScriptMember::Kind kind, class F, std::size_t defaults>
constexpr bool IsMember() {
    using Kind = ScriptMember::Kind;
    if constexpr (!requires { typename SignatureOf<F>::Parameters; }) {
        // The condition depends on F, so that it is only checked when this branch is compiled for
        // an unsuitable F.
        static_assert(!sizeof(F),
                      "A function is expected here, with named parameter types; data members go to Field or Variable.");
        return false;
    } else {
        using Parameters = typename SignatureOf<F>::Parameters;
        constexpr bool isMethod = std::is_member_function_pointer_v<F>;
        constexpr bool takesSelfFirst = !std::is_void_v<T> && !isMethod;
        // The null pointer only serves to deduce `Args` and is never read. A plain function suits
        // if its first parameter is T or a base of T. The added `int` gives element 0 a type even
        // without parameters; as `int` is no base of T, the answer is then false.
        constexpr bool hasSelf = []<class... Args>(std::tuple<Args...>*) {
            if constexpr (std::is_void_v<T>)
                return !isMethod;
            else if constexpr (isMethod)
                return std::is_invocable_v<F, T&, Args...>;
            else
                return std::is_base_of_v<std::remove_cvref_t<std::tuple_element_t<0, std::tuple<Args..., int>>>, T>;
        }(static_cast<Parameters*>(nullptr));
        static_assert(hasSelf || !std::is_void_v<T>,
                      "A static member, constructor or operator has no object: give a plain function.");
        static_assert(hasSelf || std::is_void_v<T>,
                      "The function must be a member of the class or take the object first, as T&.");

        // The parameters that a script fills, without the object. If the function has none at all
        // but should take the object, this wraps around, but then `hasSelf` is false and decides
        // the result.
        constexpr std::size_t count = std::tuple_size_v<Parameters> - takesSelfFirst;
        constexpr bool isGetter = kind == Kind::Getter || kind == Kind::StaticGetter;
        constexpr bool isSetter = kind == Kind::Setter || kind == Kind::StaticSetter;
        // True for any kind but a getter, so that the conditions can simply be joined at the end.
        constexpr bool gets = !isGetter || (count == 0 && !std::is_void_v<typename SignatureOf<F>::Result>);
        constexpr bool sets = !isSetter || count == 1;
        // If the object is already wrong, this and the next two checks stay silent, which leaves a
        // single message.
        static_assert(!hasSelf || gets, "A getter takes no argument and returns a value.");
        static_assert(!hasSelf || sets, "A setter takes exactly one argument.");
        static_assert(!hasSelf || defaults <= count, "There are more defaults than the function has parameters.");
        return hasSelf && gets && sets && defaults <= count;
    }
}

/// Whether the arguments from index `first` on have these types. Only the first `required` of them must be given.
template <int first, int required, class... Values>
bool SuitsAll([[maybe_unused]] lua_State* lua, const ScriptMember&) {
    // Starts one too low because each step of the fold raises it first. With `first` 2, `required`
    // 1 and two types, index 2 must have its type, while index 3 may also be missing or nil.
    // Without types the result is true.
    [[maybe_unused]] int index = first - 1;
    return ((++index, (index >= first + required && lua_isnoneornil(lua, index)) || Stack<Values>::Is(lua, index)) && ...);
}

/// Calls one C++ function from scripts. T is the class of the object that it works on, or void for none. Trailing parameters
/// may have defaults, which are used when a script leaves them out or passes nil.
template <class T, class F, class... Defaults>
class Call {
    static constexpr bool isMember = std::is_member_function_pointer_v<F>;
    static constexpr bool hasSelf = !std::is_void_v<T>;
    using Signature = SignatureOf<F>;
    using All = typename Signature::Parameters;
    // For a plain function `void(T&, float, float)` with one default, this is 1, `count` is 2 and
    // `required` is 1.
    static constexpr std::size_t skipped = hasSelf && !isMember;    // a plain function takes the object first
    static constexpr std::size_t count = std::tuple_size_v<All> - skipped;
    // More defaults than parameters would make this wrap around; `IsMember` refuses them.
    static constexpr std::size_t required = count - sizeof...(Defaults);
    template <std::size_t I>
    using Parameter = std::tuple_element_t<I + skipped, All>;
    // Without reference and `const`, as the type that `Stack` reads and that a default is
    // converted to.
    template <std::size_t I>
    using Value = std::remove_cvref_t<Parameter<I>>;

    // Stored in the member as a whole. It has to be taken out as this same type, which `Invoke`
    // and `FindNumbers` of the same `Call` do.
    struct Target {
        F function;
        std::tuple<Defaults...> defaults;
    };

public:
    /// A function that belongs to no class.
    static ScriptMember Make(std::string name, F function, Defaults... defaults) {
        // Three parameters with one default give 2 for `fewest` and 3 for `most`.
        return {.name = std::move(name),
                .kind = ScriptMember::Kind::Static,
                .call = Invoke,
                .suits = SuitsOf(std::make_index_sequence<count>()),
                .fewest = static_cast<int>(required),
                .most = static_cast<int>(count),
                .target = BoundValue(Target{std::move(function), {std::move(defaults)...}})};
    }

    // Stores the same as `Make`, but in a class and with any kind, and adds the access by numbers
    // if there is one.
    static void Add(TypeInfo& owner, std::string_view name, ScriptMember::Kind kind, F function, Defaults... defaults) {
        owner.AddMember(name, kind, Invoke, SuitsOf(std::make_index_sequence<count>()), static_cast<int>(required),
                        static_cast<int>(count), BoundValue(Target{std::move(function), {std::move(defaults)...}}),
                        FindNumbers(kind));
    }

private:
    /// Lets animation clips call the member without the script stack. Null unless it takes and returns only numbers.
    static const NumberAccess* FindNumbers([[maybe_unused]] ScriptMember::Kind kind) {
        using Kind = ScriptMember::Kind;
        using Result = std::remove_cvref_t<typename Signature::Result>;
        if constexpr (hasSelf && count == 0 && sizeof...(Defaults) == 0) {
            if constexpr (HasLife<T> && (std::is_void_v<Result> || HasNumbers<Result>)) {
                // Static, so that its address stays valid after the return. Members with the same
                // template arguments share it, which is why the function is taken from the member
                // and not captured.
                static constexpr NumberAccess access{
                    countOfNumbers<Result>, std::is_same_v<Result, Quaternion>,
                    [](void* object, const ScriptMember& member, [[maybe_unused]] float* numbers) {
                        const F& function = member.target.Get<Target>().function;
                        if constexpr (std::is_void_v<Result>)
                            std::invoke(function, *static_cast<T*>(object));
                        else
                            ToNumbers<Result>(std::invoke(function, *static_cast<T*>(object)), numbers);
                    }};
                // A method without arguments only qualifies if it returns nothing; a value is only
                // expected of a getter.
                if (kind == Kind::Getter || (kind == Kind::Method && std::is_void_v<Result>)) return &access;
            }
        } else if constexpr (hasSelf && count == 1 && sizeof...(Defaults) == 0) {
            using Given = Value<0>;
            // One argument that consists of numbers, for a setter or a method. A result of the
            // function is dropped.
            if constexpr (HasLife<T> && HasNumbers<Given>) {
                static constexpr NumberAccess access{countOfNumbers<Given>, std::is_same_v<Given, Quaternion>,
                                                     [](void* object, const ScriptMember& member, float* numbers) {
                                                         const F& function = member.target.Get<Target>().function;
                                                         std::invoke(function, *static_cast<T*>(object),
                                                                     FromNumbers<Given>(numbers));
                                                     }};
                if (kind == Kind::Setter || kind == Kind::Method) return &access;
            }
        }
        return nullptr;
    }

    // The object is the first argument of the script. A vector is read as a value, anything else
    // is found by the class that owns the member.
    static decltype(auto) ReadSelf(lua_State* lua, [[maybe_unused]] const ScriptMember& member) {
        if constexpr (IsVector<T>)
            return static_cast<const T>(Stack<T>::Check(lua, 1));    // a copy: a member that would change it does not compile
        else
            return *static_cast<T*>(CheckObject(lua, 1, *member.owner));
    }

    template <std::size_t I>
    static decltype(auto) Read(lua_State* lua, const Target& target) {
        // Lua counts from 1, and the object takes the first place if there is one: parameter 0 is
        // then at index 2.
        constexpr int index = static_cast<int>(I) + 1 + hasSelf;
        if constexpr (I >= required) {
            // With `required` 1, parameter 2 takes default 1. Both returns of this branch give a
            // `Value<I>` by value, because a deduced return type must be the same for both.
            if (lua_isnoneornil(lua, index)) return Value<I>(std::get<I - required>(target.defaults));
            return Value<I>(Stack<Value<I>>::Check(lua, index));
        } else {
            // Passes on just what `Check` returns, with no conversion in between.
            return Stack<Value<I>>::Check(lua, index);
        }
    }

    static int Invoke(lua_State* lua, const ScriptMember& member) {
        return Invoke(lua, member, std::make_index_sequence<count>());
    }
    template <std::size_t... I>
    static int Invoke([[maybe_unused]] lua_State* lua, const ScriptMember& member, std::index_sequence<I...>) {
        const Target& target = member.target.Get<Target>();
        // The arguments may be evaluated in any order. That does no harm, because each `Read` uses
        // a fixed index and takes nothing off the stack.
        const auto call = [&]() -> decltype(auto) {
            if constexpr (hasSelf) {
                // Binds to the object itself or, for a vector, to the copy, which then lives until
                // the call is done. The object is read before any argument.
                auto&& self = ReadSelf(lua, member);
                if constexpr (isMember)
                    return (self.*target.function)(Read<I>(lua, target)...);
                else
                    return target.function(self, Read<I>(lua, target)...);
            } else {
                return target.function(Read<I>(lua, target)...);
            }
        };
        // A separate branch, since a `void` result can't be passed to `PushResult`.
        if constexpr (std::is_void_v<typename Signature::Result>) {
            call();
            return 0;
        } else {
            return PushResult(lua, call());
        }
    }

    template <std::size_t... I>
    static constexpr auto SuitsOf(std::index_sequence<I...>) {
        // Begins after the object, so only the real arguments are compared when the member is
        // tested for a match.
        return &SuitsAll<1 + hasSelf, required, Value<I>...>;
    }
};

/// Accesses a stored field by its offset in the object, so that all fields of one type share this code.
template <class F>
struct FieldAccess {
    // The target is the offset in bytes from the start of the owning class, so `object` must point
    // to exactly that start, and the field there must be of type F.
    static F& At(void* object, const ScriptMember& member) {
        return *reinterpret_cast<F*>(static_cast<char*>(object) + member.target.Get<std::size_t>());
    }
    static F& Find(lua_State* lua, const ScriptMember& member) { return At(CheckObject(lua, 1, *member.owner), member); }
    static int Get(lua_State* lua, const ScriptMember& member) { return PushResult(lua, Find(lua, member)); }
    static int Set(lua_State* lua, const ScriptMember& member) {
        // The new value is at index 2, after the object. The field is only written once `Check`
        // has returned it.
        F& field = Find(lua, member);
        field = Stack<F>::Check(lua, 2);
        return 0;
    }
    // Accepts anything; the value itself is checked in `Set`.
    static bool Suits(lua_State*, const ScriptMember&) { return true; }

    static const NumberAccess* FindNumbers([[maybe_unused]] bool isSetter) {
        if constexpr (HasNumbers<F>) {
            static constexpr bool isRotation = std::is_same_v<F, Quaternion>;
            // One getter and one setter serve all fields of type F, as the offset comes from the
            // member in each call.
            static constexpr NumberAccess getter{
                countOfNumbers<F>, isRotation,
                [](void* object, const ScriptMember& member, float* numbers) { ToNumbers(At(object, member), numbers); }};
            static constexpr NumberAccess setter{
                countOfNumbers<F>, isRotation,
                [](void* object, const ScriptMember& member, float* numbers) { At(object, member) = FromNumbers<F>(numbers); }};
            return isSetter ? &setter : &getter;
        }
        // Fields that don't consist of numbers can only be reached through the script stack.
        return nullptr;
    }
};

}    // namespace engine::lua
