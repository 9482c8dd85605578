/*
 * Registers a listener that copies each message into a vector, which the queries then read. The
 * listener holds `this`, so the object can't be copied and must remove the listener before it
 * goes.
 */
#include "support/CapturedLog.h"

#include <algorithm>

CapturedLog::CapturedLog(std::function<void(const Message&)> onMessage)
    : listener(engine::Log::AddListener([this, onMessage](std::string_view text, std::string_view, engine::LogType type) {
          messages.push_back({std::string(text), type});
          // The reference points into the vector, so it ends when `onMessage` clears the log or
          // causes another message.
          if (onMessage) onMessage(messages.back());
      })) {}

CapturedLog::~CapturedLog() { engine::Log::RemoveListener(listener); }

std::vector<std::string> CapturedLog::Lines() const {
    std::vector<std::string> lines;
    for (const Message& message : messages) lines.push_back(message.text);
    return lines;
}

std::vector<std::string> CapturedLog::WarningsAndErrors() const {
    std::vector<std::string> lines;
    for (const Message& message : messages)
        if (message.type != engine::LogType::Log) lines.push_back(message.text);
    return lines;
}

int CapturedLog::Count(std::string_view text) const {
    // A message that contains the text twice counts once.
    return static_cast<int>(
        std::ranges::count_if(messages, [&](const Message& message) { return message.text.find(text) != std::string::npos; }));
}

std::vector<std::string> CapturedLog::Take() {
    std::vector<std::string> lines = Lines();
    Clear();
    return lines;
}
