#include "profiling/timing/WebGLFpsProfile.h"

#include <algorithm>
#include <utility>

#include "engine/base/Clock.h"
#include "engine/base/Format.h"

namespace client {
namespace {

std::int64_t ToMilliseconds(std::int64_t ticks) { return ticks * 1000 / Stopwatch::frequency; }

}    // namespace

void WebGLFpsProfile::Start() {
    isOpen = true;
    frames.Reserve();
    moduleCalls = {};
    startWatch.Restart();
}

void WebGLFpsProfile::Stop(const ReportComplete& callback) {
    isOpen = false;
    UploadReport("fps_graph.csv", WriteGraph(), "application/txt", callback);
}

void WebGLFpsProfile::AddEventName(const std::string& eventName) {
    if (isOpen) events.Add(eventName);
}

void WebGLFpsProfile::BeginModuleCall(FPSModuleType moduleType) {
    if (isOpen) moduleCalls[static_cast<std::size_t>(moduleType)].callTimeStamp = startWatch.GetTicks();
}

void WebGLFpsProfile::EndModuleCall(FPSModuleType moduleType) {
    if (!isOpen) return;
    ModuleCallItem& call = moduleCalls[static_cast<std::size_t>(moduleType)];
    call.totalCostTime += startWatch.GetTicks() - call.callTimeStamp;
}

void WebGLFpsProfile::Update() {
    if (!isOpen) return;
    const float deltaTime = Clock::MeasuredFrameTime();
    frames.Add(deltaTime);
    UpdateFps(deltaTime);
}

void WebGLFpsProfile::UpdateFps(float deltaTime) {
    ++frameCounter;
    timer += deltaTime;
    maxFrameTime = std::max(maxFrameTime, deltaTime);
    ModuleCallItem& lua = moduleCalls[static_cast<std::size_t>(FPSModuleType::Lua)];
    maxLuaFrameTime = std::max(maxLuaFrameTime, std::exchange(lua.totalCostTime, 0));

    const int second = EventMarks::ThisSecond();
    if (lastCalcFpsTime >= second) return;
    if (std::exchange(lastCalcFpsTime, second) <= 0) return;
    // While the game is paused, its frames take no time and have no rate.
    recordList.push_back({second, timer > 0 ? static_cast<float>(frameCounter) / timer : 0, maxFrameTime, maxLuaFrameTime});
    generateData.maxLuaFrameTime = std::max(generateData.maxLuaFrameTime, maxLuaFrameTime);
    frameCounter = 0;
    timer = maxFrameTime = 0;
    maxLuaFrameTime = 0;
}

std::int64_t WebGLFpsProfile::GetLuaAvgCost() const {
    std::int64_t sum = 0;
    for (const RecordItem& record : recordList) sum += ToMilliseconds(record.maxLuaFrameTime);
    return recordList.empty() ? 0 : sum / static_cast<std::int64_t>(recordList.size());
}

std::string WebGLFpsProfile::WriteGraph() {
    std::string text = "AvgFPS, FrameTime(ms), LuaTime(ms), Event\n";
    for (const RecordItem& record : recordList) {
        text += Format("{0:0.0},{1},{2},", record.avgFps, record.maxFrameTime * 1000, ToMilliseconds(record.maxLuaFrameTime));
        events.AppendTo(text, record.time);
        if (&record == &recordList.front()) {
            generateData.avgFps = frames.GetAverageFps();
            generateData.lowFps = frames.GetLowFps(0.01f);
            generateData.luaAvgCost = GetLuaAvgCost();
            text += Format("Show{{AvgFps:{0} 1%Low:{1}}}", generateData.avgFps, generateData.lowFps);
        }
        text += '\n';
    }
    return text;
}

void WebGLFpsProfile::GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) {
    const std::string graph = WriteGraph();
    stringBuilder +=
        Format("\n【CPU性能】\n平均帧率: {0:0.0f},  1%Low：{1:0.0f}\nLua平均耗时: {2}ms,  最大耗时：{3}ms\n", generateData.avgFps,
               generateData.lowFps, generateData.luaAvgCost, ToMilliseconds(generateData.maxLuaFrameTime));
    UploadReport("fps_graph.csv", graph, "application/txt", callBack);
}

}    // namespace client
