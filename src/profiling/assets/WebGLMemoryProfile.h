#pragma once

#include <vector>

#include "profiling/EventMarks.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Measures the memory once a second and lists the game's events beside it. Also keeps a log in which other services note large
/// allocations. Check `IsOpen` before you build a text for that log.
class WebGLMemoryProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLMemoryProfile;

    void AddMemoryLog(const std::string& log);

    void Start() override { isOpen = true; }
    void Stop(const ReportComplete& callback) override;
    void Update() override;
    void AddEventName(const std::string& eventName) override;
    void GenerateReport(std::string& stringBuilder, const ReportComplete& callBack) override;

private:
    struct MemUse {
        float managed = 0, reserve = 0, graphic = 0, lua = 0;    // MB
    };
    struct MemItem : MemUse {
        int time;    // whole seconds
    };
    void Report(const ReportComplete& callback);
    void TakeSample();
    void StepReport();

    std::vector<MemItem> memList;
    EventMarks events;
    int lastCalcMemTime = 0;
    std::vector<std::string> memLogList;
    MemUse generateData;    // the peak of each value

    // The graph is written over several frames. Each graph begins where the last one that was uploaded ended.
    bool isStepReporting = false;
    std::size_t stepReportCount = 0;    // samples written so far, in all graphs
    std::string reportStringBuilder;
    ReportComplete reportCallback;    // of all callers that wait for this graph
};

}    // namespace client
