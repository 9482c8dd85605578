#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"

namespace client {

enum class WebGLLogType {
    Error,         // each time
    Error_One,     // the first time for a tag
    Error_More,    // the first ten times
};

/// Keeps the log within bounds.
///     WebGLLogs::LogError(WebGLLogType::Error_One, Format("No clip {0}", name), name);
class WebGLLogs {
public:
    /// Without a tag the text itself is counted.
    static void LogError(WebGLLogType logType, std::string_view text, std::string_view tag = {});

    /// Once for every message of the log. More than 100 frames in a row with messages end all logging, before the flood
    /// slows the game down.
    static void OnEngineErrorMessageReceived();

    static void SetIsUseLuaLogLimit(bool isUsed) { isUseLuaLogLimit = isUsed; }
    static void OnGameStop();

    static inline bool isUseLuaLogLimit = true;    // for the scripts
};

}    // namespace client
