#pragma once

#include <functional>

namespace engine {

/// The way from other threads to the main thread: they post a task, and the next frame runs it.
class MainThread {
public:
    static bool IsCurrent() { return isCurrent; }
    /// Any thread. Tasks run in the order in which they were posted, never inside this call.
    static void Post(std::function<void()> task);
    /// Runs what was posted so far. What a task posts waits for the next time.
    static void RunPosted();
    /// Drops what still waits.
    static void Clear();

private:
    static constinit thread_local bool isCurrent;    // every call of a script asks
    static const bool isMarked;
};

/// Runs a call that must not take others down with it: an exception is logged with the place and ends here.
/// Returns whether the call came through.
bool Guarded(const char* place, const std::function<void()>& call);

}    // namespace engine
