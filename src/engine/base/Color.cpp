#include "engine/base/Color.h"

#include <cmath>

namespace engine {
namespace {

std::uint8_t ToByte(float value) { return static_cast<std::uint8_t>(std::nearbyint(Clamp01(value) * 255.0f)); }

float ToLinear(float value) { return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f); }
float ToGamma(float value) { return value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1.0f / 2.4f) - 0.055f; }

}    // namespace

Color Color::Mix(Color from, Color to, float part) {
    return {Lerp(from.r, to.r, part), Lerp(from.g, to.g, part), Lerp(from.b, to.b, part), Lerp(from.a, to.a, part)};
}

Color32::Color32(const Color& color) : r(ToByte(color.r)), g(ToByte(color.g)), b(ToByte(color.b)), a(ToByte(color.a)) {}

Color ToLinear(Color color) { return {ToLinear(color.r), ToLinear(color.g), ToLinear(color.b), color.a}; }
Color ToGamma(Color color) { return {ToGamma(color.r), ToGamma(color.g), ToGamma(color.b), color.a}; }

}    // namespace engine
