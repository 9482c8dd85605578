#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Log.h"

namespace engine {

/// What stands behind one entry of a callback: C++ code, or a function of the scripts.
template <class Signature>
class CallbackTarget;
template <class R, class... Args>
class CallbackTarget<R(Args...)> : public std::enable_shared_from_this<CallbackTarget<R(Args...)>> {
public:
    virtual ~CallbackTarget() = default;
    /// The call may drop the last reference to the target: one that needs itself afterwards has to hold itself.
    virtual R Call(Args... args) const = 0;
    virtual bool Equals(const CallbackTarget& other) const { return this == &other; }
};

template <class Signature, class Tag>
class BasicCallback;

namespace detail {
// `void(std::string)` and `void(const std::string&)` are one type of callback: scripts could not tell them apart.
template <class Signature>
struct SpeltOnce;
template <class R, class... Args>
struct SpeltOnce<R(Args...)> {
    using Type = R(std::conditional_t<std::is_class_v<Args>, const Args&, Args>...);
};
}    // namespace detail

/// Something to call later: nothing, one function, or several in order. Values are immutable, so a callback that
/// changes the list it stands in leaves the running call alone.
///     Callback<void(int)> onScore = [](int score) { ... };
///     onScore = onScore + other;    onScore = onScore - other;
/// The result is the last function's, and so is the error that reaches the caller: the others' are logged and stop nobody.
/// An empty callback gives the zero value. C++ functions are equal only to copies
/// of the same callback, script functions whenever they are the same function on the same table.
/// Scripts tell callback types apart by name. A tag makes one of its own; C++ code converts freely between them:
///     using ConnectDelegate = Callback<void(bool), struct ConnectTag>;
template <class Signature, class Tag = void>
using Callback = BasicCallback<typename detail::SpeltOnce<Signature>::Type, Tag>;

template <class R, class... Args, class Tag>
class BasicCallback<R(Args...), Tag> {
public:
    using Signature = R(Args...);
    using Target = CallbackTarget<Signature>;

    BasicCallback() = default;
    BasicCallback(std::nullptr_t) {}
    template <class F, class = std::enable_if_t<std::is_invocable_r_v<R, F&, Args...>>>
    BasicCallback(F function) : first(std::make_shared<Code<F>>(std::move(function))) {}
    template <class Other>
    BasicCallback(const BasicCallback<R(Args...), Other>& other) : first(other.first), rest(other.rest) {}
    explicit BasicCallback(std::shared_ptr<const Target> target) : first(std::move(target)) {}

    R operator()(Args... args) const {
        if (!first) {
            if constexpr (std::is_void_v<R>) return;
            else return R{};
        }
        if (!rest) return first->Call(args...);
        const auto running = Entries();
        for (std::size_t i = 0; i + 1 < running.size(); ++i) {
            try {
                running[i]->Call(args...);
            } catch (const std::exception& exception) {
                Log::Exception("Callback", exception);
            }
        }
        return running.back()->Call(args...);
    }

    explicit operator bool() const { return first != nullptr; }

    std::vector<std::shared_ptr<const Target>> Entries() const {
        std::vector<std::shared_ptr<const Target>> entries;
        if (first) entries.push_back(first);
        if (rest) entries.insert(entries.end(), rest->begin(), rest->end());
        return entries;
    }
    template <class F>
    void ForEach(F function) const {
        if (first) function(*first);
        if (rest)
            for (const auto& entry : *rest) function(*entry);
    }
    static BasicCallback FromEntries(std::vector<std::shared_ptr<const Target>> entries) {
        BasicCallback callback;
        if (entries.empty()) return callback;
        callback.first = entries.front();
        entries.erase(entries.begin());
        if (!entries.empty()) callback.rest = std::make_shared<std::vector<std::shared_ptr<const Target>>>(std::move(entries));
        return callback;
    }

    friend BasicCallback operator+(const BasicCallback& a, const BasicCallback& b) {
        auto entries = a.Entries();
        for (auto& entry : b.Entries()) entries.push_back(std::move(entry));
        return FromEntries(std::move(entries));
    }
    /// Without the last run of entries that equals `b`.
    friend BasicCallback operator-(const BasicCallback& a, const BasicCallback& b) {
        auto entries = a.Entries();
        const auto removed = b.Entries();
        if (removed.empty() || removed.size() > entries.size()) return a;
        for (std::size_t start = entries.size() - removed.size() + 1; start-- > 0;) {
            bool isSame = true;
            for (std::size_t i = 0; isSame && i < removed.size(); ++i) isSame = entries[start + i]->Equals(*removed[i]);
            if (!isSame) continue;
            entries.erase(entries.begin() + start, entries.begin() + start + removed.size());
            return FromEntries(std::move(entries));
        }
        return a;
    }
    BasicCallback& operator+=(const BasicCallback& other) { return *this = *this + other; }
    BasicCallback& operator-=(const BasicCallback& other) { return *this = *this - other; }

    friend bool operator==(const BasicCallback& a, const BasicCallback& b) {
        const auto left = a.Entries(), right = b.Entries();
        return std::equal(left.begin(), left.end(), right.begin(), right.end(),
                          [](const auto& x, const auto& y) { return x->Equals(*y); });
    }

private:
    template <class, class>
    friend class BasicCallback;

    template <class F>
    struct Code final : Target {
        explicit Code(F function) : function(std::move(function)) {}
        R Call(Args... args) const override {
            const auto held = this->shared_from_this();
            return function(std::forward<Args>(args)...);
        }
        mutable F function;
    };

    std::shared_ptr<const Target> first;
    std::shared_ptr<const std::vector<std::shared_ptr<const Target>>> rest;
};

/// What listens to an event. Scripts tell it from other callbacks with the same arguments.
template <class... Args>
using EventCallback = Callback<void(Args...), struct EventTag>;

/// Listeners that are called in the order in which they came. They may add and remove listeners meanwhile; one that
/// throws is logged and does not stop the others.
template <class... Args>
class Event {
public:
    using Listener = EventCallback<Args...>;

    void AddListener(const Listener& listener) { listeners += listener; }
    /// Removes the last one that equals `listener`.
    void RemoveListener(const Listener& listener) { listeners -= listener; }
    void RemoveAllListeners() { listeners = {}; }
    bool HasListeners() const { return static_cast<bool>(listeners); }

    void Invoke(Args... args) const {
        const Listener running = listeners;
        running.ForEach([&](const typename Listener::Target& listener) {
            try {
                listener.Call(args...);
            } catch (const std::exception& exception) {
                Log::Exception("Listener", exception);
            }
        });
    }

private:
    Listener listeners;
};

}    // namespace engine
