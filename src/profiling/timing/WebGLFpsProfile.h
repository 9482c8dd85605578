#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/base/Stopwatch.h"
#include "profiling/EventMarks.h"
#include "profiling/WebGLBaseProfile.h"
#include "profiling/timing/FrameTimes.h"

namespace client {

/// The part of the client whose share of the frame is measured.
enum class FPSModuleType { Lua, MaxCount };

/// Records for each second the frame rate, the slowest frame and the time that scripts need for messages. A report contains
/// everything since the start of the game.
class WebGLFpsProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLFpsProfile;

    void Start() override;
    void Stop(const ReportComplete& callback) override;
    void Update() override;
    void AddEventName(const std::string& eventName) override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;

    void BeginModuleCall(FPSModuleType moduleType);
    void EndModuleCall(FPSModuleType moduleType);

private:
    struct ModuleCallItem {
        std::int64_t callTimeStamp = 0, totalCostTime = 0;    // ticks; the total is of this frame
    };
    struct RecordItem {
        int time;    // the second in which it was made
        float avgFps, maxFrameTime;
        std::int64_t maxLuaFrameTime;    // ticks
    };
    struct GenerateData {
        float avgFps = 0, lowFps = 0;
        std::int64_t luaAvgCost = 0;         // milliseconds
        std::int64_t maxLuaFrameTime = 0;    // ticks
    };

    void UpdateFps(float deltaTime);
    std::string WriteGraph();
    std::int64_t GetLuaAvgCost() const;

    EventMarks events;
    FrameTimes frames;
    std::vector<RecordItem> recordList;
    GenerateData generateData;
    std::array<ModuleCallItem, static_cast<std::size_t>(FPSModuleType::MaxCount)> moduleCalls;
    Stopwatch startWatch;

    // The current second.
    int lastCalcFpsTime = 0;
    int frameCounter = 0;
    float timer = 0, maxFrameTime = 0;
    std::int64_t maxLuaFrameTime = 0;
};

}    // namespace client
