#include "profiling/assets/WebGLMemoryProfile.h"

#include <algorithm>

#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/base/Format.h"
#include "profiling/WebGLProfiles.h"

namespace client {

void WebGLMemoryProfile::AddMemoryLog(const std::string& log) {
    if (isOpen) memLogList.push_back(log);
}

void WebGLMemoryProfile::AddEventName(const std::string& eventName) {
    if (isOpen) events.Add(eventName);
}

void WebGLMemoryProfile::Update() {
    if (isStepReporting) StepReport();
    if (isOpen) TakeSample();
}

void WebGLMemoryProfile::TakeSample() {
    constexpr float mebibyte = 1024 * 1024, kibibytesInMebibyte = 1024;
    const int now = EventMarks::ThisSecond();
    if (std::exchange(lastCalcMemTime, now) == now) return;
    MemItem item;
    item.managed = static_cast<float>(WebGLMemory::managedMem) / mebibyte;
    item.reserve = static_cast<float>(WebGLMemory::reserveMem) / mebibyte;
    item.graphic = static_cast<float>(WebGLMemory::graphicMem) / mebibyte;
    item.lua = static_cast<float>(WebGLProfiles::GetLuaMem()) / kibibytesInMebibyte;
    item.time = now;
    memList.push_back(item);
    for (const auto use : {&MemUse::managed, &MemUse::reserve, &MemUse::graphic, &MemUse::lua})
        generateData.*use = std::max(generateData.*use, item.*use);
}

void WebGLMemoryProfile::Stop(const ReportComplete& callback) {
    isOpen = false;
    Report(callback);
}

void WebGLMemoryProfile::Report(const ReportComplete& callback) {
    reportCallback += callback;
    isStepReporting = true;

    std::string log;
    for (const std::string& line : memLogList) log.append(line).append("\n");
    UploadReport("memlog.txt", log, "application/txt", nullptr);
}

void WebGLMemoryProfile::StepReport() {
    constexpr std::size_t mostInFrame = 1001;
    const std::size_t end = std::min(memList.size(), stepReportCount + mostInFrame);
    for (; stepReportCount < end; ++stepReportCount) {
        const MemItem& item = memList[stepReportCount];
        reportStringBuilder += Format("{0:0.0},{1:0.0},{2:0.0},{3:0.0},", item.managed, item.reserve, item.graphic, item.lua);
        events.AppendTo(reportStringBuilder, item.time);
        reportStringBuilder += "\n";
    }
    if (stepReportCount < memList.size()) return;
    isStepReporting = false;
    const std::string rows = std::exchange(reportStringBuilder, "");
    const ReportComplete callback = std::exchange(reportCallback, nullptr);
    UploadReport("mem_graph.csv", "Managed,Reserve,Graphic,Lua,Event\n" + rows, "application/txt",
                 lifeline.Tie([this, rows, callback](bool isSucc, const std::string& info) {
                     if (!isSucc) reportStringBuilder.insert(0, rows);    // for the next graph
                     callback(isSucc, info);
                 }));
}

void WebGLMemoryProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    Report(lifeline.Tie([this, &stringBuilder, callBack](bool isSucc, const std::string& info) {
        stringBuilder += Format("\n【GLRenderInfo】\n内存峰值：Reserve:{0:0.0}, Managed:{1:0.0}, Graphic:{2:0.0}, Lua:{3:0.0}\n",
                                generateData.reserve, generateData.managed, generateData.graphic, generateData.lua);
        callBack(isSucc, info);
    }));
}

}    // namespace client
