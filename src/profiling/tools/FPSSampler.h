#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Component.h"
#include "profiling/tools/FrameRate.h"

namespace client {

/// Tells the scripts how many frames a second there were, over a long time:
///     GameRoot.Instance:GetFPSSampler().FPSEvent:AddListener(function(framesPerSecond) ... end)
/// The first answer comes from the first frame alone.
class FPSSampler final : public Component {
public:
    static void Describe();

    Event<int> FPSEvent;
    float samplePeriod = 60;            // seconds
    float thresholdDeltaTime = 0.1f;    // a longer frame, such as one of loading, counts as this

    void OnFrame() override;

private:
    float sampleTimeLeft = 0;
    FrameRate frameRate;
};

}    // namespace client
