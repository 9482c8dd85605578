#include "profiling/logs/WebGLLuaProfile.h"

#include <map>

#include "core/schedule/SRPTime.h"
#include "engine/base/Text.h"

namespace client {
namespace {

using LuaRecordItem = WebGLLuaProfile::LuaRecordItem;

struct Mode {
    WebGLLuaProfile::LuaProfileType type;
    const char *name, *startLabel, *stopLabel;
};
// In the order of the buttons.
constexpr std::array<Mode, 3> modes = {{{WebGLLuaProfile::LuaProfileType::CPU, "LuaCpu", "开始Cpu", "结束Cpu"},
                                        {WebGLLuaProfile::LuaProfileType::Memory, "LuaMemory", "开始Mem", "结束Mem"},
                                        {WebGLLuaProfile::LuaProfileType::Summary, "LuaSummary", "开始监测", "结束监测"}}};

/// The functions that a table lists. Ignores lines with too few columns.
std::vector<LuaRecordItem> ReadItems(std::string_view table, const std::vector<std::string>& lines) {
    std::vector<LuaRecordItem> items;
    int badLines = 0;
    for (const std::string& line : lines) {
        const std::vector<std::string> columns = Split(line, ',');
        LuaRecordItem item;
        constexpr std::size_t names = 2, reportTimes = names + std::tuple_size_v<decltype(item.costs)>;
        if (columns.size() < reportTimes) continue;
        item.tag = columns[0];
        item.name = columns[1];
        bool isGood = true;
        const auto read = [&](std::size_t column) {
            const std::optional<int> number = ReadNumber(columns[column]);
            isGood = isGood && number;
            return number.value_or(0);
        };
        for (std::size_t i = 0; i < item.costs.size(); ++i) item.costs[i] = read(names + i);
        item.reportTimes = columns.size() > reportTimes ? read(reportTimes) : 0;
        if (isGood)
            items.push_back(std::move(item));
        else
            ++badLines;
    }
    LogBadLines(table, badLines);
    return items;
}

std::string MergeAllSummaryRecord(std::vector<LuaRecordItem> records, const std::vector<LuaRecordItem>& news,
                                  IgnoreList& ignored) {
    std::map<std::pair<std::string, std::string>, std::size_t> places;    // indices of the first record with that tag and name
    for (std::size_t i = 0; i < records.size(); ++i) places.try_emplace({records[i].tag, records[i].name}, i);
    for (const LuaRecordItem& item : news) {
        const auto [place, isNew] = places.try_emplace({item.tag, item.name}, records.size());
        if (isNew) {
            records.push_back(item);
            continue;
        }
        LuaRecordItem& known = records[place->second];
        for (std::size_t i = 0; i < known.costs.size(); ++i) known.costs[i] = std::max(known.costs[i], item.costs[i]);
        CountReport(known.reportTimes);
    }
    DropIgnored(records, ignored, &LuaRecordItem::tag, &LuaRecordItem::name);

    std::string text = "tag, name, costTime(ms), totalCostTime(ms), costMem, totalCostMem(ms), totalCount, reportTimes\n";
    for (const LuaRecordItem& record : records) {
        text += Format("{0},{1}", record.tag, record.name);
        for (const int cost : record.costs) text += Format(",{0}", cost);
        text += Format(",{0}\n", record.reportTimes);
    }
    return text;
}

}    // namespace

void WebGLLuaProfile::SetIsAutoLuaProfile(bool isCpu, bool isSummary, bool isMemory) {
    isAutoLuaCpuProfile = isCpu;
    isAutoLuaSummaryProfile = isSummary;
    isAutoLuaMemProfile = isMemory;
}

void WebGLLuaProfile::SetLuaAction(const Callback<void(int)>& startAction, const Callback<std::string()>& stopAction,
                                   const Callback<std::string()>& getAction, const Callback<bool()>& checkAction) {
    startProfileLuaAction = startAction;
    stopProfileLuaAction = stopAction;
    getProfileInfoAction = getAction;
    checkProfileIsNeedComplete = checkAction;
    if (isProfiling) startProfileLuaAction(static_cast<int>(profileType));
}

void WebGLLuaProfile::CreateView() {
    for (const Mode& mode : modes)
        labels[static_cast<std::size_t>(mode.type)] =
            AddButton(mode.name, mode.startLabel, [this, type = mode.type] { OnClickModeBtn(type); });
    if (isAutoLuaMemProfile)
        OnClickMemoryProfileBtn();
    else if (isAutoLuaCpuProfile)
        OnClickCpuProfileBtn();
    else if (isAutoLuaSummaryProfile)
        OnClickSummaryProfileBtn();
}

void WebGLLuaProfile::OnClickModeBtn(LuaProfileType mode) {
    const bool isStop = isProfiling && profileType == mode;
    if (std::exchange(isProfiling, false)) StopAndReport();
    if (!isStop) {
        isProfiling = true;
        profileType = mode;
        startProfileLuaAction(static_cast<int>(mode));
    }
    for (const Mode& each : modes) {
        const bool isRunning = isProfiling && profileType == each.type;
        ShowText(labels[static_cast<std::size_t>(each.type)], isRunning ? each.stopLabel : each.startLabel);
    }
}

void WebGLLuaProfile::Update() {
    if (!isOpen || !isProfiling || SRPTime::GetFrameTime() < nextCheckAutoReportTime) return;
    nextCheckAutoReportTime = SRPTime::GetFrameTime() + 1;
    if (!checkProfileIsNeedComplete()) return;
    StopAndReport();
    startProfileLuaAction(static_cast<int>(profileType));
}

void WebGLLuaProfile::OnEnterGameScene() {
    if (!isProfiling || profileType != LuaProfileType::Summary) return;
    stopProfileLuaAction();    // the login's cost does not count
    startProfileLuaAction(static_cast<int>(profileType));
}

// ---- Reports -----------------------------------------------------------------------------------------------------

void WebGLLuaProfile::StopAndReport() {
    const std::string text = stopProfileLuaAction();
    Tell("正在上传，请稍候...");
    Report(text, lifeline.Tie([this](bool isSucc, const std::string& info) {
        Tell(isSucc ? "上传成功" : Format("上传失败，原因：{0}", info));
    }));
}

void WebGLLuaProfile::Report(const std::string& content, const ReportComplete& callBack) {
    if (profileType == LuaProfileType::CPU)
        return UploadReport(Format("luacpu{0}.json", fileCount++), content, "application/json", callBack);

    const std::vector<std::string> lines = Split(content, '\n');
    const std::string table = content + '\n';
    if (profileType == LuaProfileType::Memory) {
        summaryCount = static_cast<int>(lines.size());
        const char* head = "tag, name, costMem(kb), totalCostmem(kb), selfCostMem(kb), selfTotalCostmem(kb), totalCount\n";
        return UploadReport("luamem.csv", head + table, "application/csv", callBack);
    }

    std::vector<LuaRecordItem> items = ReadItems("luasummary", lines);
    for (LuaRecordItem& item : items) item.reportTimes = 1;
    summaryCount = static_cast<int>(items.size());
    const char* head = "tag, name, costTime(ms), totalCostTime(ms), costMem(kb), totalCostMem(kb), totalCount\n";
    UploadReport("luasummary.csv", head + table, "application/csv",
                 lifeline.Tie([this, items, callBack](bool isSucc, const std::string& info) {
                     if (!isSucc) return callBack(false, info);
                     summary.Merge(
                         [items](const std::vector<std::string>& known, IgnoreList& ignored) {
                             return MergeAllSummaryRecord(ReadItems("alldevice_lua", known), items, ignored);
                         },
                         callBack);
                 }));
}

void WebGLLuaProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    if (!isProfiling) return callBack(true, "");
    Report(getProfileInfoAction(), lifeline.Tie([this, &stringBuilder, callBack](bool isSucc, const std::string& info) {
        AnalyzeReport(stringBuilder);
        callBack(isSucc, info);
    }));
}

void WebGLLuaProfile::AnalyzeReport(std::string& stringBuilder) const {
    stringBuilder += "\n【LuaSummaryProfile】\n";
    if (profileType == LuaProfileType::Summary) stringBuilder += Format("热点函数个数：{0}, \n", summaryCount);
}

}    // namespace client
