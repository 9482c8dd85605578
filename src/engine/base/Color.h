#pragma once

#include <cstdint>

#include "engine/base/Maths.h"

namespace engine {

/// Red, green, blue and alpha. All stored colours are gamma-encoded.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    Vector4 ToVector() const { return {r, g, b, a}; }
    friend Color operator*(Color c, float factor) { return {c.r * factor, c.g * factor, c.b * factor, c.a * factor}; }
    friend Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
    friend bool operator==(const Color&, const Color&) = default;
    static Color Mix(Color from, Color to, float part);
};

inline constexpr Color white{1, 1, 1, 1};
inline constexpr Color black{0, 0, 0, 1};
inline constexpr Color clear{0, 0, 0, 0};

/// A colour with one byte for each channel, as used in meshes and textures.
struct Color32 {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    Color32() = default;
    Color32(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    /// Clamps each channel to 0 to 1 and rounds it to the nearest step, halves to the even one.
    Color32(const Color& color);
    Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    friend bool operator==(const Color32&, const Color32&) = default;
};

/// Conversions between sRGB and linear colours, with the exact sRGB curve. Alpha stays unchanged.
Color ToLinear(Color color);
Color ToGamma(Color color);

}    // namespace engine
