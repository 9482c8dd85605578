/*
 * Packs the unread bytes at offset 0, in larger storage if fewer than `needed` bytes fit behind
 * `readPos`, so earlier offsets and pointers into the buffer become stale.
 */
#include "net/NetBuffer.h"

#include <algorithm>
#include <cstring>

namespace client {

NetBuffer::NetBuffer(std::size_t capacity) : buffer(std::make_unique_for_overwrite<char[]>(capacity)), capacity(capacity) {}

void NetBuffer::Reserve(std::size_t needed) {
    const std::size_t pending = Payload();
    if (capacity - readPos < needed) {
        const std::size_t larger = std::max(2 * capacity, needed);
        auto storage = std::make_unique_for_overwrite<char[]>(larger);
        std::memcpy(storage.get(), buffer.get() + readPos, pending);
        buffer = std::move(storage);
        capacity = larger;
    } else {
        // Both ranges may overlap, which `memcpy` does not allow.
        std::memmove(buffer.get(), buffer.get() + readPos, pending);
    }
    readPos = 0;
    writePos = pending;
}

}    // namespace client
