#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/base/Callback.h"

namespace client {

/// Callbacks in the order in which they were added. Callbacks may add, remove and clear callbacks while `ForEach` runs.
/// A removed callback is not called any more. A callback added during a walk is still called by that walk, except when the last
/// one in the list adds it: otherwise a callback that adds another one in each call would keep the walk going forever.
template <class... Args>
class CallList {
public:
    using Call = Callback<void(Args...)>;
    using Handle = int;    // 0 names no callback

    Handle Add(Call call) {
        entries.push_back({++lastHandle, std::move(call)});
        return lastHandle;
    }

    /// Harmless if the callback has been removed.
    void Remove(Handle handle) {
        for (Entry& entry : entries)
            if (entry.handle == handle) entry.handle = 0;
        Tidy();
    }

    void Clear() {
        for (Entry& entry : entries) entry.handle = 0;
        Tidy();
    }

    /// Calls `visit(call, handle)` for each callback. An exception ends the walk and is passed on to the caller.
    template <class Visit>
    void ForEach(Visit visit) {
        const Walk walk(*this);
        for (std::size_t i = Next(0), next; i < entries.size(); i = Next(next)) {
            next = Next(i + 1);
            const bool isLast = next == entries.size();
            const Call call = entries[i].call;    // a copy, because the list may grow and move while it runs
            visit(call, entries[i].handle);
            if (isLast) return;
        }
    }

    bool IsEmpty() const { return Next(0) == entries.size(); }

private:
    struct Entry {
        Handle handle;    // 0 once removed
        Call call;
    };
    struct Walk {
        explicit Walk(CallList& list) : list(list) { ++list.walks; }
        ~Walk() {
            --list.walks;
            list.Tidy();
        }
        CallList& list;
    };

    std::size_t Next(std::size_t place) const {
        while (place < entries.size() && entries[place].handle == 0) ++place;
        return place;
    }
    void Tidy() {
        if (walks == 0) std::erase_if(entries, [](const Entry& entry) { return entry.handle == 0; });
    }

    std::vector<Entry> entries;
    Handle lastHandle = 0;
    int walks = 0;    // walks under way; `entries` keeps its indices until all have ended
};

}    // namespace client
