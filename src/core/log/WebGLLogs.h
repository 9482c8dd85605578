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

/// Keeps repeated errors from flooding the log.
///     WebGLLogs::LogError(WebGLLogType::Error_One, Format("No clip {0}", name), name);
class WebGLLogs {
public:
    /// Errors with the same tag count together; without a tag, errors with the same text.
    static void LogError(WebGLLogType logType, std::string_view text, std::string_view tag = {});

    /// Called for every message of the log. After more than 100 frames in a row with messages it switches the log off, before
    /// the flood slows the game down.
    static void OnEngineErrorMessageReceived();
    /// Switches the log on again if scripts have switched it off, but not after a flood.
    static void ReopenLog();

    static void SetIsUseLuaLogLimit(bool isUsed);
    static void OnGameStop();

    static const bool& isUseLuaLogLimit;

private:
    struct Run;
    struct Lasting;
    static Run run;
    static Lasting lasting;
};

}    // namespace client
