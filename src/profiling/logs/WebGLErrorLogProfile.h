#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "profiling/WebGLBaseProfile.h"
#include "profiling/logs/SharedSummary.h"

namespace client {

/// Collects errors, warnings and exceptions. Its report sends them as a text, and adds them to the summary of all devices.
///     auto& errors = WebGLProfiles::GetProfile<WebGLErrorLogProfile>();
///     errors.Start();
///     errors.Stop([&](bool isSucc, const std::string& info) { errors.Start(); });    // reports what there is so far
class WebGLErrorLogProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLErrorLogProfile;

    /// One message, or a row of the summary.
    struct LogReportData {
        std::string timeStr;    // the time stamp of the frame
        std::string logMsg;
        std::string stackTrace;
        int reportTimes = 1;
    };

    ~WebGLErrorLogProfile() override { StopListening(); }

    void Start() override;
    void Stop(const ReportComplete& callback) override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;

    /// An error of the host page.
    void ConsoleErrorLog(const std::string& errorLog);
    /// Whether messages are recorded with their stack trace.
    void SetUseStackTrace(bool value) { isUseStackTrace = value; }
    /// Uploads the new messages. If that fails, the next report includes them. While a report is being sent, the next one
    /// waits.
    void ReportLog(const ReportComplete& callback);

private:
    void StopListening();
    void OnLogCallback(std::string_view message, std::string_view stackTrace, LogType logType);
    std::string MakeReport();
    void CompleteReport(bool isSucc, const std::string& info);
    void AnalyzeReport(std::string& stringBuilder) const;

    int listener = 0;
    int count = 0;    // messages taken so far
    bool isUseStackTrace = true;
    int summaryCount = 0;    // errors of scripts in the last report
    std::vector<LogReportData> newRecordList;
    std::size_t reportedCount = 0;    // how many of these are in the report being sent
    ReportComplete reportCallback, waitingCallback;
    SharedSummary summary{"alldevice_errorlog", "ignoreMessage"};
};

}    // namespace client
