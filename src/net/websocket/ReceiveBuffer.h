#pragma once

#include <deque>
#include <string_view>
#include <vector>

#include "net/NetBuffer.h"

namespace client {

/// The data received by a web socket, as one stream, and the messages cut from it. A message may span several web socket
/// messages.
class ReceiveBuffer {
public:
    static constexpr int defaultBufferSize = 2097152;

    /// Returns false if the stream contains a length over `longestMessage`. Nothing after it can be read.
    bool WriteBuffer(std::string_view data);

    int MessageCount() const { return static_cast<int>(messageQueue.size()); }
    /// Received bytes not yet fetched, including the list of messages, as empty ones take memory, too.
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
    std::size_t writePos = 0;    // end of the received bytes
    std::size_t readPos = 0;     // end of the bytes cut into messages
    std::size_t freePos = 0;     // end of the bytes fetched
};

}    // namespace client
