#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Stopwatch.h"
#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Measures named sections of the frame, which may be nested. Its file opens in any viewer for trace events and shows all
/// sections that took more than a millisecond.
class WebGLCpuProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLCpuProfile;

    void Start() override;
    void Stop(const ReportComplete& callBack) override;
    /// Writes the next part of the file.
    void Update() override;

    void Begin(std::string_view name);
    /// Ends the section that began last.
    void End();

private:
    struct Sample {
        const std::string* name;                 // in the pool
        std::int64_t callTimeStamp, costTime;    // ticks since the start
    };

    void UpdateStepReport();
    void OnStepReportComplete();

    Stopwatch startWatch;
    std::set<std::string, std::less<>> namePool;
    std::vector<Sample> samples;            // of this run
    std::vector<std::size_t> callStacks;    // indices of the samples that have not ended

    // The report. Its samples are kept until they have been uploaded.
    std::vector<Sample> reportedSamples;
    bool isStepReporting = false;
    std::size_t stepReportCount = 0;
    std::string reportText;
    ReportComplete reportCallback;
};

}    // namespace client
