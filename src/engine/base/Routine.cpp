/*
 * Resumes coroutines whose wait is over. A wait leaves its condition in the promise of the
 * suspended routine, and the two step functions poll the conditions meant for them. Resumed code
 * may call back into `Start`, `Stop` or a step, so stopping only marks an entry while `depth` is
 * above 0, and the outermost call removes the marked ones.
 */
#include "engine/base/Routine.h"

#include <memory>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"

namespace engine {

Wait NextFrame() {
    return Until([] { return true; });
}

// Made without `Until`, so it can end in the same frame in which the wait began.
Wait EndOfFrame() {
    return {.isReady = [] { return true; }, .isEndOfFrame = true};
}

Wait Seconds(float seconds) {
    return Until([end = Clock::GameTime() + seconds] { return Clock::GameTime() >= end; });
}

Wait RealSeconds(float seconds) {
    return Until([end = Clock::Seconds() + seconds] { return Clock::Seconds() >= end; });
}

Wait Until(std::function<bool()> isReady) {
    // Remembers the frame in which the wait began; until the count changes, the condition isn't
    // even called.
    return {.isReady = [isReady = std::move(isReady), frame = Clock::FrameCount()] {
        return Clock::FrameCount() != frame && isReady();
    }};
}

int Routines::Start(Routine routine) {
    // Entries are allocated separately, so `entry` stays valid when the routine starts others and
    // the vector grows.
    running.push_back(std::make_unique<Running>(Running{++lastHandle, std::move(routine)}));
    Running& entry = *running.back();
    const int handle = entry.handle;
    ++depth;
    Resume(entry);
    // Copied now, because the removal below may destroy the entry.
    const bool isStopped = entry.isStopped;
    --depth;
    if (depth == 0) std::erase_if(running, [](const auto& other) { return other->isStopped; });
    return isStopped ? 0 : handle;
}

void Routines::Resume(Running& entry) {
    Routine::promise_type& promise = entry.routine.handle.promise();
    // Cleared so that a nested step skips this routine while it is running; its next wait sets a
    // new condition.
    promise.isReady = nullptr;
    entry.routine.handle.resume();
    if (promise.exception) {
        try {
            std::rethrow_exception(promise.exception);
        } catch (const std::exception& exception) {
            Log::Exception("Routine", exception);
        }
    }
    // An exception also brings the coroutine to its final suspension, so failed routines are
    // marked here too.
    if (entry.routine.handle.done()) entry.isStopped = true;
}

void Routines::Stop(int handle) {
    for (const auto& entry : running)
        if (entry->handle == handle) entry->isStopped = true;
    if (depth == 0) std::erase_if(running, [](const auto& entry) { return entry->isStopped; });
}

void Routines::StopAll() {
    for (const auto& entry : running) entry->isStopped = true;
    if (depth == 0) running.clear();
}

void Routines::Step() { StepAll(false); }
void Routines::StepEndOfFrame() { StepAll(true); }

void Routines::StepAll(bool isEndOfFrame) {
    ++depth;
    // The count is taken beforehand: routines started during this pass have already run to their
    // first wait and are not polled until the next pass.
    for (std::size_t i = 0, count = running.size(); i < count; ++i) {
        Running& entry = *running[i];
        const Routine::promise_type& promise = entry.routine.handle.promise();
        if (entry.isStopped || promise.waitsForEndOfFrame != isEndOfFrame || !promise.isReady || !promise.isReady()) continue;
        Resume(entry);
    }
    --depth;
    if (depth == 0) std::erase_if(running, [](const auto& entry) { return entry->isStopped; });
}

bool Routines::IsRunning(int handle) const {
    for (const auto& entry : running)
        if (entry->handle == handle) return !entry->isStopped;
    return false;
}

}    // namespace engine
