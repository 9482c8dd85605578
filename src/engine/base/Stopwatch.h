#pragma once

#include <chrono>
#include <cstdint>

namespace engine {

/// Measures durations. It always uses real time, even while `Clock` is set manually and does not advance within a frame.
///     Stopwatch watch;
///     Work();
///     const float seconds = watch.GetSeconds();
class Stopwatch {
public:
    static constexpr std::int64_t frequency = 1'000'000;    // ticks a second

    void Restart() { start = Time::now(); }
    /// Since construction or the last restart. 32 bits would overflow after 36 minutes.
    std::int64_t GetTicks() const {
        return std::chrono::duration_cast<std::chrono::duration<std::int64_t, std::ratio<1, frequency>>>(Time::now() - start)
            .count();
    }
    float GetSeconds() const { return std::chrono::duration<float>(Time::now() - start).count(); }

private:
    using Time = std::chrono::steady_clock;
    Time::time_point start = Time::now();
};

}    // namespace engine
