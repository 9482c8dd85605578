/*
 * Fits a quadratic curve in the height of the normal through three ambient colours (up, down and
 * sideways), and stores its coefficients in the layout of spherical harmonics. Only the number of
 * positions matters, not their values. The list that is filled for each property is static, so
 * calls must not overlap on several threads.
 */
#include "render/light/LightProbeUtility.h"

#include "engine/graphics/RenderSettings.h"

namespace client {

void LightProbeUtility::SampleLightProbe(std::span<const Vector3> positions, PropertyBlock& properties) {
    static const PropertyId idSHA[] = {"_SHAr", "_SHAg", "_SHAb"}, idSHB[] = {"_SHBr", "_SHBg", "_SHBb"}, idSHC = "_SHC";
    static std::vector<Vector4> entries;
    const auto write = [&](PropertyId id, const Vector4& value) {
        entries.assign(positions.size(), value);
        properties.SetVectors(id, entries);
    };
    // Ambient light depends only on the height of the normal: side + slope y + bend y², with y² = (1 - z² - (x² - y²)) / 2.
    const RenderSettings& settings = RenderSettings::Current();
    // With 1 above, 0.2 below and 0.4 at the side, slope is 0.4 and bend 0.2. The curve then gives
    // 0.4 + 0.4 + 0.2 = 1 for y = 1, and 0.2 for y = -1.
    const Vector4 above = settings.GetAmbient(up).ToVector(), below = settings.GetAmbient(-up).ToVector();
    const Vector4 side = settings.GetAmbient(right).ToVector();
    const Vector4 slope = (above - below) / 2.0f, bend = (above + below) / 2.0f - side;
    for (int channel = 0; channel < 3; ++channel) {
        write(idSHA[channel], {0, slope[channel], 0, side[channel] + bend[channel] / 2});
        write(idSHB[channel], {0, 0, -bend[channel] / 2, 0});
    }
    write(idSHC, {Vector3(bend) / -2.0f, 1});
}

}    // namespace client
