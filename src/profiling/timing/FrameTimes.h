#pragma once

#include <vector>

#include "core/Client.h"

namespace client {

/// The durations of the frames of the last hour, at 60 frames a second.
class FrameTimes {
public:
    /// Allocates the memory for all frames, so that no frame has to do it later.
    void Reserve() { frameList.reserve(maxFrameSaveCount + 1); }
    void Add(float seconds);
    void Clear();

    /// -1 without frames, here and below.
    float GetAverageFps() const;
    /// The frame rate of the slowest frames. `percent` is their share: 0.01 for the slowest 1%.
    float GetLowFps(float percent) const;

private:
    static constexpr std::size_t maxFrameSaveCount = 216000;

    std::vector<float> frameList;
    std::size_t curFramePointer = 0;    // the index of the next frame
    double totalFrameCost = 0;          // a float would lose precision within the hour
};

}    // namespace client
