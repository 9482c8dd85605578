#pragma once

namespace engine {

/// The clock of the whole program. All times, delays and time-outs use it, so tests and `--step` can set the time instead of
/// waiting. Main thread only, except for `Seconds`.
class Clock {
public:
    /// The current number of seconds since the program started.
    static double Seconds();

    /// Makes every frame take this long; between frames `Seconds` does not advance. 0 returns to real time.
    static void SetStep(double seconds);
    static double GetStep();
    /// Switches to manual time if necessary, and advances it.
    static void Advance(double seconds);

    /// Starts the next frame. The values of the functions below stay the same until the next call.
    static void BeginFrame();
    static int FrameCount();
    /// Seconds from the start of the program to the start of the frame.
    static float RealTime();
    /// Length of the last frame, with and without the time scale. In real time it is limited to a third of a second.
    static float FrameTime();
    static float UnscaledFrameTime();
    /// For measurements: `FrameTime` without the limit.
    static float MeasuredFrameTime();
    /// Sum of all scaled frame times.
    static float GameTime();

    static float GetScale();
    static void SetScale(float scale);

    /// Step length of everything that is updated at a fixed rate.
    static constexpr float fixedStep = 0.02f;
};

}    // namespace engine
