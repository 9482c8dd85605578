#pragma once

#include <functional>
#include <string>

#include "engine/base/Files.h"

namespace engine {

/// Leaves a text file behind when the program dies: who played, where, the last log messages and the call stack.
///     CrashReports::Configure(channel, version, "");
///     CrashReports::Start(applicationId, dataPath / "crashes");
///     CrashReports::CatchCrashes();
/// The program still ends with the signal that killed it. Main thread only.
class CrashReports {
public:
    static void Configure(const std::string& channel, const std::string& version, const std::string& userId);
    /// From now on it hears every log message.
    static void Start(const std::string& applicationId, const Path& folder);
    /// Signals, and exceptions that nobody catches.
    static void CatchCrashes();
    static void SetUserId(const std::string& userId);
    static void SetSceneId(int sceneId);

    /// Called after each log message that the reports have taken, but for those about the reports themselves.
    static void SetMessageListener(std::function<void()> listener);
};

}    // namespace engine
