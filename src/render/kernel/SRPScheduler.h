#pragma once

#include "core/schedule/FrameTasks.h"
#include "engine/base/Routine.h"
#include "render/kernel/RenderService.h"

namespace client {

/// Schedules work for the network, downloads, loading, audio and profiling. It runs first in the root's frame.
///     SRPScheduler::Instance().PostTask([bytes] { Receive(bytes); });    // how other threads hand over work
/// A restart of the game drops everything that is still scheduled.
class SRPScheduler final : public RenderService<SRPScheduler> {
public:
    using Task = FrameTasks::Task;
    using FrameListener = FrameTasks::FrameListener;

    /// A listener that throws stays registered. The same error text is logged ten times at most.
    FrameListener AddFrameListener(Task listener) { return tasks.AddFrameListener(std::move(listener)); }
    void RemoveFrameListener(FrameListener listener) { tasks.RemoveFrameListener(listener); }
    /// Can be called from any thread. The task runs in the next frame.
    void PostTask(Task task) { tasks.PostTask(std::move(task)); }
    /// Runs the task in the next frame if called from a frame listener, otherwise one frame later.
    void Delay(Task task);
    void Delay(Task task, float seconds) { tasks.DelayBySeconds(std::move(task), seconds); }
    /// Returns 0 if the engine's component does not exist, or if the routine has already ended.
    int RunRoutine(Routine routine);

    void Update();
    void Clear() { tasks.Clear(); }

private:
    void OnInitialize() override { Clear(); }
    void OnDispose() override;

    static const FrameTasks::Rules rules;
    FrameTasks tasks{rules};
};

}    // namespace client
