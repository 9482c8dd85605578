#pragma once

#include <vector>

#include "core/Client.h"

namespace client {

/// How long the frames of the last hour took, at 60 a second.
class FrameTimes {
public:
    /// Takes the memory for all of them, so that no frame pays for it later.
    void Reserve() { frameList.reserve(maxFrameSaveCount + 1); }
    void Add(float seconds);
    void Clear();

    /// -1 without frames, here and below.
    float GetAverageFps() const;
    /// The rate of the slowest part of the frames: 0.01 for the slowest of each hundred.
    float GetLowFps(float percent) const;

private:
    static constexpr std::size_t maxFrameSaveCount = 216000;

    std::vector<float> frameList;
    std::size_t curFramePointer = 0;    // where the next one goes
    double totalFrameCost = 0;          // a float would drift away within the hour
};

}    // namespace client
