#pragma once

#include <functional>
#include <string>

#include "engine/base/Files.h"

namespace engine {

/// Writes a text file when the program crashes, with the user, the scene, the last log messages and the call stack.
///     CrashReports::Configure(channel, version, "");
///     CrashReports::Start(applicationId, dataPath / "crashes");
///     CrashReports::CatchCrashes();
/// The program still ends with the signal that killed it. Main thread only.
class CrashReports {
public:
    static void Configure(const std::string& channel, const std::string& version, const std::string& userId);
    /// Also starts to record log messages.
    static void Start(const std::string& applicationId, const Path& folder);
    /// Handles fatal signals and uncaught exceptions.
    static void CatchCrashes();
    static void SetUserId(const std::string& userId);
    static void SetSceneId(int sceneId);

    /// Called after each recorded log message. Messages of the crash reports themselves are not recorded.
    static void SetMessageListener(std::function<void()> listener);
};

}    // namespace engine
