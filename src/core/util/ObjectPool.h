#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Client.h"
#include "engine/base/Log.h"

namespace client {

/// Recycles short-lived objects, so that frequent work allocates no memory.
///     ObjectPool<LoadItem> pool([](LoadItem& item) { item = {}; });
///     std::unique_ptr<LoadItem> item = pool.Get();
///     pool.Release(std::move(item));
/// Items are handed out again as they were released: the release action must reset them. Main thread only.
template <class T>
class ObjectPool {
public:
    explicit ObjectPool(std::function<void(T&)> onRelease = nullptr) : onRelease(std::move(onRelease)) {}

    /// The item that was released last, or a new one.
    std::unique_ptr<T> Get() {
        ++newCount;
        if (free.empty()) return std::make_unique<T>();
        std::unique_ptr<T> item = std::move(free.back());
        free.pop_back();
        return item;
    }

    /// Also accepts items that were created elsewhere.
    void Release(std::unique_ptr<T> item) {
        if (!item) return Log::Error("Internal error: an object was released to its pool twice.");
        if (onRelease) onRelease(*item);
        free.push_back(std::move(item));
        --newCount;
    }

    /// Destroys the free items.
    void Clear() { free.clear(); }

    /// Items that were handed out and not yet released.
    int GetNewCount() const { return newCount; }

private:
    std::vector<std::unique_ptr<T>> free;
    std::function<void(T&)> onRelease;
    int newCount = 0;
};

}    // namespace client
