#pragma once

#include <cstdint>
#include <memory>

#include "core/Client.h"

namespace client {

/// Longest message that a server may send. A longer one ends the connection.
constexpr std::uint32_t longestMessage = 16 * 1024 * 1024;
/// While received messages of so many bytes wait for their frame, nothing more is received: TCP then slows the server down.
constexpr std::size_t mostWaitingBytes = 16 * 1024 * 1024;

/// Bytes on their way through: written behind, read in front.
///     const std::size_t place = buffer.Prepare(100);
///     std::memcpy(buffer.Buffer() + place, bytes, 100);
///     buffer.Submit(100);
class NetBuffer {
public:
    explicit NetBuffer(std::size_t capacity);

    char* Buffer() const { return buffer.get(); }
    std::size_t Capacity() const { return capacity; }
    /// Where the bytes begin that wait to be read, and how many they are.
    std::size_t DataStart() const { return readPos; }
    std::size_t Payload() const { return writePos - readPos; }

    /// Makes room for `length` bytes behind those that wait, and tells where it begins. The storage grows when the room
    /// behind does not suffice.
    std::size_t Prepare(std::size_t length) {
        if (capacity - writePos < length) Reserve(Payload() + length);
        return writePos;
    }
    /// The same, but what was read long ago gives its room first. A buffer that never runs empty keeps its size that way.
    std::size_t PrepareLevel(std::size_t length) {
        // Moving no more than was read since the last time costs next to nothing for each byte.
        if (capacity - writePos < length && Payload() <= readPos) Reserve(Payload());
        return Prepare(length);
    }
    /// Moves the waiting bytes to the front. The storage grows when less than `capacity` bytes lie behind the first of them.
    void Reserve(std::size_t capacity);
    /// Counts `length` bytes as written. False when so many had no room; then the storage is full.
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
