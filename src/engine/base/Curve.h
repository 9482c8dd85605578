#pragma once

#include <vector>

#include "engine/base/Color.h"

namespace engine {

/// A value over time, smooth between its keys and constant outside them.
struct Curve {
    struct Key {
        float time = 0, value = 0;
        float in = 0, out = 0;    // slopes before and behind the key
        friend bool operator==(const Key&, const Key&) = default;
    };
    std::vector<Key> keys;    // in the order of time

    float At(float time) const;
    /// A straight line.
    static Curve Line(float fromTime, float from, float toTime, float to);
    friend bool operator==(const Curve&, const Curve&) = default;
};

/// A colour over time: colours and opacities have keys of their own, with straight lines between them.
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
