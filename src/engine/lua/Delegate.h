#pragma once

#include <typeinfo>

#include "engine/base/Callback.h"
#include "engine/lua/Bind.h"

namespace engine::lua {

/// The script side of a callback: a function, and the table that goes before its arguments, which may be nil.
class ScriptTarget {
public:
    explicit ScriptTarget(Function function, std::optional<Table> self = {}) : function(std::move(function)), self(std::move(self)) {}
    virtual ~ScriptTarget() = default;

    /// The same living function on the same table; no table and nil are alike.
    bool IsSame(const ScriptTarget& other) const {
        return function && function == other.function && self.value_or(Table()) == other.self.value_or(Table());
    }

    const Function function;
    const std::optional<Table> self;
};

template <class Signature>
class ScriptCallback;
template <class R, class... Args>
class ScriptCallback<R(Args...)> final : public CallbackTarget<R(Args...)>, public ScriptTarget {
public:
    using ScriptTarget::ScriptTarget;

    R Call(Args... args) const override { return function.CallWith<R>(self ? &*self : nullptr, args...); }
    bool Equals(const CallbackTarget<R(Args...)>& other) const override {
        const auto* script = dynamic_cast<const ScriptTarget*>(&other);
        return this == &other || (script && IsSame(*script));
    }
};

template <class T>
inline constexpr bool isCallback = false;
template <class Signature, class Tag>
inline constexpr bool isCallback<BasicCallback<Signature, Tag>> = true;
template <class T>
concept IsCallback = isCallback<T>;

namespace detail {
std::shared_ptr<void> FindCallback(const ScriptTarget& wanted, const std::type_info& signature);
void RecordCallback(const ScriptTarget& made, const std::type_info& signature, std::shared_ptr<void> target);
}    // namespace detail

/// The callback of type T that does nothing and gives the zero value; one for the whole process.
template <class T>
const T& NoCallback() {
    static const T* const none = []<class R, class... Args, class Tag>(BasicCallback<R(Args...), Tag>*) {
        return new T([](Args...) -> R { return R(); });
    }(static_cast<T*>(nullptr));
    return *none;
}

/// A callback of type T that calls a script function. The same function on the same table shares one target, so that
/// it can be found again for removal.
template <IsCallback T>
T MakeCallback(const Function& function, const std::optional<Table>& self = {}) {
    const TypeInfo& type = TypeOf<T>();
    if (!type.takesFunctions) throw LuaException("No callback type " + (type.IsDescribed() ? type.name : "(undescribed)"));
    if (!function) return NoCallback<T>();
    using Signature = typename T::Signature;
    using Target = ScriptCallback<Signature>;
    auto target = std::make_shared<Target>(function, self);
    if (auto known = detail::FindCallback(*target, typeid(Target)))
        target = std::static_pointer_cast<Target>(known);
    else
        detail::RecordCallback(*target, typeid(Target), target);
    return T(std::shared_ptr<const CallbackTarget<Signature>>(std::move(target)));
}

/// Without the first entry that calls the same script function as `removed`; C++ callbacks by ordinary removal.
template <IsCallback T>
T RemoveCallback(const T& callback, const T& removed) {
    const auto entries = removed.Entries();
    const auto* wanted = entries.empty() ? nullptr : dynamic_cast<const ScriptTarget*>(entries.back().get());
    if (!wanted || !wanted->function) return callback - removed;
    for (const auto& entry : callback.Entries()) {
        const auto* script = dynamic_cast<const ScriptTarget*>(entry.get());
        if (script && script->IsSame(*wanted)) return callback - T(entry);
    }
    return callback;
}

template <IsCallback T>
struct Stack<T> {
    static void Push(lua_State* lua, const T& callback) {
        if (!callback) return lua_pushnil(lua);
        new (PushRecord(lua, TypeOf<T>(), sizeof(T), [](void* old) { static_cast<T*>(old)->~T(); })) T(callback);
    }
    static bool Is(lua_State* lua, int index) {
        if (lua_isnoneornil(lua, index) || lua_isfunction(lua, index)) return true;
        const Box* box = FindBox(lua, index);
        return box && (box->type == &TypeOf<T>() || !box->object);    // one that scripts no longer hold counts as none
    }
    static T Check(lua_State* lua, int index) {
        if (lua_isnoneornil(lua, index)) return {};
        if (lua_isfunction(lua, index)) return MakeCallback<T>(Function(Reference(lua, index)));
        const Box* box = FindBox(lua, index);
        if (!Is(lua, index)) throw ArgumentError(lua, index, "function or " + TypeOf<T>().name);
        return box->object ? *static_cast<T*>(box->object) : T{};
    }
};

/// What scripts call to make a callback themselves: a function, and optionally the table it is called on.
template <IsCallback T>
int ConstructCallback(lua_State* lua, const ScriptMember&) {
    if (lua_gettop(lua) == 0 || !(lua_isfunction(lua, 1) || lua_isnil(lua, 1))) throw ArgumentError(lua, 1, "function");
    const Function function{Reference(lua, 1)};
    if (lua_gettop(lua) == 1) return PushResult(lua, MakeCallback<T>(function));
    if (!lua_istable(lua, 2) && !lua_isnil(lua, 2)) throw ArgumentError(lua, 2, "table");
    return PushResult(lua, MakeCallback<T>(function, Table(Reference(lua, 2))));
}

/// Names a callback type for the scripts. They call its values, add them, remove from them and compare them; unless
/// `takesFunctions` is off they can pass a function wherever one is taken.
///     using ConnectDelegate = Callback<void(bool), struct ConnectTag>;
///     DescribeCallback<ConnectDelegate>("BaseNetClient.ConnectDelegate");
template <IsCallback T>
void DescribeCallback(std::string name, bool takesFunctions = true) {
    TypeInfo& type = typeInfo<T>;
    if (type.IsDescribed()) return;
    type.name = std::move(name);
    type.takesFunctions = takesFunctions;
    const auto add = [&]<class F>(const char* operation, F function) {
        type.members.push_back(Call<void, F>::Make(operation, ScriptMember::Kind::Operator, &type, function));
    };
    add("__add", [](const T& a, const T& b) { return a + b; });
    add("__sub", [](const T& a, const T& b) { return RemoveCallback(a, b); });
    add("__eq", [](const T& a, const T& b) { return a == b; });
    [&]<class R, class... Args, class Tag>(BasicCallback<R(Args...), Tag>*) {
        add("__call", [](const T& callback, Args... args) -> R { return callback(args...); });
    }(static_cast<T*>(nullptr));
    type.members.push_back({.name = std::string(type.ShortName()),
                            .kind = ScriptMember::Kind::Constructor,
                            .call = ConstructCallback<T>,
                            .most = 2,
                            .owner = &type});
    TypeInfo::Register(type);
}

}    // namespace engine::lua
