#pragma once

#include <algorithm>
#include <limits>

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/base/Clock.h"

namespace client {

/// The timer of one fade, with a callback for its end.
class Fade {
public:
    void Start(float seconds, const Callback<void()>& complete) {
        // Zero, negative, infinite and NaN times are made finite; without any time the fade ends with the next step.
        left = total = seconds > 0 ? std::min(seconds, std::numeric_limits<float>::max()) : 0;
        callback = complete;
    }
    bool IsRunning() const { return total != -1; }
    /// The remaining part, from 1 to 0.
    float GetLeft() const { return total > 0 ? left / total : 0; }
    /// Subtracts the frame time. Returns false when the time has run out.
    bool Advance() { return (left -= Clock::FrameTime()) >= 0; }
    /// Calls the callback, which may start the next fade.
    void End() {
        if (const Callback<void()> complete = std::exchange(*this, Fade()).callback) complete();
    }

private:
    float left = -1, total = -1;    // seconds
    Callback<void()> callback;
};

}    // namespace client
