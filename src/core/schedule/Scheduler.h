#pragma once

#include "core/schedule/SchedulerComponent.h"

namespace client {

/// The scheduler of the root, the screens and the scripts.
///     Scheduler::Delay([] { Restart(); });             // in the next frame
///     Scheduler::Delay([this] { Hide(); }, 2.5f);      // after so many seconds of real time
/// Exceptions are logged. A frame listener that throws stays.
class Scheduler final : public SchedulerComponent<Scheduler> {
public:
    static void Describe();
    static const FrameTasks::Rules rules;

    static void StopShcRoutine(int routine) { Instance().StopRoutine(routine); }
    /// Drops all tasks. The frame listeners stay, because they belong to the client's services and not to the scripts.
    static void Clear() { Tasks().ClearTasks(); }
};

}    // namespace client
