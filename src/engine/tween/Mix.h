#pragma once

#include <cmath>
#include <concepts>
#include <limits>
#include <string>

#include "engine/base/Color.h"
#include "engine/base/Maths.h"

namespace engine {

/// Interpolates between two values: `from` at 0, exactly `to` at 1. Parts below 0 or above 1 extrapolate.
template <std::floating_point T>
T Mix(T from, T to, float part) {
    return from * (1 - part) + to * part;
}
/// Rounded to the nearest integer, and clamped to the range of T.
template <std::integral T>
T Mix(T from, T to, float part) {
    using Wide = long double;    // exact for every 64-bit integer
    const Wide mixed = std::round(static_cast<Wide>(from) + (static_cast<Wide>(to) - static_cast<Wide>(from)) * part);
    if (mixed <= static_cast<Wide>(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
    if (mixed >= static_cast<Wide>(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
    return static_cast<T>(mixed);
}
inline Vector2 Mix(Vector2 from, Vector2 to, float part) { return from * (1 - part) + to * part; }
inline Vector3 Mix(Vector3 from, Vector3 to, float part) { return from * (1 - part) + to * part; }
inline Vector4 Mix(Vector4 from, Vector4 to, float part) { return from * (1 - part) + to * part; }
Quaternion Mix(Quaternion from, Quaternion to, float part);
Color Mix(Color from, Color to, float part);
Rectangle Mix(const Rectangle& from, const Rectangle& to, float part);
RectangleOffset Mix(const RectangleOffset& from, const RectangleOffset& to, float part);
/// Shows the second text letter by letter. Tags are complete from the beginning; words in brackets ("[smile]") appear at once.
std::string Mix(const std::string& from, const std::string& to, float part);

}    // namespace engine
