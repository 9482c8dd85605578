// The sample game starts over: from the isle until the login screen stands again. The time in which the client only waits for
// the server does not count.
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
    Game game(72, 128, 1.0 / 60);    // small, or the figure would tell how fast the machine fills pixels in software
    game.EnterIsle();                // from now on all files are on the disk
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
