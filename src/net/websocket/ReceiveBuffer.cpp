#include "net/websocket/ReceiveBuffer.h"

#include <algorithm>
#include <cstring>

namespace client {

bool ReceiveBuffer::WriteBuffer(std::string_view data) {
    TryReseet();
    MakeRoom(data.size());
    std::memcpy(stream.data() + writePos, data.data(), data.size());
    writePos += data.size();
    return ProcessReadBuffer();
}

void ReceiveBuffer::TryReseet() {
    if (freePos >= writePos) freePos = writePos = readPos = 0;
}

void ReceiveBuffer::MakeRoom(std::size_t length) {
    // A buffer that never runs empty is never reset, so move its content to the front from time to time.
    if (stream.size() - writePos < length && writePos - freePos <= freePos) {
        std::memmove(stream.data(), stream.data() + freePos, writePos - freePos);
        for (Message& message : messageQueue) message.offset -= freePos;
        writePos -= freePos;
        readPos -= freePos;
        freePos = 0;
    }
    if (stream.size() - writePos < length) stream.resize(std::max(2 * stream.size(), writePos + length));
}

bool ReceiveBuffer::ProcessReadBuffer() {
    std::uint32_t length;
    while (writePos - readPos >= sizeof(length)) {
        std::memcpy(&length, stream.data() + readPos, sizeof(length));
        if (length > longestMessage) return false;
        if (writePos - readPos < sizeof(length) + length) break;
        messageQueue.push_back({readPos + sizeof(length), static_cast<int>(length)});
        readPos += sizeof(length) + length;
    }
    return true;
}

int ReceiveBuffer::FetchMessageInQueue(char* messageBuffer) {
    const Message message = messageQueue.front();
    messageQueue.pop_front();
    std::memcpy(messageBuffer, stream.data() + message.offset, message.length);
    freePos = message.offset + message.length;
    return message.length;
}

}    // namespace client
