#pragma once

#include "engine/base/Callback.h"

namespace engine {

/// How a value gets from its start to its end. "In" begins slowly, "Out" ends slowly. The order must stay: `ApplyEase` relies on
/// it, and scripts use the numbers.
// clang-format off
enum class Ease {
    Default,    // `TweenManager::defaultEase`
    Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InElastic, OutElastic, InOutElastic,
    InBack, OutBack, InOutBack,
    InBounce, OutBounce, InOutBounce,
    Blink, InBlink, OutBlink, InOutBlink,    // switches between start and end; the amplitude is the number of blinks
    Jump,                                    // to the end at once
    Custom,                                  // the caller's `EaseFunction`
};
// clang-format on

/// (time, duration, overshoot or amplitude, period) -> 0 at the start, 1 at the end
using EaseFunction = Callback<float(float, float, float, float), struct EaseFunctionTag>;

/// How far the value has come when `part` of the time has passed, both from 0 to 1 ("Elastic" and "Back" go beyond). An amplitude
/// or period of 0 means the default. The period is a fraction of the whole time.
float ApplyEase(Ease ease, float part, float amplitude = 0, float period = 0);

}    // namespace engine
