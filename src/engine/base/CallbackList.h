#pragma once

#include <memory>
#include <vector>

namespace engine {

/// What stands behind one entry of a callback: C++ code, or a function of the scripts. Its signature is known to the
/// `Callback` that holds it, and only that calls it.
class CallbackTarget : public std::enable_shared_from_this<CallbackTarget> {
public:
    /// A function `R(const CallbackTarget&, Args...)` without its type.
    using Caller = void (*)();
    template <class R, class... Args>
    static Caller CallerOf(R (*function)(const CallbackTarget&, Args...)) {
        return reinterpret_cast<Caller>(function);
    }

    explicit CallbackTarget(Caller caller) : caller(caller) {}
    virtual ~CallbackTarget();
    virtual bool Equals(const CallbackTarget& other) const { return this == &other; }

    template <class R, class... Args>
    R Call(Args... args) const {
        return reinterpret_cast<R (*)(const CallbackTarget&, Args...)>(caller)(*this, args...);
    }
    /// A call may drop the last reference to the target: one that needs itself afterwards has to hold itself.
    std::shared_ptr<const CallbackTarget> Hold() const;

private:
    Caller caller;
};

/// The entries of a `Callback`, whatever its type. Immutable; a single entry needs no memory beside its own.
class CallbackList {
public:
    using Entry = std::shared_ptr<const CallbackTarget>;

    CallbackList() = default;
    explicit CallbackList(Entry only) : first(std::move(only)) {}
    CallbackList(CallbackList&&) noexcept = default;
    // Out of line, or each type of callback would get these anew.
    CallbackList(const CallbackList& other);
    CallbackList& operator=(CallbackList other) noexcept;
    ~CallbackList();

    bool IsEmpty() const { return !first; }
    std::vector<Entry> GetEntries() const;

    CallbackList operator+(const CallbackList& other) const;
    CallbackList operator-(const CallbackList& other) const;
    bool operator==(const CallbackList& other) const;

    /// Calls one target with the arguments at hand. It borrows a lambda, which must outlive it.
    class Visit {
    public:
        template <class F>
        Visit(const F& function)
            : function(&function),
              run([](const void* held, const CallbackTarget& target) { (*static_cast<const F*>(held))(target); }) {}
        void operator()(const CallbackTarget& target) const { run(function, target); }

    private:
        const void* function;
        void (*run)(const void*, const CallbackTarget&);
    };

    /// Result and error are the last entry's; the errors of the others are logged.
    template <class R, class... Args>
    R Call(Args... args) const {
        if (!first) return R();
        if (!rest) return first->Call<R, Args...>(args...);
        const Entry last = CallAllButLast([&](const CallbackTarget& target) { target.Call<R, Args...>(args...); });
        return last->Call<R, Args...>(args...);
    }
    /// All errors are logged.
    void CallEach(Visit call) const;

private:
    explicit CallbackList(std::vector<Entry> entries);
    Entry CallAllButLast(Visit call) const;

    Entry first;
    std::shared_ptr<const std::vector<Entry>> rest;    // null or not empty
};

}    // namespace engine
