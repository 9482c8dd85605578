#pragma once

#include <vector>

#include "engine/base/Color.h"

namespace engine {

/// A value over time. It is smooth between its keys, and constant before the first and after the last one.
struct Curve {
    struct Key {
        float time = 0, value = 0;
        float in = 0, out = 0;    // slopes before and after the key
        friend bool operator==(const Key&, const Key&) = default;
    };
    std::vector<Key> keys;    // sorted by time

    float At(float time) const;
    /// A straight line.
    static Curve Line(float fromTime, float from, float toTime, float to);
    friend bool operator==(const Curve&, const Curve&) = default;
};

/// A colour over time. Colour and alpha have separate keys, with linear interpolation.
struct Gradient {
    struct ColorKey {
        float time = 0;
        Color color = white;
        friend bool operator==(const ColorKey&, const ColorKey&) = default;
    };
    struct AlphaKey {
        float time = 0, alpha = 1;
        friend bool operator==(const AlphaKey&, const AlphaKey&) = default;
    };
    std::vector<ColorKey> colors;
    std::vector<AlphaKey> alphas;

    Color At(float time) const;
    friend bool operator==(const Gradient&, const Gradient&) = default;
};

}    // namespace engine
