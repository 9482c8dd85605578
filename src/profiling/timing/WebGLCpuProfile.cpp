#include "profiling/timing/WebGLCpuProfile.h"

#include <utility>

#include "engine/base/Format.h"

namespace client {

void WebGLCpuProfile::Start() {
    isOpen = true;
    startWatch.Restart();
}

void WebGLCpuProfile::Begin(std::string_view name) {
    if (!isOpen) return;
    auto known = namePool.find(name);
    if (known == namePool.end()) known = namePool.emplace(name).first;
    callStacks.push_back(samples.size());
    samples.push_back({&*known, startWatch.GetTicks(), 0});
}

void WebGLCpuProfile::End() {
    if (!isOpen || callStacks.empty()) return;    // the profile may have been started inside a section
    Sample& sample = samples[callStacks.back()];
    callStacks.pop_back();
    sample.costTime = startWatch.GetTicks() - sample.callTimeStamp;
}

void WebGLCpuProfile::Stop(const ReportComplete& callBack) {
    isOpen = false;
    callStacks.clear();
    reportedSamples.insert(reportedSamples.end(), samples.begin(), samples.end());
    samples.clear();
    reportText = "{\n\"traceEvents\": [\n";
    reportCallback = callBack;
    stepReportCount = 0;
    isStepReporting = true;
}

void WebGLCpuProfile::Update() {
    if (isStepReporting) UpdateStepReport();
}

void WebGLCpuProfile::UpdateStepReport() {
    const auto toMicroseconds = [](std::int64_t ticks) { return ticks * 1'000'000 / Stopwatch::frequency; };
    for (int budget = 1000; budget > 0 && stepReportCount < reportedSamples.size(); --budget) {
        const Sample& sample = reportedSamples[stepReportCount++];
        const std::int64_t duration = toMicroseconds(sample.costTime);
        if (duration <= 1000) continue;
        budget -= 10;
        if (reportText.back() == '}') reportText += ",\n";
        reportText += Format(R"({{"name": "{0}", "ph": "X", "dur": {1}, "ts": {2}, "pid": 1}})", *sample.name, duration,
                             toMicroseconds(sample.callTimeStamp));
    }
    if (stepReportCount >= reportedSamples.size()) OnStepReportComplete();
}

void WebGLCpuProfile::OnStepReportComplete() {
    isStepReporting = false;
    UploadReport("cpuprofile.json", std::exchange(reportText, {}) + "]}", "application/json",
                 lifeline.Tie([this, callBack = std::exchange(reportCallback, {})](bool isSucc, const std::string& info) {
                     if (isSucc) reportedSamples.clear();
                     callBack(isSucc, info);
                 }));
}

}    // namespace client
