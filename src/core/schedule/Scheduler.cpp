#include "core/schedule/Scheduler.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

void LogSchedulerFailure(const std::exception& exception) { Log::Error(exception.what()); }

}    // namespace

const FrameTasks::Rules Scheduler::rules{.onListenerFailed = LogSchedulerFailure, .onTaskFailed = LogSchedulerFailure};

void Scheduler::Describe() {
    Description<Scheduler>("Zolten.Scheduler")
        .Base<Component>()
        .FrameOrder(frameOrder::scheduler)
        .Static("Delay", [](const Task& task) { Delay(task); })
        .Static("Delay", [](const Task& task, float seconds) { Delay(task, seconds); })
        .Static("Clear", &Scheduler::Clear);
}

}    // namespace client
