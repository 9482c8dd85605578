#pragma once

#include <cmath>
#include <concepts>
#include <cstring>

#include "engine/base/Color.h"

namespace engine {

/// How many numbers a value has; 0 for what is none: texts, references, enumerations, records.
template <class T>
inline constexpr int countOfNumbers = std::floating_point<T> || std::same_as<T, bool> || std::same_as<T, int> ? 1
                                      : std::same_as<T, Vector2>                                              ? 2
                                      : std::same_as<T, Vector3>                                              ? 3
                                      : std::same_as<T, Vector4> || std::same_as<T, Quaternion> || std::same_as<T, Color> ? 4
                                                                                                                          : 0;

/// A value as a row of numbers, and back. A switch is on from 0.5.
template <class T>
void ToNumbers(const T& value, float* numbers) {
    if constexpr (countOfNumbers<T> == 1)
        *numbers = static_cast<float>(value);
    else
        std::memcpy(numbers, &value, countOfNumbers<T> * sizeof(float));
}
template <class T>
T FromNumbers(const float* numbers) {
    if constexpr (std::same_as<T, bool>) return *numbers >= 0.5f;
    if constexpr (std::same_as<T, int>) return TruncateToInt(std::floor(*numbers + 0.5));
    if constexpr (std::floating_point<T>) return *numbers;
    T value;
    std::memcpy(static_cast<void*>(&value), numbers, sizeof(T));
    return value;
}

}    // namespace engine
