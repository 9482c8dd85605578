#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace engine {

/// A coroutine that runs over several frames:
///     Routine Blink() {
///         for (;;) { Toggle(); co_await Seconds(0.5f); }
///     }
///     const int handle = routines.Start(Blink());
class Routine {
public:
    struct promise_type {
        std::function<bool()> isReady;    // called once a frame until it returns true
        bool waitsForEndOfFrame = false;
        std::exception_ptr exception;

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { exception = std::current_exception(); }
    };
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

private:
    friend class Routines;
    explicit Routine(Handle handle) : handle(handle) {}
    Handle handle;
};

/// A condition on which a routine can wait.
struct Wait {
    std::function<bool()> isReady;
    bool isEndOfFrame = false;

    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle handle) {
        handle.promise().isReady = std::move(isReady);
        handle.promise().waitsForEndOfFrame = isEndOfFrame;
    }
    void await_resume() const {}
};

Wait NextFrame();
/// Waits until this frame has been drawn.
Wait EndOfFrame();
Wait Seconds(float seconds);    // of game time
Wait RealSeconds(float seconds);
/// Calls `isReady` once a frame, starting with the next one.
Wait Until(std::function<bool()> isReady);

/// Runs routines. `Start` runs the routine up to its first wait. An exception ends its routine and is logged. A routine may start
/// and stop routines, including itself.
class Routines {
public:
    Routines() = default;
    Routines(const Routines&) = delete;
    ~Routines() { StopAll(); }

    /// Returns a handle for `Stop`, or 0 if the routine has already ended.
    int Start(Routine routine);
    void Stop(int handle);
    void StopAll();
    void Step();
    void StepEndOfFrame();
    bool IsRunning(int handle) const;
    bool IsEmpty() const { return running.empty(); }

private:
    struct Running {
        int handle;
        Routine routine;
        bool isStopped = false;
    };
    void StepAll(bool isEndOfFrame);
    void Resume(Running& entry);

    std::vector<std::unique_ptr<Running>> running;
    int lastHandle = 0;
    int depth = 0;    // of nested steps; entries are removed only at depth 0
};

}    // namespace engine
