#include "profiling/logs/SharedSummary.h"

#include <limits>

#include "engine/base/MainThread.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"
#include "engine/web/Web.h"
#include "profiling/WebGLProfiles.h"

namespace client {
namespace {

constexpr int notFound = 404;

std::vector<std::string> LinesBelowHead(const std::string& text) {
    std::vector<std::string> lines = Split(text, '\n');
    lines.erase(lines.begin());
    for (std::string& line : lines)
        if (line.ends_with('\r')) line.pop_back();    // saved by a spreadsheet program
    return lines;
}

}    // namespace

IgnoreList::IgnoreList(const std::vector<std::string>& lines) {
    for (const std::string& line : lines)
        if (!Trim(line).empty()) Add(line);
}

void IgnoreList::Add(const std::string& name) {
    if (known.insert(name).second) names.push_back(name);
}

void SharedSummary::Merge(const MergeLines& merge, const ReportComplete& callback) {
    steps.push_back({merge, callback});
    if (steps.size() == 1) MergeNext();
}

void SharedSummary::MergeNext() {
    Download("ignore", [this](const std::string& ignored) {
        Download("summary", [this, ignored](const std::string& table) { MergeTables(ignored, table); });
    });
}

void SharedSummary::Download(const std::string& kind, const std::function<void(const std::string& table)>& use) {
    WebGLProfiles::DownloadFile(Format("{0}_{1}.csv", name, kind), lifeline.Tie([this, use](const WebAnswer& answer) {
        if (answer)
            use(answer.body);
        else if (answer.status == notFound)
            use("");
        else
            Complete(false, answer.error);
    }));
}

void SharedSummary::MergeTables(const std::string& ignored, const std::string& table) {
    const std::function<void(const std::string&, const std::string&)> upload =
        lifeline.Tie([this](const std::string& merged, const std::string& left) { Upload(merged, left); });
    const std::function<void(const std::string&)> fail =
        lifeline.Tie([this](const std::string& reason) { Complete(false, reason); });
    merging = std::jthread([=, merge = steps.front().merge, ignoreHead = ignoreHead] {
        try {
            IgnoreList list(LinesBelowHead(ignored));
            std::string merged = merge(LinesBelowHead(table), list);
            std::string left = ignoreHead + '\n';
            for (const std::string& each : list.GetNames()) (left += each) += '\n';
            MainThread::Post([upload, merged = std::move(merged), left = std::move(left)] { upload(merged, left); });
        } catch (const std::exception& error) {
            MainThread::Post([fail, reason = std::string(error.what())] { fail(reason); });
        }
    });
}

void SharedSummary::Upload(const std::string& table, const std::string& ignored) {
    const auto upload = [this](const char* kind, const std::string& text, const ReportComplete& callback) {
        UploadFile(Format("{0}_{1}_{2}.csv", name, kind, WebGLProfiles::GetReportGameId()), text, "application/csv", callback);
    };
    upload("summary", table, lifeline.Tie([this](bool isSucc, const std::string& info) { Complete(isSucc, info); }));
    upload("ignore", ignored, {});
}

void SharedSummary::Complete(bool isSucc, const std::string& info) {
    const ReportComplete callback = steps.front().callback;
    steps.erase(steps.begin());
    if (!steps.empty()) MergeNext();
    callback(isSucc, isSucc ? info : "合并汇总记录失败，" + info);    // may destroy this object
}

std::optional<int> ReadNumber(std::string_view column) { return ParseNumber<int>(Trim(column)); }

void LogBadLines(std::string_view table, int count) {
    if (count > 0) Log::Warning("[{0}] {1} lines that can't be read are left out", table, count);
}

void CountReport(int& reportTimes) {
    if (reportTimes < std::numeric_limits<int>::max()) ++reportTimes;
}

}    // namespace client
