#pragma once

#include <array>
#include <mutex>

#include "core/util/CallList.h"

namespace client {

/// The common part of the client's three schedulers: tasks for the main thread, which run in one pass a frame. A pass calls
/// the frame listeners, then runs the posted tasks, the tasks delayed to this frame and the delayed tasks that are due.
/// Main thread only, except for `PostTask`.
class FrameTasks {
public:
    using Task = Callback<void()>;
    using FrameListener = CallList<>::Handle;

    /// Where the schedulers differ.
    struct Rules {
        /// Called when a listener throws. If this is null, the listener is removed without a message.
        void (*onListenerFailed)(const std::exception&) = nullptr;
        /// Called when a task throws. May be null. The other tasks run in either case.
        void (*onTaskFailed)(const std::exception&) = nullptr;
        /// The clock for the start of a delay. The end of a delay is always measured in real time.
        float (*now)() = RealTime;
        /// If true, a task passed to `DelayToNextFrame` skips one pass and runs in the one after it. Only tasks that frame
        /// listeners delay run in the next pass.
        bool hasTwoLists = false;
    };

    explicit FrameTasks(const Rules& rules) : rules(rules) {}

    FrameListener AddFrameListener(Task listener) { return listeners.Add(std::move(listener)); }
    /// Harmless if the listener has been removed.
    void RemoveFrameListener(FrameListener listener) { listeners.Remove(listener); }

    /// Any thread. Runs in the next pass.
    void PostTask(Task task);
    void DelayToNextFrame(Task task);
    void DelayBySeconds(Task task, float seconds);

    void RunPass();
    /// Drops all tasks, including the rest of a running pass.
    void ClearTasks();
    /// Drops the listeners, too.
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
    int current = 0;    // the list that the next pass runs
    std::vector<DelayTime> delayed;
    std::mutex mutex;    // guards `posted`
    std::vector<Task> posted;
};

}    // namespace client
