#pragma once

#include <cstring>
#include <deque>

#include "net/NetBuffer.h"

namespace client {

/// Received messages that wait to be delivered, in order and back to back.
class ReadMessage {
public:
    static constexpr int ReadLength = 65536;    // initial size

    void PushBuffer(const char* message, int length) {
        const std::size_t place = buffer.PrepareLevel(length);
        std::memcpy(buffer.Buffer() + place, message, length);
        buffer.Submit(length);
        readQueue.push_back(length);
    }
    int MessageCount() const { return static_cast<int>(readQueue.size()); }
    /// Includes the list of lengths, as empty messages take memory, too.
    std::size_t WaitingBytes() const { return buffer.Payload() + readQueue.size() * sizeof(int); }
    std::size_t Capacity() const { return buffer.Capacity(); }

    // The first message. There must be one.
    int PeekBufferLength() const { return readQueue.front(); }
    void PeekBuffer(char* messageBuffer) const {
        std::memcpy(messageBuffer, buffer.Buffer() + buffer.DataStart(), readQueue.front());
    }
    void ConsumeBuffer() {
        buffer.Consume(readQueue.front());
        readQueue.pop_front();
    }

private:
    NetBuffer buffer{ReadLength};
    std::deque<int> readQueue;    // lengths
};

}    // namespace client
