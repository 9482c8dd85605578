#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "core/Client.h"

namespace client {

template <class T>
class WalkableQueue;

/// Base class for the records of a `WalkableQueue<T>`. Its destructor removes the record from its queue.
template <class T>
class QueueLink {
public:
    QueueLink() = default;
    QueueLink(const QueueLink&) = delete;
    ~QueueLink() { LeaveQueue(); }

    bool IsQueued() const { return queue != nullptr; }
    void LeaveQueue() {
        if (queue) queue->Remove(static_cast<T&>(*this));
    }

private:
    friend class WalkableQueue<T>;
    WalkableQueue<T>* queue = nullptr;
    T* next = nullptr;
    T* previous = nullptr;
    std::uint64_t ticket = 0;
};

/// A first-in, first-out queue that does not own its records. It may be changed while it is iterated: add, remove or move
/// records, start another iteration, or clear it.
///     struct Request : QueueLink<Request> { ... };
///     WalkableQueue<Request> waiting;
///     waiting.Add(request);                                    // also removes it from its previous queue
///     for (Request& request : waiting) request.callback();     // the callback may even delete the request
/// An iteration visits the records that were in the queue when it began and have not been removed since. Records added later are
/// left for the next iteration, so every iteration ends.
template <class T>
class WalkableQueue {
public:
    /// An iteration that can be continued in a later frame. It may outlive its queue.
    class Cursor {
    public:
        explicit Cursor(WalkableQueue& queue) : queue(&queue) { queue.cursors.push_back(this); }
        Cursor(const Cursor&) = delete;
        ~Cursor() {
            if (queue) std::erase(queue->cursors, this);
        }

        /// Returns the next record, or null at the end. The call after that starts again from the first record.
        T* Next() {
            if (!queue) return nullptr;
            if (!isWalking) {
                next = queue->first;
                lastTicket = queue->lastTicket;
            }
            isWalking = next && next->ticket <= lastTicket;
            return isWalking ? std::exchange(next, next->next) : nullptr;
        }

    private:
        friend class WalkableQueue;
        WalkableQueue* queue;
        T* next = nullptr;
        std::uint64_t lastTicket = 0;
        bool isWalking = false;
    };

    WalkableQueue() = default;
    WalkableQueue(const WalkableQueue&) = delete;
    ~WalkableQueue() {
        Clear();
        for (Cursor* cursor : cursors) cursor->queue = nullptr;
    }

    /// Adds the record at the end, or moves it there if it is already in this queue.
    void Add(T& record) {
        record.LeaveQueue();
        record.queue = this;
        record.ticket = ++lastTicket;
        record.previous = last;
        (last ? last->next : first) = &record;
        last = &record;
        ++count;
    }
    void Remove(T& record) {
        if (record.queue != this) return;
        for (Cursor* cursor : cursors)
            if (cursor->next == &record) cursor->next = record.next;
        (record.previous ? record.previous->next : first) = record.next;
        (record.next ? record.next->previous : last) = record.previous;
        record.queue = nullptr;
        record.next = record.previous = nullptr;
        --count;
    }
    void Clear() {
        while (first) Remove(*first);
    }

    T* First() const { return first; }
    bool IsEmpty() const { return !first; }
    int Count() const { return count; }

    // For range-based `for` loops.
    struct End {};
    class Iterator {
    public:
        explicit Iterator(WalkableQueue& queue) : cursor(queue), record(cursor.Next()) {}
        T& operator*() const { return *record; }
        void operator++() { record = cursor.Next(); }
        bool operator!=(End) const { return record != nullptr; }

    private:
        Cursor cursor;
        T* record;
    };
    Iterator begin() { return Iterator(*this); }
    End end() { return {}; }

private:
    T* first = nullptr;
    T* last = nullptr;
    int count = 0;
    std::uint64_t lastTicket = 0;
    std::vector<Cursor*> cursors;    // all iterations in progress
};

}    // namespace client
