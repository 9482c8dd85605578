#pragma once

#include <array>
#include <mutex>

#include "core/util/CallList.h"

namespace client {

/// What the client's three schedulers have in common: work for the main thread, done in one pass a frame. A pass calls
/// the frame listeners, then runs what was posted, what waited for the next frame and what has become due.
/// Main thread only, but for `PostTask`.
class FrameTasks {
public:
    using Task = Callback<void()>;
    using FrameListener = CallList<>::Handle;

    /// Where the schedulers differ.
    struct Rules {
        /// Hears of a listener that threw. Without it the listener is removed in silence.
        void (*onListenerFailed)(const std::exception&) = nullptr;
        /// Hears of a task that threw; null ignores it. The others run in either case.
        void (*onTaskFailed)(const std::exception&) = nullptr;
        /// The clock from which delays count; they end by real time.
        float (*now)() = RealTime;
        /// Two next-frame lists take turns: a task waits for the pass after the next one, or for the next one when a
        /// frame listener delays it.
        bool hasTwoLists = false;
    };

    explicit FrameTasks(const Rules& rules) : rules(rules) {}

    FrameListener AddFrameListener(Task listener) { return listeners.Add(std::move(listener)); }
    /// Harmless when it is gone already.
    void RemoveFrameListener(FrameListener listener) { listeners.Remove(listener); }

    /// Any thread. Runs in the next pass.
    void PostTask(Task task);
    void DelayToNextFrame(Task task);
    void DelayBySeconds(Task task, float seconds);

    void RunPass();
    /// Drops all work, also what is left of a running pass.
    void Clear();

    static float RealTime();

private:
    struct DelayTime {
        float time;
        Task task;
    };

    const Rules rules;
    CallList<> listeners;
    std::vector<Task> executing;
    std::array<std::vector<Task>, 2> nextFrame;
    int current = 0;    // the list that the next pass takes
    std::vector<DelayTime> delayed;
    std::mutex mutex;    // guards `posted`
    std::vector<Task> posted;
};

}    // namespace client
