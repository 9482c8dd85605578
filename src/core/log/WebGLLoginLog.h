#pragma once

#include <string>
#include <string_view>

#include "core/Client.h"
#include "profiling/ReportFile.h"

namespace client {

/// Notes the steps, downloads, requests and messages from the start to the game scene, for a report. It is closed until
/// the login profile opens it, and then drops everything.
class WebGLLoginLog {
public:
    static void Open() { isOpenLog = true; }
    /// Whether lines are taken. Ask it before you make a long text.
    static bool IsRecording() { return isOpenLog && !IsAllStepComplete; }

    static void LogStep(std::string_view stepName);
    static void LogReqDownload(const std::string& url, int size);    // size in bytes, here and below
    static void LogDownloadComplete(const std::string& url, int size);
    static void LogWWW(std::string_view url, int size);
    static void LogSocketMsg(std::string_view msg);

    /// The player is in the game scene: no more lines, but these stay for the report.
    static void TryCompleteLoginLog();
    /// Uploads the report.
    static void Report(const ReportComplete& callback);
    /// The same, and then adds a section to the report of all profiles.
    static void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack);
    static void OnGameStop();

private:
    static inline bool isOpenLog = false;
    static inline bool IsAllStepComplete = false;
};

}    // namespace client
