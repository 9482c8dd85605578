#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"
#include "profiling/ReportFile.h"

namespace client {

/// Records the steps, downloads, requests and messages from the start to the game scene, for a report. Drops everything
/// until the login profile opens it.
class WebGLLoginLog {
public:
    static void Open() { isOpenLog = true; }
    /// Whether lines are recorded. Check this before you build a long text.
    static bool IsRecording() { return isOpenLog && !IsAllStepComplete; }

    static void LogStep(std::string_view stepName);
    static void LogReqDownload(const std::string& url, int size);    // size in bytes, here and below
    static void LogDownloadComplete(const std::string& url, int size);
    static void LogWWW(std::string_view url, int size);
    static void LogSocketMsg(std::string_view msg);

    /// Called when the player is in the game scene. Ends the recording, but keeps its lines for the report.
    static void TryCompleteLoginLog();
    /// Uploads the report.
    static void Report(const ReportComplete& callback);
    /// Uploads the report, then adds a section to the report of all profiles.
    static void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack);
    static void OnGameStop();

private:
    static inline bool isOpenLog = false;
    static inline bool IsAllStepComplete = false;
};

}    // namespace client
