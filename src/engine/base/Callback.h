#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "engine/base/CallbackList.h"
#include "engine/base/Log.h"

namespace engine {

template <class Signature, class Tag>
class BasicCallback;

namespace detail {

// `void(std::string)` and `void(const std::string&)` are the same type of callback, as scripts could not tell them apart.
template <class T>
using Passed = std::conditional_t<std::is_class_v<T>, const T&, T>;
template <class Signature>
struct CommonSignature;
template <class R, class... Args>
struct CommonSignature<R(Args...)> {
    using Type = R(Passed<Args>...);
};

/// A C++ function as an entry of a callback.
template <class F, class R, class... Args>
class CodeTarget final : public CallbackTarget {
public:
    explicit CodeTarget(F function) : CallbackTarget(CallerOf(Run)), function(std::move(function)) {}

private:
    static R Run(const CallbackTarget& target, Args... args) {
        const auto held = target.Hold();
        return static_cast<const CodeTarget&>(target).function(std::forward<Args>(args)...);
    }
    mutable F function;
};

}    // namespace detail

/// A function to call later, or none, or several in order. Values are immutable: a callback that changes the list it is called
/// from does not affect the running call.
///     Callback<void(int)> onScore = [](int score) { ... };
///     onScore = onScore + other;    onScore = onScore - other;
/// The caller gets the result or the exception of the last function. Exceptions of the others are logged, and the next one is
/// called. An empty callback returns zero. C++ functions are equal only to copies of the same callback; script functions are
/// equal if they are the same function on the same table. Scripts distinguish callback types by name. A tag makes a separate
/// type; C++ code converts freely between them:
///     using ConnectDelegate = Callback<void(bool), struct ConnectTag>;
template <class Signature, class Tag = void>
using Callback = BasicCallback<typename detail::CommonSignature<Signature>::Type, Tag>;

// Only the types are here. There are hundreds of instances, so all work belongs in `CallbackList`.
template <class R, class... Args, class Tag>
class BasicCallback<R(Args...), Tag> {
public:
    using Signature = R(Args...);

    BasicCallback() = default;
    BasicCallback(std::nullptr_t) {}
    template <class F, class = std::enable_if_t<std::is_invocable_r_v<R, F&, Args...>>>
    BasicCallback(F function) : list(std::make_shared<detail::CodeTarget<F, R, Args...>>(std::move(function))) {}
    template <class Other>
    BasicCallback(const BasicCallback<R(Args...), Other>& other) : list(other.GetList()) {}
    /// The entries must have this signature.
    explicit BasicCallback(CallbackList list) : list(std::move(list)) {}

    R operator()(Args... args) const { return list.Call<R, Args...>(args...); }
    explicit operator bool() const { return !list.IsEmpty(); }
    const CallbackList& GetList() const { return list; }

    friend BasicCallback operator+(const BasicCallback& a, const BasicCallback& b) { return BasicCallback(a.list + b.list); }
    /// Removes the last sequence of entries that equals `b`.
    friend BasicCallback operator-(const BasicCallback& a, const BasicCallback& b) { return BasicCallback(a.list - b.list); }
    BasicCallback& operator+=(const BasicCallback& other) { return *this = *this + other; }
    BasicCallback& operator-=(const BasicCallback& other) { return *this = *this - other; }
    friend bool operator==(const BasicCallback& a, const BasicCallback& b) { return a.list == b.list; }

private:
    CallbackList list;
};

/// A listener of an event. For scripts it is a different type than other callbacks with the same arguments.
template <class... Args>
using EventCallback = Callback<void(Args...), struct EventTag>;

/// A list of listeners, called in the order in which they were added. A listener may add and remove others. Its exceptions are
/// logged and do not stop the others.
template <class... Args>
class Event {
public:
    using Listener = EventCallback<Args...>;

    void AddListener(const Listener& listener) { listeners += listener; }
    /// Adds a listener that `RemoveAllListeners` keeps.
    void AddLastingListener(const Listener& listener) {
        listeners += listener;
        lasting += listener;
    }
    /// Removes the last listener that equals `listener`.
    void RemoveListener(const Listener& listener) {
        listeners -= listener;
        lasting -= listener;
    }
    void RemoveAllListeners() { listeners = lasting; }
    bool HasListeners() const { return static_cast<bool>(listeners); }

    void Invoke(Args... args) const {
        listeners.GetList().CallEach(
            [&](const CallbackTarget& listener) { listener.Call<void, detail::Passed<Args>...>(args...); });
    }

private:
    Listener listeners;
    Listener lasting;    // those of `listeners` that `RemoveAllListeners` keeps
};

}    // namespace engine
