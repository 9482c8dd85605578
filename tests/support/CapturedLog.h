#pragma once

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

    CapturedLog();
    CapturedLog(const CapturedLog&) = delete;
    ~CapturedLog();

    const std::vector<Message>& Messages() const { return messages; }
    std::vector<std::string> Lines() const;
    /// Warnings and worse.
    std::vector<std::string> Complaints() const;
    /// Lines that contain the text.
    int Count(std::string_view text) const;

    void Clear() { messages.clear(); }
    /// The lines so far, which are then forgotten.
    std::vector<std::string> Take();

private:
    std::vector<Message> messages;
    int listener;
};
