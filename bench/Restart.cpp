// Measures a restart of the sample game, from the isle to the login screen. The time in which the client waits for the server is
// not included.
#include "support/Game.h"

namespace client {
namespace {

void RestartFromTheIsle(benchmark::State& bench, Game& game) {
    int frames = 0;
    for (auto _ : bench) {
        bench.PauseTiming();
        game.EnterIsle();
        bench.ResumeTiming();
        frames += game.Restart(&bench);
    }
    bench.SetLabel(std::to_string(frames / bench.iterations()) + " frames");
}

void FrameOfTheLoginScreen(benchmark::State& bench, Game& game) {
    for (auto _ : bench) game.RunFrame();
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(72, 128, 1.0 / 60);    // a tiny picture, as software rendering would take most of the time
    game.EnterIsle();                // so that all files are in the disk cache
    game.Restart();
    benchmark::RegisterBenchmark("RestartFromTheIsle", RestartFromTheIsle, std::ref(game))
        ->Iterations(5)
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime();
    benchmark::RegisterBenchmark("FrameOfTheLoginScreen", FrameOfTheLoginScreen, std::ref(game))
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime();
    benchmark::RunSpecifiedBenchmarks();
}
