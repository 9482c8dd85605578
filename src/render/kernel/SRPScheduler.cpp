#include "render/kernel/SRPScheduler.h"

#include "core/log/WebGLLogs.h"
#include "core/schedule/SRPTime.h"
#include "render/kernel/SRPEngine.h"

namespace client {

const FrameTasks::Rules SRPScheduler::rules{
    .onListenerFailed = [](const std::exception& exception) { WebGLLogs::LogError(WebGLLogType::Error_More, exception.what()); },
    .onTaskFailed = [](const std::exception& exception) { Log::Error(exception.what()); },
    .now = SRPTime::GetFrameTime,
    .hasTwoLists = true,
};

void SRPScheduler::Delay(Task task) {
    if (IsInitialized()) tasks.DelayToNextFrame(std::move(task));
}

int SRPScheduler::RunRoutine(Routine routine) { return SRPEngine::ExecuteStartRoutine(std::move(routine)); }

void SRPScheduler::Update() {
    if (IsInitialized()) tasks.RunPass();
}

void SRPScheduler::OnDispose() {
    SRPEngine::ExecuteStopAllRoutines();
    Clear();
}

}    // namespace client
