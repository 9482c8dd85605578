#pragma once

#include "core/schedule/FrameTasks.h"
#include "engine/base/Routine.h"
#include "render/kernel/RenderService.h"

namespace client {

/// The scheduler of the network, downloads, loads, audio and profiling. It runs first in the frame of the root.
///     SRPScheduler::Instance().PostTask([bytes] { Receive(bytes); });    // the way in for other threads
/// A restart of the game drops all its work.
class SRPScheduler final : public RenderService<SRPScheduler> {
public:
    using Task = FrameTasks::Task;
    using FrameListener = FrameTasks::FrameListener;

    /// One that throws is logged, ten times for one text, and stays.
    FrameListener AddFrameListener(Task listener) { return tasks.AddFrameListener(std::move(listener)); }
    void RemoveFrameListener(FrameListener listener) { tasks.RemoveFrameListener(listener); }
    /// Any thread. Runs in the next frame.
    void PostTask(Task task) { tasks.PostTask(std::move(task)); }
    /// From a frame listener into the next frame, from anywhere else into the one after it.
    void Delay(Task task);
    void Delay(Task task, float seconds) { tasks.DelayBySeconds(std::move(task), seconds); }
    /// 0 while the engine's component does not exist, or when the routine has ended at once.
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
