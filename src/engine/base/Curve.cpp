#include "engine/base/Curve.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// The keys before and after a time, and the time's position between them. Outside the first and last key, both are the same.
template <class Key>
struct Between {
    const Key* from;
    const Key* to;
    float part;
};

template <class Key>
Between<Key> Around(const std::vector<Key>& keys, float time) {
    if (!(time > keys.front().time)) return {&keys.front(), &keys.front(), 0};    // also true for NaN
    if (time >= keys.back().time) return {&keys.back(), &keys.back(), 0};
    const auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    const Key& to = *next;
    const Key& from = *(next - 1);
    return {&from, &to, (time - from.time) / (to.time - from.time)};
}

}    // namespace

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    const auto [from, to, t] = Around(keys, time);
    if (from == to) return from->value;
    if (std::isinf(from->out) || std::isinf(to->in)) return from->value;    // a step
    const float length = to->time - from->time;
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from->value + (t3 - 2 * t2 + t) * length * from->out + (3 * t2 - 2 * t3) * to->value +
           (t3 - t2) * length * to->in;
}

Curve Curve::Line(float fromTime, float from, float toTime, float to) {
    const float slope = toTime == fromTime ? 0 : (to - from) / (toTime - fromTime);
    return {{{fromTime, from, slope, slope}, {toTime, to, slope, slope}}};
}

Color Gradient::At(float time) const {
    Color color = white;
    if (!colors.empty()) {
        const auto [from, to, part] = Around(colors, time);
        color = Color::Mix(from->color, to->color, part);
    }
    color.a = 1;
    if (!alphas.empty()) {
        const auto [from, to, part] = Around(alphas, time);
        color.a = Lerp(from->alpha, to->alpha, part);
    }
    return color;
}

}    // namespace engine
