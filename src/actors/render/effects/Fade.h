#pragma once

#include <algorithm>
#include <limits>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Clock.h"

namespace client {

/// The time of one fade, and whom to tell of its end.
class Fade {
public:
    void Start(float seconds, const Callback<void()>& complete) {
        // No time, or none that can be counted: the end comes with the next step.
        left = total = seconds > 0 ? std::min(seconds, std::numeric_limits<float>::max()) : 0;
        callback = complete;
    }
    bool IsRunning() const { return total != -1; }
    /// The part that is still to come, from 1 to 0.
    float GetLeft() const { return total > 0 ? left / total : 0; }
    /// Takes the frame's time away. False when that was the last step, which has shown the end.
    bool Advance() { return (left -= Clock::FrameTime()) >= 0; }
    /// The callback may start the next fade.
    void End() {
        if (const Callback<void()> complete = std::exchange(*this, Fade()).callback) complete();
    }

private:
    float left = -1, total = -1;    // seconds
    Callback<void()> callback;
};

}    // namespace client
