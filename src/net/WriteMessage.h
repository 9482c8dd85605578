#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Replaces the stream by a framed message: its length in four bytes, little-endian, then the message.
void WriteFrame(std::string& stream, std::string_view data);

/// A framed message to send. Freed ones are reused with their memory. Main thread only, except for the one being sent.
class WriteMessage {
public:
    static std::unique_ptr<WriteMessage> Alloc();
    static void Free(std::unique_ptr<WriteMessage> message);
    static int CountFree();

    void SetData(std::string_view data) { WriteFrame(stream, data); }
    const char* Buffer() const { return stream.data(); }
    std::size_t BufferLength() const { return stream.size(); }
    std::size_t ByteSended = 0;    // of the buffer

private:
    std::string stream;
};

}    // namespace client
