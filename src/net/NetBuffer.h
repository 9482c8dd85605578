#pragma once

#include <cstdint>
#include <memory>

#include "core/Client.h"

namespace client {

/// Longest message that a server may send, in bytes. A longer one ends the connection.
constexpr std::uint32_t longestMessage = 16 * 1024 * 1024;
/// The client stops receiving while this many bytes of messages wait to be delivered. TCP then slows the server down.
constexpr std::size_t mostWaitingBytes = 16 * 1024 * 1024;

/// A byte queue: written at the end, read from the front.
///     const std::size_t place = buffer.Prepare(100);
///     std::memcpy(buffer.Buffer() + place, bytes, 100);
///     buffer.Submit(100);
class NetBuffer {
public:
    explicit NetBuffer(std::size_t capacity);

    char* Buffer() const { return buffer.get(); }
    std::size_t Capacity() const { return capacity; }
    /// Offset and number of the bytes that wait to be read.
    std::size_t DataStart() const { return readPos; }
    std::size_t Payload() const { return writePos - readPos; }

    /// Makes room for `length` bytes behind the waiting ones and returns the offset of that room. Grows the storage if there is
    /// not enough room at the end.
    std::size_t Prepare(std::size_t length) {
        if (capacity - writePos < length) Reserve(Payload() + length);
        return writePos;
    }
    /// Like `Prepare`, but reuses the room of bytes already read before it grows. A buffer that never runs empty keeps its size
    /// that way.
    std::size_t PrepareLevel(std::size_t length) {
        // At most as many bytes are moved as were read since the last move, so the cost for each byte stays small.
        if (capacity - writePos < length && Payload() <= readPos) Reserve(Payload());
        return Prepare(length);
    }
    /// Moves the waiting bytes to the front. Grows the storage if fewer than `capacity` bytes fit behind the first waiting one.
    void Reserve(std::size_t capacity);
    /// Counts `length` bytes as written. Returns false if there was no room for them; the buffer then counts as full.
    bool Submit(std::size_t length) {
        const bool hasRoom = length <= capacity - writePos;
        writePos = hasRoom ? writePos + length : capacity;
        return hasRoom;
    }
    void Consume(std::size_t length) {
        readPos += length;
        if (readPos >= writePos) readPos = writePos = 0;
    }

private:
    std::unique_ptr<char[]> buffer;
    std::size_t capacity;
    std::size_t readPos = 0, writePos = 0;
};

}    // namespace client
