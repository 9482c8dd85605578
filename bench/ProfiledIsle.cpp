// A frame of the isle while the profiles that start with the game record it, next to one without profile mode. The driver
// draws nothing, so this is the client's own work.
#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "profiling/WebGLProfiles.h"
#include "support/Game.h"

namespace client {
namespace {

/// The work of all threads: other programs on this machine can't change that much.
double TimeOf(Game& game) {
    const std::clock_t start = std::clock();
    game.RunFrame();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

void Report(const char* name, std::vector<double> times) {
    std::sort(times.begin(), times.end());
    benchmark::RegisterBenchmark(name,
                                 [seconds = times[times.size() / 2]](benchmark::State& bench) {
                                     for (auto _ : bench) bench.SetIterationTime(seconds);
                                 })
        ->UseManualTime()
        ->Unit(benchmark::kMicrosecond);
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    ::setenv("GALLIUM_NOOP", "1", 1);
    ::setenv("GALLIUM_THREAD", "0", 1);
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0.02, {{"useProfile", true}});
    std::vector<WebGLBaseProfile*> running;
    for (const auto& profile : WebGLProfiles::profileList)
        if (profile->IsOpen()) running.push_back(profile.get());
    if (running.size() < 15) throw std::runtime_error("The profiles did not start with the game");
    game.EnterIsle();

    // In turns: when the machine changes its pace, both feel it.
    std::vector<double> times[2];
    for (int turn = 0; turn < 40; ++turn) {
        const bool isOn = turn % 2 != 0;
        WebGLProfiles::isOpen = true;
        for (WebGLBaseProfile* profile : running) isOn ? profile->Start() : profile->Stop({});
        for (int frame = 0; frame < 10; ++frame) game.RunFrame();    // some reports take a while
        WebGLProfiles::isOpen = isOn;
        for (int frame = 0; frame < 50; ++frame) times[isOn].push_back(TimeOf(game));
    }
    Report("FrameOfTheIsle/profiled", times[1]);
    Report("FrameOfTheIsle/plain", times[0]);
    benchmark::RunSpecifiedBenchmarks();
}
