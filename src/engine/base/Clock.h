#pragma once

namespace engine {

/// The one clock of the program. All times, delays and time-outs come from here, so a test or `--step` can hand in
/// time instead of waiting for it. Main thread, but for `Seconds`.
class Clock {
public:
    /// Seconds since the program started, read now.
    static double Seconds();

    /// Makes every frame take this long, and `Seconds` stand still in between; 0 returns to real time.
    static void SetStep(double seconds);
    static double GetStep();
    /// Moves handed-in time on by hand.
    static void Advance(double seconds);

    /// Starts the next frame: what the functions below answer stays the same until then.
    static void BeginFrame();
    static int FrameCount();
    /// Seconds since the program started, as the frame began.
    static float RealTime();
    /// Length of the last frame as the game sees it, which is never longer than a third of a second; and without the scale.
    static float FrameTime();
    static float UnscaledFrameTime();
    /// For those that measure frames: `FrameTime` without that limit.
    static float MeasuredFrameTime();
    /// Sum of all scaled frame times.
    static float GameTime();

    static float GetScale();
    static void SetScale(float scale);

    /// Step of everything that moves at a fixed rate.
    static constexpr float fixedStep = 0.02f;
};

}    // namespace engine
