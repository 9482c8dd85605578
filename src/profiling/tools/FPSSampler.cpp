#include "profiling/tools/FPSSampler.h"

#include <algorithm>
#include <cmath>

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
    if (isPaused) return;
    const float seconds = std::min(Clock::UnscaledFrameTime(), thresholdDeltaTime);
    sampleTimeLeft -= seconds;
    frameRate.Add(seconds);
    if (sampleTimeLeft > 0) return;
    sampleTimeLeft = samplePeriod;
    FPSEvent.Invoke(RoundToInt(static_cast<float>(frameRate.Take())));
}

}    // namespace client
