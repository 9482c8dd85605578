#pragma once

#include <functional>

namespace engine {

/// Runs tasks of other threads on the main thread, in the next frame.
class MainThread {
public:
    static bool IsCurrent() { return isCurrent; }
    /// Can be called from any thread. Tasks run in the order in which they were posted, never inside this call.
    static void Post(std::function<void()> task);
    /// Runs all posted tasks. Tasks that they post wait for the next call.
    static void RunPosted();
    /// Drops all tasks that have not run yet.
    static void Clear();

private:
    static constinit thread_local bool isCurrent;    // a plain variable, as every call from a script checks it
    static const bool isMarked;
};

/// Runs a call whose failure must not affect its caller: an exception is logged together with `place`. Returns false if there was
/// one.
bool Guarded(const char* place, const std::function<void()>& call);

}    // namespace engine
