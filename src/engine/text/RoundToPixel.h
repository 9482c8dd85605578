#pragma once

#include <cmath>

namespace engine {

/// Rounds a place on the screen to a whole pixel. Centred elements often lie half-way between two pixels. There, tiny errors from
/// earlier moves and sizes must not decide, or the same screen would look different each time.
inline float RoundToPixel(float place) {
    constexpr float half = 0.51f;
    return std::copysign(std::floor(std::abs(place) + half), place);
}

}    // namespace engine
