#pragma once

#include <algorithm>
#include <array>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/WalkableQueue.h"

namespace client {

/// One queue for each priority.
///     PriorityQueues<Request> waiting;
///     waiting[LoadPriority::UISprite].Add(request);
///     for (const LoadPriority priority : mostUrgentFirst) Serve(waiting[priority]);
template <class T>
class PriorityQueues {
public:
    /// Scripts can pass any number as a priority. Numbers out of range get the nearest queue.
    WalkableQueue<T>& operator[](LoadPriority priority) {
        return queues[static_cast<std::size_t>(std::clamp(priority, LoadPriority::StealLow, LoadPriority::WxSync))];
    }
    void Clear() {
        for (WalkableQueue<T>& queue : queues) queue.Clear();
    }
    int Count() const {
        int count = 0;
        for (const WalkableQueue<T>& queue : queues) count += queue.Count();
        return count;
    }

private:
    std::array<WalkableQueue<T>, static_cast<std::size_t>(LoadPriority::MaxPriorityCount)> queues;
};

/// All priorities, from `WxSync` down.
inline constexpr auto mostUrgentFirst = [] {
    std::array<LoadPriority, static_cast<std::size_t>(LoadPriority::MaxPriorityCount)> priorities{};
    for (std::size_t i = 0; i < priorities.size(); ++i) priorities[i] = static_cast<LoadPriority>(priorities.size() - 1 - i);
    return priorities;
}();

}    // namespace client
