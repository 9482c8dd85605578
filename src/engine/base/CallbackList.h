#pragma once

#include <memory>
#include <vector>

namespace engine {

/// One entry of a callback: a C++ function or a script function. Only the `Callback` that holds it knows its signature and may
/// call it.
class CallbackTarget : public std::enable_shared_from_this<CallbackTarget> {
public:
    /// A function `R(const CallbackTarget&, Args...)` with its type erased.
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
    /// A call may release the last reference to the target. A target that is used after its call must hold itself.
    std::shared_ptr<const CallbackTarget> Hold() const;

private:
    Caller caller;
};

/// The entries of a `Callback` of any type. Immutable; a single entry needs no additional allocation.
class CallbackList {
public:
    using Entry = std::shared_ptr<const CallbackTarget>;

    CallbackList() = default;
    explicit CallbackList(Entry only) : first(std::move(only)) {}
    CallbackList(CallbackList&&) noexcept = default;
    // Defined in the .cpp file, or they would be compiled again for each type of callback.
    CallbackList(const CallbackList& other);
    CallbackList& operator=(CallbackList other) noexcept;
    ~CallbackList();

    bool IsEmpty() const { return !first; }
    std::vector<Entry> GetEntries() const;

    CallbackList operator+(const CallbackList& other) const;
    CallbackList operator-(const CallbackList& other) const;
    bool operator==(const CallbackList& other) const;

    /// Calls one target with the current arguments. It only refers to the lambda, which must outlive it.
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

    /// Returns the result or throws the exception of the last entry; exceptions of the others are logged.
    template <class R, class... Args>
    R Call(Args... args) const {
        if (!first) return R();
        if (!rest) return first->Call<R, Args...>(args...);
        const Entry last = CallAllButLast([&](const CallbackTarget& target) { target.Call<R, Args...>(args...); });
        return last->Call<R, Args...>(args...);
    }
    /// Calls all entries, and logs their exceptions.
    void CallEach(Visit call) const;

private:
    explicit CallbackList(std::vector<Entry> entries);
    Entry CallAllButLast(Visit call) const;

    Entry first;
    std::shared_ptr<const std::vector<Entry>> rest;    // null or not empty
};

}    // namespace engine
