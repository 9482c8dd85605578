#pragma once

#include <span>

#include "core/Client.h"
#include "engine/graphics/shading/PropertySheet.h"

namespace client {

/// The ambient light for copies that are drawn with one call.
struct LightProbeUtility {
    /// Writes one entry for each position into the lists "_SHAr", "_SHAg", "_SHAb", "_SHBr", "_SHBg", "_SHBb" and "_SHC". For a
    /// surface with the normal n, the red light is
    ///     dot(_SHAr, vec4(n, 1)) + dot(_SHBr, n.xyzz * n.yzzx) + _SHC.r * (n.x * n.x - n.y * n.y)
    /// Scenes have a single probe, their ambient light, so all entries are the same.
    static void SampleLightProbe(std::span<const Vector3> positions, PropertyBlock& properties);
};

}    // namespace client
