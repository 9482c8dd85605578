#pragma once

#include <deque>
#include <string_view>
#include <vector>

#include "net/NetBuffer.h"

namespace client {

/// What a web socket has received: one stream, whatever the pieces in which it came, and the messages cut from it.
class ReceiveBuffer {
public:
    static constexpr int defaultBufferSize = 2097152;

    /// False when the stream holds a length that no message has. Nothing after it can be read.
    bool WriteBuffer(std::string_view data);

    int MessageCount() const { return static_cast<int>(messageQueue.size()); }
    /// What was received and not yet fetched, with the list of messages: empty ones also take memory.
    std::size_t WaitingBytes() const { return writePos - freePos + messageQueue.size() * sizeof(Message); }
    std::size_t Capacity() const { return stream.size(); }

    // The first message. There must be one.
    int PeekBufferLength() const { return messageQueue.front().length; }
    std::string_view PeekMessage() const {
        return {stream.data() + messageQueue.front().offset, std::size_t(PeekBufferLength())};
    }
    int FetchMessageInQueue(char* messageBuffer);

private:
    struct Message {
        std::size_t offset;
        int length;
    };

    void TryReseet();
    void MakeRoom(std::size_t length);
    bool ProcessReadBuffer();

    std::vector<char> stream = std::vector<char>(defaultBufferSize);
    std::deque<Message> messageQueue;
    std::size_t writePos = 0;    // behind what was received,
    std::size_t readPos = 0;     // what was cut into messages,
    std::size_t freePos = 0;     // and what was fetched
};

}    // namespace client
