#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"
#include "engine/object/FrameCalls.h"
#include "profiling/tools/FrameRate.h"

namespace client {

/// Tells the scripts the average frame rate over a long period:
///     GameRoot.Instance:GetFPSSampler().FPSEvent:AddListener(function(framesPerSecond) ... end)
/// The first value covers only the first frame. Frames of a minimised window don't count, because the client draws few of them.
class FPSSampler final : public Component {
public:
    static void Describe();

    Event<int> FPSEvent;
    float samplePeriod = 60;            // seconds
    float thresholdDeltaTime = 0.1f;    // longer frames, for example while loading, count as this

    void OnFrame() override;

private:
    bool wasPaused = FrameCalls::IsPaused();    // in the last frame
    float sampleTimeLeft = 0;
    FrameRate frameRate;
};

}    // namespace client
