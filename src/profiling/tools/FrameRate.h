#pragma once

#include <utility>

#include "core/Client.h"

namespace client {

/// Counts frames and the time that they take.
class FrameRate {
public:
    void Add(float frameTime) {
        ++frames;
        seconds += frameTime;
    }
    int GetFrames() const { return frames; }
    float GetSeconds() const { return seconds; }
    /// Frames a second since the last call, or 0 when no time has passed.
    double Take() {
        const FrameRate last = std::exchange(*this, {});
        return last.seconds > 0 ? last.frames / static_cast<double>(last.seconds) : 0;
    }

private:
    int frames = 0;
    float seconds = 0;
};

}    // namespace client
