#pragma once

#include <cmath>
#include <concepts>
#include <cstring>

#include "engine/base/Color.h"

namespace engine {

/// A value that consists of one to four numbers; not a text, reference, enumeration or record.
template <class T>
concept HasNumbers = std::floating_point<T> || std::same_as<T, bool> || std::same_as<T, int> || std::same_as<T, Vector2> ||
    std::same_as<T, Vector3> || std::same_as<T, Vector4> || std::same_as<T, Quaternion> || std::same_as<T, Color>;

template <class T>
inline constexpr int countOfNumbers = 0;
template <HasNumbers T>
inline constexpr int countOfNumbers<T> = std::is_arithmetic_v<T> ? 1 : sizeof(T) / sizeof(float);

/// Converts a value to a row of numbers, and back. A boolean is true from 0.5.
template <class T>
void ToNumbers(const T& value, float* numbers) {
    if constexpr (std::is_arithmetic_v<T>)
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
