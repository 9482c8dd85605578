#include "profiling/timing/FrameTimes.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace client {

void FrameTimes::Add(float seconds) {
    if (curFramePointer > maxFrameSaveCount) curFramePointer = 0;
    if (curFramePointer == frameList.size()) frameList.push_back(0);
    totalFrameCost += static_cast<double>(seconds) - frameList[curFramePointer];
    frameList[curFramePointer++] = seconds;
}

void FrameTimes::Clear() {
    frameList.clear();
    curFramePointer = 0;
    totalFrameCost = 0;
}

float FrameTimes::GetAverageFps() const {
    if (totalFrameCost <= 0) return -1;
    return static_cast<float>(static_cast<double>(frameList.size()) / totalFrameCost);
}

float FrameTimes::GetLowFps(float percent) const {
    const auto count = static_cast<std::ptrdiff_t>(static_cast<float>(frameList.size()) * percent);
    if (count <= 0) return -1;
    std::vector<float> slowest = frameList;
    std::nth_element(slowest.begin(), slowest.begin() + count - 1, slowest.end(), std::greater<>());
    const double sum = std::accumulate(slowest.begin(), slowest.begin() + count, 0.0);
    return sum > 0 ? static_cast<float>(static_cast<double>(count) / sum) : -1;
}

}    // namespace client
