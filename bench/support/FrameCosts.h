#pragma once

#include <algorithm>
#include <ctime>
#include <string>
#include <vector>

#include "Game.h"

namespace client {

using Times = std::vector<double>;    // of frames, in seconds

/// The work of all threads: other programs on this machine can't change that much.
inline double TimeOf(Game& game) {
    const std::clock_t start = std::clock();
    game.RunFrame();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

/// 0.5 for the middle one, 1 for the slowest.
inline double PartOf(Times times, double part) {
    std::sort(times.begin(), times.end());
    return times[static_cast<std::size_t>(part * static_cast<double>(times.size() - 1))];
}

/// A figure that has been measured already.
inline void Report(const std::string& name, double seconds) {
    benchmark::RegisterBenchmark(name.c_str(),
                                 [seconds](benchmark::State& bench) {
                                     for (auto _ : bench) bench.SetIterationTime(seconds);
                                 })
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
}

}    // namespace client
