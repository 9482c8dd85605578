/*
 * Keeps a queue that any thread can fill and that `RunPosted` empties in batches. The batch is
 * swapped out under the lock and run without it, so a task can post again without a deadlock.
 * `Guarded` logs the exception of a failing task, and the tasks after it still run.
 */
#include "engine/base/MainThread.h"

#include <mutex>
#include <vector>

#include "engine/base/Log.h"

namespace engine {
namespace {

std::mutex mutex;
std::vector<std::function<void()>> posted;

}    // namespace

constinit thread_local bool MainThread::isCurrent = false;
// Sets only this thread's copy; other threads start with false.
const bool MainThread::isMarked = (isCurrent = true);    // initialized before `main`, on its thread

void MainThread::Post(std::function<void()> task) {
    std::lock_guard lock(mutex);
    posted.push_back(std::move(task));
}

void MainThread::RunPosted() {
    std::vector<std::function<void()>> tasks;
    {
        std::lock_guard lock(mutex);
        tasks.swap(posted);
    }
    for (const auto& task : tasks) Guarded("Posted task", task);
}

void MainThread::Clear() {
    std::vector<std::function<void()>> dropped;    // destroyed after the lock is released, as their destructors may post again
    std::lock_guard lock(mutex);
    dropped.swap(posted);
}

bool Guarded(const char* place, const std::function<void()>& call) {
    try {
        call();
        return true;
    } catch (const std::exception& exception) {
        Log::Exception(place, exception);
        return false;
    }
}

}    // namespace engine
