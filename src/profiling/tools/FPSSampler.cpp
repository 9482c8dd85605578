#include "profiling/tools/FPSSampler.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "profiling/tools/ShowFPS.h"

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
    const float seconds = std::min(Clock::UnscaledFrameTime(), thresholdDeltaTime);
    sampleTimeLeft -= seconds;
    sampleAccumTime += seconds;
    ++sampleFrameCount;
    if (sampleTimeLeft > 0) return;
    const int rate = RoundToInt(static_cast<float>(FrameRate(sampleFrameCount, sampleAccumTime)));
    sampleAccumTime = 0;
    sampleFrameCount = 0;
    sampleTimeLeft = samplePeriod;
    FPSEvent.Invoke(rate);
}

}    // namespace client
