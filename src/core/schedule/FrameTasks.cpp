#include "core/schedule/FrameTasks.h"

#include <algorithm>

#include "engine/base/Clock.h"

namespace client {
namespace {

void MoveTo(std::vector<FrameTasks::Task>& to, std::vector<FrameTasks::Task>& from) {
    to.insert(to.end(), std::make_move_iterator(from.begin()), std::make_move_iterator(from.end()));
    from.clear();    // keeps its memory for the next frame
}

}    // namespace

float FrameTasks::RealTime() { return static_cast<float>(Clock::Seconds()); }

void FrameTasks::PostTask(Task task) {
    std::lock_guard lock(mutex);
    posted.push_back(std::move(task));
}

void FrameTasks::DelayToNextFrame(Task task) { nextFrame[rules.hasTwoLists ? 1 - current : current].push_back(std::move(task)); }

void FrameTasks::DelayBySeconds(Task task, float seconds) { delayed.push_back({rules.now() + seconds, std::move(task)}); }

void FrameTasks::RunPass() {
    listeners.ForEach([this](const Task& listener, FrameListener handle) {
        try {
            listener();
        } catch (const std::exception& exception) {
            if (rules.onListenerFailed)
                rules.onListenerFailed(exception);
            else
                listeners.Remove(handle);
        }
    });

    {
        std::lock_guard lock(mutex);
        MoveTo(executing, posted);
    }
    MoveTo(executing, nextFrame[current]);
    if (rules.hasTwoLists) current = 1 - current;
    if (!delayed.empty()) {
        const auto isWaiting = [now = RealTime()](const DelayTime& delay) { return delay.time > now; };
        const auto due = std::stable_partition(delayed.begin(), delayed.end(), isWaiting);
        for (auto delay = due; delay != delayed.end(); ++delay) executing.push_back(std::move(delay->task));
        delayed.erase(due, delayed.end());
    }

    // An index, because a task may clear the list.
    for (std::size_t i = 0; i < executing.size(); ++i) {
        const Task task = std::move(executing[i]);
        try {
            task();
        } catch (const std::exception& exception) {
            if (rules.onTaskFailed) rules.onTaskFailed(exception);
        }
    }
    executing.clear();
}

void FrameTasks::Clear() {
    listeners.Clear();
    ClearTasks();
}

void FrameTasks::ClearTasks() {
    // Destroys the tasks at the end of this function, because their destructors may add new ones.
    const auto droppedNow = std::exchange(executing, {});
    const auto droppedNext = std::exchange(nextFrame, {});
    const auto droppedLater = std::exchange(delayed, {});
    std::vector<Task> droppedPosts;
    current = 0;
    std::lock_guard lock(mutex);
    droppedPosts.swap(posted);
}

}    // namespace client
