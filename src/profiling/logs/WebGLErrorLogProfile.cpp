#include "profiling/logs/WebGLErrorLogProfile.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "assets/delivery/tables/StringUtiltiy.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace client {
namespace {

using LogReportData = WebGLErrorLogProfile::LogReportData;

constexpr int mostMessages = 10000;
constexpr std::string_view tracebackHead = "stack traceback:";    // of a script error

// Commas separate the columns of the summary.
std::string WithoutCommas(std::string_view text) { return Replace(std::string(text), ",", "，"); }

std::string WithoutLineBreaks(std::string text, std::string_view replacement) {
    return Replace(Replace(std::move(text), "\n", replacement), "\r", replacement);
}
std::string AsColumn(const std::string& text) { return WithoutLineBreaks(text, "【换行】"); }

std::string TrimStart(std::string_view text) {
    const std::string_view trimmed = Trim(text);
    return std::string(trimmed.empty() ? trimmed : text.substr(static_cast<std::size_t>(trimmed.data() - text.data())));
}

/// Drops the rows with the fewest reports, the oldest first, when the table becomes too long for devices to merge it. Half of the
/// room is then free again: in a full table, new rows would always be the ones to go.
void DropRarest(std::vector<LogReportData>& rows) {
    constexpr std::size_t longest = 8 * 1024 * 1024;
    const auto sizeOf = [](const LogReportData& row) {
        return row.timeStr.size() + row.logMsg.size() + row.stackTrace.size() + 8;
    };
    std::size_t size = 0;
    for (const LogReportData& row : rows) size += sizeOf(row);
    if (size <= longest) return;
    std::vector<const LogReportData*> rarestFirst;
    for (const LogReportData& row : rows) rarestFirst.push_back(&row);
    std::ranges::stable_sort(rarestFirst, {}, &LogReportData::reportTimes);
    std::unordered_set<const LogReportData*> dropped;
    for (const LogReportData* row : rarestFirst) {
        if (size <= longest / 2) break;
        size -= sizeOf(*row);
        dropped.insert(row);
    }
    std::vector<LogReportData> kept;
    for (LogReportData& row : rows)
        if (!dropped.contains(&row)) kept.push_back(std::move(row));
    rows = std::move(kept);
}

/// Adds the new records to the shared table, and removes the ignored ones.
std::string MergeAllSummaryRecord(const std::vector<std::string>& lines, const std::vector<LogReportData>& news,
                                  IgnoreList& ignored) {
    std::vector<LogReportData> history;
    std::unordered_map<std::string, std::vector<std::size_t>> places;    // indices of each message
    const auto add = [&](LogReportData record) {
        places[record.logMsg].push_back(history.size());
        history.push_back(std::move(record));
    };
    int badLines = 0;
    for (const std::string& line : lines) {
        const std::vector<std::string> columns = Split(line, ',');
        if (columns.size() <= 2) continue;
        const std::optional<int> reportTimes = columns.size() > 3 ? ReadNumber(columns[3]) : 0;
        if (reportTimes)
            add({columns[0], columns[1], columns[2], *reportTimes});
        else
            ++badLines;
    }
    for (const LogReportData& record : news) {
        const std::string message = AsColumn(record.logMsg);
        if (const auto known = places.find(message); known != places.end())
            for (const std::size_t place : known->second) CountReport(history[place].reportTimes);
        else
            add({AsColumn(record.timeStr), message, AsColumn(record.stackTrace), record.reportTimes});
    }
    DropIgnored(history, ignored, &LogReportData::timeStr, &LogReportData::logMsg);
    DropRarest(history);
    LogBadLines("alldevice_errorlog", badLines);

    std::string text = "time,message,stacktrace,reportTimes\n";
    for (const LogReportData& record : history)
        text += Format("{0},{1},{2},{3}\n", record.timeStr, record.logMsg, record.stackTrace, record.reportTimes);
    return text;
}

}    // namespace

void WebGLErrorLogProfile::Start() {
    isOpen = true;
    if (listener != 0) return;
    listener = Log::AddListener(lifeline.Tie([this](std::string_view message, std::string_view stackTrace, LogType logType) {
        OnLogCallback(message, stackTrace, logType);
    }));
}

