#pragma once

#include <cstdint>
#include <optional>

#include "engine/graphics/device/NameId.h"

namespace engine {

// Materials store these values in their properties.
enum class CompareFunction : std::uint8_t { Off, Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum class BlendFactor : std::uint8_t {
    Zero,
    One,
    DestinationColor,
    SourceColor,
    OneMinusDestinationColor,
    SourceAlpha,
    OneMinusSourceColor,
    DestinationAlpha,
    OneMinusDestinationAlpha,
    SourceAlphaSaturate,
    OneMinusSourceAlpha
};
enum class BlendOperation : std::uint8_t { Add, Subtract, ReverseSubtract, Minimum, Maximum };
enum class CullMode : std::uint8_t { Off, Front, Back };
enum class StencilOperation : std::uint8_t {
    Keep,
    Zero,
    Replace,
    IncreaseHeld,
    DecreaseHeld,
    Invert,
    IncreaseAround,
    DecreaseAround
};

/// A value in the state of a pass: fixed, or taken from a property of the material.
struct StateValue {
    std::uint8_t value = 0;
    PropertyId property;
};

/// The state that a pass sets on the GPU besides its program.
struct RenderState {
    StateValue cull{2}, depthTest{4}, depthWrite{1}, colorMask{15};
    StateValue sourceBlend{1}, destinationBlend{0}, sourceAlphaBlend{1}, destinationAlphaBlend{0}, blendOperation{0};
    StateValue stencil{0}, stencilCompare{8}, stencilPass{0}, stencilFail{0}, stencilDepthFail{0};
    StateValue stencilReadMask{255}, stencilWriteMask{255};
    float depthBias = 0, slopeDepthBias = 0;
};

/// Overrides parts of the state for everything that one call draws.
struct StateOverride {
    std::optional<bool> depthWrite;
    std::optional<CompareFunction> depthTest;
};

}    // namespace engine
