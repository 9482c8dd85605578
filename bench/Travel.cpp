// Somebody travels to maps whose files he does not have yet: the frames from his wish until the new map is sharp, next to those of
// standing on the slower one of the two maps. The picture is as large as a phone's.
#include <algorithm>
#include <ctime>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "scene/RSceneEngine.h"
#include "support/Game.h"

namespace client {
namespace {

using Times = std::vector<double>;    // of frames, in seconds

/// The work of all threads: other programs on this machine can't change that much.
double TimeOf(Game& game) {
    const std::clock_t start = std::clock();
    game.RunFrame();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

double PartOf(Times times, double part) {
    std::sort(times.begin(), times.end());
    return times[static_cast<std::size_t>(part * static_cast<double>(times.size() - 1))];
}

bool IsLoading() {
    return Web::CountOpen() + WebGLLoadUtility::downloadingCount + WebGLAssetPools::GetTotalPoolWaitDownloadCount() +
               WebGLAssetPools::GetTotalPoolWaitLoadCount() !=
           0;
}

/// Until the map shows and nothing has been on its way for a while.
Times Travel(Game& game, int scene, const char* thingThere) {
    GameRoot::Instance()->ExecuteGm(Format("require('travel').Ask({0}) return 'off'", scene));
    Times times;
    for (int quiet = 0; quiet < 20; quiet = IsLoading() || !RSceneEngine::GetLinkTransform(thingThere) ? 0 : quiet + 1)
        times.push_back(TimeOf(game));
    return times;
}

double MedianOfStanding(Game& game) {
    Times times;
    for (int i = 0; i < 60; ++i) times.push_back(TimeOf(game));
    return PartOf(times, 0.5);
}

void Report(const char* name, double seconds) {
    benchmark::RegisterBenchmark(name,
                                 [seconds](benchmark::State& bench) {
                                     for (auto _ : bench) bench.SetIterationTime(seconds);
                                 })

        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0);
    game.EnterIsle();
    double last = MedianOfStanding(game);
    const std::pair<int, const char*> maps[] = {{2, "to_cave"}, {3, "to_wood"}};
    for (const auto& [scene, thingThere] : maps) {
        const Times way = Travel(game, scene, thingThere);
        const double now = MedianOfStanding(game);
        const std::string name = scene == 2 ? "ToTheWood" : "ToTheCave";
        Report((name + "/most").c_str(), PartOf(way, 0.99));
        Report((name + "/slowest").c_str(), PartOf(way, 1));
        Report((name + "/standing").c_str(), std::max(last, now));
        last = now;
    }
    benchmark::RunSpecifiedBenchmarks();
}
