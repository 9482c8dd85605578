#pragma once

#include <algorithm>
#include <ctime>
#include <string>
#include <vector>

#include "Game.h"

namespace client {

using Times = std::vector<double>;    // frame times in seconds

/// The processor time of all threads in one frame. Unlike real time, it hardly depends on other programs.
inline double TimeOf(Game& game) {
    const std::clock_t start = std::clock();
    game.RunFrame();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

/// A quantile of the times: 0.5 gives the median, 1 the slowest frame.
inline double PartOf(Times times, double part) {
    std::sort(times.begin(), times.end());
    return times[static_cast<std::size_t>(part * static_cast<double>(times.size() - 1))];
}

/// Adds a result that is already measured to the benchmark's output.
inline void Report(const std::string& name, double seconds) {
    benchmark::RegisterBenchmark(name.c_str(),
                                 [seconds](benchmark::State& bench) {
                                     for (auto _ : bench) bench.SetIterationTime(seconds);
                                 })
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
}

}    // namespace client
