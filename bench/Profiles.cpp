// The cost of profile mode after a long time of play.
#include <benchmark/benchmark.h>

#include <random>

#include "engine/base/Clock.h"
#include "engine/base/Stopwatch.h"
#include "profiling/ReportHost.h"
#include "profiling/WebGLGenerateReports.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "profiling/capture/WebGLGLRenderInfoProfile.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// This is 60 minutes of 60 seconds at 60 frames, so 216000 frames. At the average step of 16.5 ms
// they cover 3564 seconds, just under an hour.
constexpr int hourOfFrames = 60 * 60 * 60;

/// Random frame times of 14 to 19 ms, as on a phone.
std::vector<float> MakeFrameTimes() {
    // The fixed seed gives both benchmarks the same times in each run, so results can be compared.
    std::mt19937 random(1);
    std::vector<float> times(hourOfFrames);
    for (float& time : times) time = std::uniform_real_distribution(0.014f, 0.019f)(random);
    return times;
}

void SortFrameTimes(benchmark::State& bench) {
    const std::vector<float> times = MakeFrameTimes();
    for (auto _ : bench) {
        // Sorting works in place, so each pass needs a fresh unsorted copy. The copy is part of
        // the measured time.
        std::vector<float> sorted = times;
        std::sort(sorted.begin(), sorted.end());
        benchmark::DoNotOptimize(sorted.data());
    }
}
BENCHMARK(SortFrameTimes)->Unit(benchmark::kMillisecond)->UseRealTime();

void RunFrame() {
    Clock::BeginFrame();
    SRPEngine::ExecuteUpdate();
    WebGLProfiles::Update();
}

/// The slowest frame while the combined report is made, after an hour of play.
void SlowestFrameOfReport(benchmark::State& bench) {
    DescribeAll();
    Log::SetErrorsOnly(true);
    SRPEngine::isAutoUpdate = false;
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    ReportHost host;
    WebGLProfiles::OpenProfile();
    // Answers at once with 0 in place of a real battery.
    WebGLProfiles::SetSystemBatteryAsyncAction([](const Callback<void(int)>& callback) { callback(0); });
    WebGLProfiles::GetProfile<WebGLGLRenderInfoProfile>().SetProfileGLRenderInfoAction([] {}, [] {});
    for (const auto& profile : WebGLProfiles::profileList)
        // The frame debugger needs a host page.
        if (profile.get() != &WebGLProfiles::GetProfile<WebGLFrameDebugProfile>()) profile->Start();
    WebGLProfiles::OnLoadSceneBegin("isle");
    WebGLProfiles::OnLoadSceneEnd("isle");
    // Plays the hour as fast as the machine can, since the clock takes its steps from the list.
    for (const float time : MakeFrameTimes()) {
        Clock::SetStep(time);
        RunFrame();
    }
    for (auto _ : bench) {
        double slowest = 0;
        // Times a call together with the frame after it, so work that the call leaves for that
        // frame counts as well.
        const auto measure = [&](auto call) {
            const Stopwatch watch;
            call();
            RunFrame();
            slowest = std::max(slowest, static_cast<double>(watch.GetSeconds()));
        };
        measure(&WebGLGenerateReports::OnClickGenerateReporstBtn);
        // Runs until the upload of the title report is pending. IsAsked comes first, as there may
        // be no last upload to look at yet.
        while (!host.IsAsked() || host.uploads.back().fileName != "title_reports.txt")
            measure([&] {
                // At most one answer per frame spreads the follow-up work as far as possible.
                if (host.IsAsked()) host.AnswerOne();
            });
        // Answers the last upload outside the measurement, so that the next iteration does not
        // start with it pending.
        host.Answer();
        bench.SetIterationTime(slowest);
    }
    WebGLProfiles::OnGameStop();
    SRPEngine::DisposeEngine();
    // The step is shared by the whole process and would otherwise stay at the last random time.
    Clock::SetStep(0);
}
BENCHMARK(SlowestFrameOfReport)->Unit(benchmark::kMillisecond)->UseManualTime();

}    // namespace
}    // namespace client
