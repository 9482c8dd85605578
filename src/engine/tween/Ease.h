#pragma once

#include "engine/base/Callback.h"

namespace engine {

/// How a value gets from its start to its end. "In" begins slowly, "Out" ends slowly. Each family has its three members
/// in this order, and scripts know the numbers.
// clang-format off
enum class Ease {
    Default,    // that of the `TweenManager`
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
    Blink, InBlink, OutBlink, InOutBlink,    // jumps to and fro and ends at the end; the amplitude is the number of times
    Jump,                                    // at the end at once
    Custom,                                  // a function of the caller
};
// clang-format on

/// (time, duration, overshoot or amplitude, period) -> 0 at the start, 1 at the end
using EaseFunction = Callback<float(float, float, float, float), struct EaseFunctionTag>;

/// How far the value has come when `part` of the time has passed, both from 0 to 1 (elastic ones and "Back" go beyond).
/// An amplitude or period of 0 stands for the usual one; the period is a part of the whole time.
float ApplyEase(Ease ease, float part, float amplitude = 0, float period = 0);

}    // namespace engine
