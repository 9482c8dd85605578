#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

/// Writes the frame of a message: its length in four bytes, lowest first, then the message.
void WriteFrame(std::string& stream, std::string_view data);

/// A frame on its way out. Free ones keep their memory for the next. Main thread only, but for the one being sent.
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
