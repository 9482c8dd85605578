#pragma once

#include <typeinfo>

#include "engine/base/Callback.h"
#include "engine/lua/Bind.h"

namespace engine::lua {

/// The script side of a callback: a function, and an optional table that is passed before its arguments and may be nil. Without
/// a function it does nothing and returns the zero value.
class ScriptTarget final : public CallbackTarget {
public:
    ScriptTarget(Caller caller, Function function, const std::optional<Table>& self)
        : CallbackTarget(caller), function(std::move(function)), self(self) {}

    /// Also true for another target with the same function and the same table. No table and nil count as equal.
    bool Equals(const CallbackTarget& other) const override;

    const Function function;
    const std::optional<Table> self;
};

template <class T>
inline constexpr bool isCallback = false;
template <class Signature, class Tag>
inline constexpr bool isCallback<BasicCallback<Signature, Tag>> = true;
template <class T>
concept IsCallback = isCallback<T>;

// The .cpp does the work for all types of callbacks. Scripts hold a plain `CallbackList` that is marked with the callback's
// type.
namespace detail {

/// What the .cpp needs to know about a type of callback.
struct CallbackKind {
    TypeInfo* type;
    const std::type_info* signature;
    CallbackTarget::Caller callScript;
};

CallbackList MakeCallback(const CallbackKind& kind, const Function& function, const std::optional<Table>& self);
CallbackList RemoveCallback(const CallbackList& list, const CallbackList& removed);
void PushCallback(lua_State* lua, const TypeInfo& type, const CallbackList& list);
bool IsCallbackAt(lua_State* lua, int index, const TypeInfo& type);
CallbackList CheckCallback(lua_State* lua, int index, const CallbackKind& kind);
void DescribeCallback(const CallbackKind& kind, std::string name, bool takesFunctions,
                      int (*callFromScript)(lua_State*, const ScriptMember&), int argumentCount);

/// The calls in both directions, shared by all types with one signature.
template <class Signature>
struct Calls;
template <class R, class... Args>
struct Calls<R(Args...)> {
    static constexpr int argumentCount = sizeof...(Args);

    static R ToScript(const CallbackTarget& target, Args... args) {
        const auto& script = static_cast<const ScriptTarget&>(target);
        return script.function.CallWith<R>(script.self ? &*script.self : nullptr, args...);
    }

    static int FromScript(lua_State* lua, const ScriptMember& member) {
        const CallbackList list = CheckCallback(lua, 1, member.target.Get<CallbackKind>());
        const auto call = [&]<int... I>(std::integer_sequence<int, I...>)->R {
            return list.Call<R, Args...>(Stack<std::remove_cvref_t<Args>>::Check(lua, I + 2)...);
        };
        if constexpr (std::is_void_v<R>) {
            call(std::make_integer_sequence<int, argumentCount>());
            return 0;
        } else {
            return PushResult(lua, call(std::make_integer_sequence<int, argumentCount>()));
        }
    }
};

template <IsCallback T>
CallbackKind KindOf() {
    using Signature = typename T::Signature;
    return {&typeInfo<T>, &typeid(Signature), CallbackTarget::CallerOf(Calls<Signature>::ToScript)};
}

}    // namespace detail

/// Creates a callback of type T that calls a script function. The same function with the same table has one target for each
/// signature, so that the callback can be found again to remove it. Without a function, the callback does nothing.
template <IsCallback T>
T MakeCallback(const Function& function, const std::optional<Table>& self = {}) {
    return T(detail::MakeCallback(detail::KindOf<T>(), function, self));
}

/// Returns `callback` without an entry that calls the same script function as `removed`. C++ callbacks are removed as usual.
template <IsCallback T>
T RemoveCallback(const T& callback, const T& removed) {
    return T(detail::RemoveCallback(callback.GetList(), removed.GetList()));
}

template <IsCallback T>
struct Stack<T> {
    static void Push(lua_State* lua, const T& callback) { detail::PushCallback(lua, TypeOf<T>(), callback.GetList()); }
    static bool Is(lua_State* lua, int index) { return detail::IsCallbackAt(lua, index, TypeOf<T>()); }
    static T Check(lua_State* lua, int index) { return T(detail::CheckCallback(lua, index, detail::KindOf<T>())); }
};

/// Describes a type of callback for scripts. They can create a callback from a function, optionally with the table that it is
/// called on, and call, add, subtract and compare callbacks. Unless `takesFunctions` is false, they can pass a plain function
/// wherever a callback is expected.
///     using ConnectDelegate = Callback<void(bool), struct ConnectTag>;
///     DescribeCallback<ConnectDelegate>("BaseNetClient.ConnectDelegate");
template <IsCallback T>
void DescribeCallback(std::string name, bool takesFunctions = true) {
    using Calls = detail::Calls<typename T::Signature>;
    detail::DescribeCallback(detail::KindOf<T>(), std::move(name), takesFunctions, Calls::FromScript, Calls::argumentCount);
}

}    // namespace engine::lua
