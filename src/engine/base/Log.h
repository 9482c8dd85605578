#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include "engine/base/Format.h"

namespace engine {

/// The kinds of log messages, with the numbers that scripts use.
enum class LogType { Error, Assert, Warning, Log, Exception };

/// The log. It writes each message as a line to standard error, and passes it to listeners that count, show or upload messages.
///     Log::Info("[SRPEngine] StartUp");
///     Log::Error("No bundle {0}", name);
/// Any thread may log. Listeners are called on the main thread; messages of other threads wait for `DeliverWaiting`.
class Log {
public:
    using Listener = std::function<void(std::string_view text, std::string_view trace, LogType type)>;

    template <class... Arguments>
    static void Info(std::string_view text, const Arguments&... arguments) {
        Write(LogType::Log, Fill(text, arguments...));
    }
    template <class... Arguments>
    static void Warning(std::string_view text, const Arguments&... arguments) {
        Write(LogType::Warning, Fill(text, arguments...));
    }
    template <class... Arguments>
    static void Error(std::string_view text, const Arguments&... arguments) {
        Write(LogType::Error, Fill(text, arguments...));
    }
    /// Logs a caught exception, with the place that caught it.
    static void Exception(std::string_view place, const std::exception& exception);
    /// Logs `text` if the condition is false.
    static void Assert(bool isTrue, std::string_view text);

    static void Write(LogType type, std::string_view text, std::string_view trace = {});

    /// These are two separate switches: turning the filter off does not turn a disabled log on.
    static void SetEnabled(bool isEnabled);
    static bool IsEnabled();
    static void SetErrorsOnly(bool isErrorsOnly);

    /// Returns an id for `RemoveListener`. A listener may add and remove listeners, and may log.
    static int AddListener(Listener listener);
    static void RemoveListener(int listener);
    static void DeliverWaiting();

private:
    // A text without arguments is not formatted, as it may contain braces.
    template <class... Arguments>
    static std::string Fill(std::string_view text, const Arguments&... arguments) {
        if constexpr (sizeof...(Arguments) == 0)
            return std::string(text);
        else
            return Format(text, arguments...);
    }
};

}    // namespace engine
