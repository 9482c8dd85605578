#include "engine/base/Clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>

namespace engine {
namespace {

const std::chrono::steady_clock::time_point processStart = std::chrono::steady_clock::now();

struct ClockState {
    double step = 0;
    std::atomic<bool> isManual = false;
    std::atomic<double> manualTime = 0;
    int frameCount = 0;
    double realTime = 0;
    double gameTime = 0;
    float frameTime = 0, wholeFrameTime = 0;    // limited to `longestFrame`, and unlimited
    float scale = 1;
};

ClockState state;

// After a stop in a debugger or a sleep of the device, the game must not jump ahead.
constexpr float longestFrame = 1.0f / 3.0f;
// Without a limit the game time could become infinite, and would stay so.
constexpr float highestScale = 100;

// Manual time starts at a multiple of 1/64 s, which a float holds exactly. Otherwise its sums would be rounded differently in
// each run.
void StartManualTime() {
    if (!state.isManual) state.manualTime = std::ceil(Clock::Seconds() * 64) / 64;
    state.isManual = true;
}

}    // namespace

double Clock::Seconds() {
    if (state.isManual) return state.manualTime;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - processStart).count();
}

void Clock::SetStep(double seconds) {
    if (seconds > 0)
        StartManualTime();
    else
        state.isManual = false;
    state.step = seconds;
}

double Clock::GetStep() { return state.step; }

void Clock::Advance(double seconds) {
    StartManualTime();
    state.manualTime = state.manualTime + seconds;
}

void Clock::BeginFrame() {
    if (state.step > 0) state.manualTime = state.manualTime + state.step;
    const double now = Seconds();
    const float length = state.frameCount == 0 ? 0.0f : static_cast<float>(now - state.realTime);
    state.wholeFrameTime = state.step > 0 ? static_cast<float>(state.step) : std::max(length, 0.0f);
    state.frameTime = state.step > 0 ? state.wholeFrameTime : std::min(state.wholeFrameTime, longestFrame);
    state.realTime = now;
    state.gameTime += state.frameTime * state.scale;
    ++state.frameCount;
}

int Clock::FrameCount() { return state.frameCount; }
float Clock::RealTime() { return static_cast<float>(state.realTime); }
float Clock::FrameTime() { return state.frameTime * state.scale; }
float Clock::UnscaledFrameTime() { return state.frameTime; }
float Clock::MeasuredFrameTime() { return state.wholeFrameTime * state.scale; }
float Clock::GameTime() { return static_cast<float>(state.gameTime); }
float Clock::GetScale() { return state.scale; }
void Clock::SetScale(float scale) { state.scale = std::min(std::max(0.0f, scale), highestScale); }

}    // namespace engine
