#pragma once

#include <vector>

#include "profiling/EventMarks.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Measures the memory once a second, with the events of the game beside it, and keeps a log for those who hold much of it.
/// Ask `IsOpen` before you make a text for that log.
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
    MemUse generateData;    // the most of each

    // The graph is written over several frames. Each one begins where the last has ended.
    bool isStepReporting = false;
    std::size_t stepReportCount = 0;    // samples that have been written, in all graphs
    std::string reportStringBuilder;
    ReportComplete reportCallback;    // all that wait for this graph
};

}    // namespace client
