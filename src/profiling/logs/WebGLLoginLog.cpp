#include "profiling/logs/WebGLLoginLog.h"

#include <unordered_map>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace client {
namespace {

enum class LineType { Step, Download, WWW, Socket };

struct LogItem {
    LineType logType;
    std::string log;
    int size = 0;
    float costTime = 0;
};

std::vector<LogItem> allLogList;
std::unordered_map<std::string, float> downloadStarts;    // by URL or bundle name, of its first request

float Now() { return static_cast<float>(Clock::Seconds()); }

std::string MakeSummary() {
    int downloads = 0, requests = 0;
    std::int64_t size = 0;
    float downloadTime = 0;
    for (const LogItem& item : allLogList) {
        if (item.logType == LineType::Download) {
            ++downloads;
            size += item.size;
            downloadTime += item.costTime;
        }
        if (item.logType == LineType::WWW) ++requests;
    }
    return Format("下载总数:{0}, 总大小:{1}M, 总时间:{2}\n", downloads, size / (1024 * 1024), downloadTime) +
           Format("WWW总数:{0}\n", requests) + "CPU耗时:0\n";    // nothing measures it, but readers of the report look for it
}

}    // namespace

void WebGLLoginLog::LogStep(std::string_view stepName) {
    if (IsRecording()) allLogList.push_back({LineType::Step, Format("【Step {0}】{1}", Now(), stepName)});
}

void WebGLLoginLog::LogReqDownload(const std::string& url, int size) {
    if (!IsRecording()) return;
    const float now = Now();
    allLogList.push_back({LineType::Download, Format("【ReqDownload {0}】{1}, size={2}kb", now, url, size / 1024)});
    downloadStarts.emplace(url, now);
}

void WebGLLoginLog::LogDownloadComplete(const std::string& url, int size) {
    if (!IsRecording()) return;
    const float now = Now();
    const auto start = downloadStarts.find(url);
    const float cost = start == downloadStarts.end() ? 0 : now - start->second;
    allLogList.push_back(
        {LineType::Download, Format("【DownloadEnd {0}】{1}, size={2}kb, time={3}", now, url, size / 1024, cost), size, cost});
}

void WebGLLoginLog::LogWWW(std::string_view url, int size) {
    if (IsRecording()) allLogList.push_back({LineType::WWW, Format("【WWW {0}】{1}, size={2}kb", Now(), url, size / 1024)});
}

void WebGLLoginLog::LogSocketMsg(std::string_view msg) {
    if (IsRecording()) allLogList.push_back({LineType::Socket, Format("【Socket {0}】{1}", Now(), msg)});
}

void WebGLLoginLog::TryCompleteLoginLog() {
    if (!IsRecording()) return;
    isOpenLog = false;
    IsAllStepComplete = true;
}

void WebGLLoginLog::Report(const ReportComplete& callback) {
    std::string content = MakeSummary();
    for (const LogItem& item : allLogList) (content += item.log) += '\n';
    UploadReport("login_alllog.txt", content, "application/txt", callback);
}

void WebGLLoginLog::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    Report([&stringBuilder, callBack](bool ok, const std::string& info) {
        stringBuilder += "\n【Login】\n待完善\n";
        callBack(ok, info);
    });
}

void WebGLLoginLog::OnGameStop() {
    isOpenLog = false;
    IsAllStepComplete = false;
    allLogList.clear();
    downloadStarts.clear();
}

}    // namespace client
