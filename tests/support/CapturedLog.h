#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Log.h"

/// What is logged while it lives.
///     CapturedLog log;
///     EXPECT_THAT(log.Take(), ElementsAre("No bundle lamp"));
class CapturedLog {
public:
    struct Message {
        std::string text;
        engine::LogType type;
    };

    CapturedLog() : CapturedLog(nullptr) {}
    /// `onMessage` sees each message as it comes, whatever is cleared later.
    explicit CapturedLog(std::function<void(const Message&)> onMessage);
    CapturedLog(const CapturedLog&) = delete;
    ~CapturedLog();

    const std::vector<Message>& Messages() const { return messages; }
    std::vector<std::string> Lines() const;
    /// Empty while there is none.
    std::string Last() const { return messages.empty() ? "" : messages.back().text; }
    /// Warnings and worse.
    std::vector<std::string> Complaints() const;
    /// Lines that contain the text.
    int Count(std::string_view text) const;

    /// Gives their memory back too, for those who watch the heap.
    void Clear() { messages = std::vector<Message>(); }
    /// The lines so far, which are then forgotten.
    std::vector<std::string> Take();

private:
    std::vector<Message> messages;
    int listener;
};
