#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Log.h"

/// Collects the log messages of its lifetime.
///     CapturedLog log;
///     EXPECT_THAT(log.Take(), ElementsAre("No bundle lamp"));
class CapturedLog {
public:
    struct Message {
        std::string text;
        engine::LogType type;
    };

    CapturedLog() : CapturedLog(nullptr) {}
    /// `onMessage` is called at once for each message.
    explicit CapturedLog(std::function<void(const Message&)> onMessage);
    CapturedLog(const CapturedLog&) = delete;
    ~CapturedLog();

    const std::vector<Message>& Messages() const { return messages; }
    std::vector<std::string> Lines() const;
    /// The last message, or an empty text.
    std::string Last() const { return messages.empty() ? "" : messages.back().text; }
    /// Warnings, errors and exceptions.
    std::vector<std::string> WarningsAndErrors() const;
    /// The number of lines that contain the text.
    int Count(std::string_view text) const;

    /// Also frees the memory of the messages, for tests that measure the heap.
    void Clear() { messages = std::vector<Message>(); }
    /// Returns the lines so far, and clears them.
    std::vector<std::string> Take();

private:
    std::vector<Message> messages;
    int listener;
};