void WebGLErrorLogProfile::StopListening() {
    if (listener != 0) Log::RemoveListener(std::exchange(listener, 0));
}

void WebGLErrorLogProfile::Stop(const ReportComplete& callback) {
    StopListening();
    isOpen = false;
    ReportLog(callback);
}

void WebGLErrorLogProfile::ConsoleErrorLog(const std::string& errorLog) {
    if (isOpen) OnLogCallback(errorLog, "[Console.JS]", LogType::Error);
}

void WebGLErrorLogProfile::OnLogCallback(std::string_view message, std::string_view stackTrace, LogType logType) {
    if (count >= mostMessages || logType == LogType::Assert || logType == LogType::Log) return;
    LogReportData record{.timeStr = SRPTime::GetLogerTimeStr()};
    const std::string text = WithoutCommas(message);
    if (!record.timeStr.empty() && text.starts_with(record.timeStr)) {
        record.logMsg = TrimStart(Replace(text, record.timeStr, ""));
    } else {
        record.logMsg = TrimStart(text);
        if (isUseStackTrace) record.stackTrace = WithoutCommas(stackTrace);
    }
    if (const std::size_t place = record.logMsg.find(tracebackHead); place != std::string::npos) {
        record.stackTrace.insert(0, record.logMsg.substr(place + tracebackHead.size()));
        record.logMsg = WithoutLineBreaks(record.logMsg.substr(0, place), "");
    }
    newRecordList.push_back(std::move(record));
    ++count;
}

// ---- Reports -----------------------------------------------------------------------------------------------------

void WebGLErrorLogProfile::ReportLog(const ReportComplete& callback) {
    if (reportedCount > 0) {
        waitingCallback = waitingCallback + callback;
        return;
    }
    if (newRecordList.empty()) return callback(true, "");
    reportedCount = newRecordList.size();
    reportCallback = callback;
    UploadReport("errorlog.txt", MakeReport(), "application/txt", lifeline.Tie([this](bool isSucc, const std::string& info) {
        if (!isSucc) return CompleteReport(false, info);
        const std::vector<LogReportData> news(newRecordList.begin(),
                                              newRecordList.begin() + static_cast<std::ptrdiff_t>(reportedCount));
        summary.Merge([news](const std::vector<std::string>& lines,
                             IgnoreList& ignored) { return MergeAllSummaryRecord(lines, news, ignored); },
                      [this](bool isMerged, const std::string& answer) { CompleteReport(isMerged, answer); });
    }));
}

std::string WebGLErrorLogProfile::MakeReport() {
    std::string text;
    for (const LogReportData& record : newRecordList)
        text += record.stackTrace.empty() ? Format("{0} {1}\n", record.timeStr, record.logMsg)
                                          : Format("{0} {1} stackTrace: {2}\n", record.timeStr, record.logMsg, record.stackTrace);
    summaryCount = StringUtiltiy::GetMatchStrCount(text, "[Lua报错]");
    return text;
}

void WebGLErrorLogProfile::CompleteReport(bool isSucc, const std::string& info) {
    if (isSucc) newRecordList.erase(newRecordList.begin(), newRecordList.begin() + static_cast<std::ptrdiff_t>(reportedCount));
    reportedCount = 0;
    const ReportComplete callback = std::exchange(reportCallback, {}), waiting = std::exchange(waitingCallback, {});
    const auto reportNext = lifeline.Tie([this, waiting] { ReportLog(waiting); });
    callback(isSucc, info);    // may destroy this object
    if (waiting) reportNext();
}

void WebGLErrorLogProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    ReportLog([this, &stringBuilder, callBack](bool isSucc, const std::string& info) {
        AnalyzeReport(stringBuilder);
        callBack(isSucc, info);
    });
}

void WebGLErrorLogProfile::AnalyzeReport(std::string& stringBuilder) const {
    stringBuilder += Format("\n【ErrorLog】\n日志数: {0},  Lua报错：{1}, \n", count, summaryCount);
}

}    // namespace client
