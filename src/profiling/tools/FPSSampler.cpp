#include "profiling/tools/FPSSampler.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void FPSSampler::Describe() {
    Description<FPSSampler>("FPSSampler")
        .Base<Component>()
        .OnePerObject()
        .Part("FPSEvent", &FPSSampler::FPSEvent)
        .Field("SamplePeriod", &FPSSampler::samplePeriod)
        .Field("ThresholdDeltaTime", &FPSSampler::thresholdDeltaTime);
}

void FPSSampler::OnFrame() {
    // The frame time is that of the last frame, which may have been the last one of the minimised window.
    const bool isPaused = FrameCalls::IsPaused();
    if (std::exchange(wasPaused, isPaused) || isPaused) return;
    const float seconds = std::min(Clock::UnscaledFrameTime(), thresholdDeltaTime);
    sampleTimeLeft -= seconds;
    frameRate.Add(seconds);
    if (sampleTimeLeft > 0) return;
    sampleTimeLeft = samplePeriod;
    FPSEvent.Invoke(RoundToInt(static_cast<float>(frameRate.Take())));
}

}    // namespace client
