/*
 * Calculates how far a value has come at a given part of the time. `ApplyEase` settles the end and
 * the jump first, then splits an ease of the regular families into family and member, so that
 * `EaseIn` needs just one curve per family. Blinks run on a pace that comes from a second call of
 * `ApplyEase`.
 */
#include "engine/tween/Ease.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Maths.h"

namespace engine {
namespace {

float BounceOut(float t) {
    // Four arcs of the same steepness, each lower than the one before.
    constexpr float steepness = 7.5625f, width = 2.75f;
    // The first arc whose end lies beyond t is used: 0.5 is past 1 / 2.75 = 0.364 but before
    // 0.727, so the second gives about 0.766.
    for (const auto& [end, middle, height] : {std::array{1.0f, 0.0f, 0.0f}, {2.0f, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}})
        if (t < end / width) return steepness * (t - middle / width) * (t - middle / width) + height;
    return steepness * (t - 2.625f / width) * (t - 2.625f / width) + 0.984375f;
}

/// The "In" member of each family, which begins slowly. The other two members are calculated from it.
float EaseIn(Ease family, float t, float amplitude, float period) {
    switch (family) {
        case Ease::InSine:
            return 1 - std::cos(t * pi / 2);
        case Ease::InQuad:
            return t * t;
        case Ease::InCubic:
            return t * t * t;
        case Ease::InQuart:
            return t * t * t * t;
        case Ease::InQuint:
            return t * t * t * t * t;
        case Ease::InExpo:
            return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case Ease::InCirc:
            return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
        case Ease::InElastic: {
            const float height = std::max(1.0f, amplitude);
            const float wave = period > 0 ? period : 0.3f;
            // Shifts the wave so that the result is exactly 1 at t = 1. `asin` needs the height to
            // be at least 1.
            const float shift = std::asin(1 / height) * wave / (2 * pi);
            return t <= 0 ? 0 : -height * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * 2 * pi / wave);
        }
        case Ease::InBack: {
            const float overshoot = amplitude > 0 ? amplitude : 1.70158f;    // goes back by a tenth of the way
            return t * t * ((overshoot + 1) * t - overshoot);
        }
        case Ease::InBounce:
            return 1 - BounceOut(1 - t);
        default:
            return t;
    }
}

}    // namespace

float ApplyEase(Ease ease, float part, float amplitude, float period) {
    if (part >= 1) return 1;
    if (ease == Ease::Jump) return 1;
    if (ease >= Ease::InSine && ease <= Ease::InOutBounce) {
        // `OutQuad` is 4 behind `InSine`: 4 % 3 = 1 makes it an "Out", and one step back is
        // `InQuad`. At 0.25 it gives 1 - 0.75 * 0.75 = 0.4375.
        const int member = (static_cast<int>(ease) - static_cast<int>(Ease::InSine)) % 3;
        const Ease family = static_cast<Ease>(static_cast<int>(ease) - member);
        if (member == 0) return EaseIn(family, part, amplitude, period);
        if (member == 1) return 1 - EaseIn(family, 1 - part, amplitude, period);
        return part < 0.5f ? EaseIn(family, 2 * part, amplitude, period) / 2
                           : 1 - EaseIn(family, 2 - 2 * part, amplitude, period) / 2;
    }
    if (ease >= Ease::Blink && ease <= Ease::InOutBlink) {
        constexpr Ease pace[] = {Ease::Linear, Ease::InQuad, Ease::OutQuad, Ease::InOutQuad};
        const int times = std::max(1, RoundToInt(amplitude > 0 ? amplitude : 5));
        const float moved = ApplyEase(pace[static_cast<int>(ease) - static_cast<int>(Ease::Blink)], part);
        // Each blink has two halves, start then end. With 5 blinks, 0.35 gives 3.5, cut to 3,
        // which is odd and shows the end.
        return TruncateToInt(moved * 2 * static_cast<float>(times)) % 2 == 0 ? 0.0f : 1.0f;
    }
    // `Default` and `Custom` also end up here and are treated as linear.
    return part;
}

}    // namespace engine
