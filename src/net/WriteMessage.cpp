#include "net/WriteMessage.h"

#include <vector>

namespace client {
namespace {

constexpr std::size_t mostFreeMessages = 20;

std::vector<std::unique_ptr<WriteMessage>>& FreeMessages() {
    static std::vector<std::unique_ptr<WriteMessage>> pool;
    return pool;
}

}    // namespace

void WriteFrame(std::string& stream, std::string_view data) {
    const auto length = static_cast<std::uint32_t>(data.size());
    stream.clear();
    stream.reserve(sizeof(length) + data.size());
    for (int shift = 0; shift < 32; shift += 8) stream += static_cast<char>(length >> shift);
    stream += data;
}

std::unique_ptr<WriteMessage> WriteMessage::Alloc() {
    auto& pool = FreeMessages();
    if (pool.empty()) return std::make_unique<WriteMessage>();
    auto message = std::move(pool.back());
    pool.pop_back();
    return message;
}

void WriteMessage::Free(std::unique_ptr<WriteMessage> message) {
    if (FreeMessages().size() >= mostFreeMessages) return;
    message->ByteSended = 0;
    FreeMessages().push_back(std::move(message));
}

int WriteMessage::CountFree() { return static_cast<int>(FreeMessages().size()); }

}    // namespace client
