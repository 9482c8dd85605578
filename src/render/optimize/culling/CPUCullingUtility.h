#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// Tests whether a box is visible and how large it is on the screen. Needs only values, no scene objects.
class CPUCullingUtility {
public:
    /// The corners of a box relative to its centre, in units of its extents.
    static constexpr std::array<Vector3, 8> AggressiveExtentArray = {Vector3(1, 1, 1),   Vector3(1, 1, -1),  Vector3(1, -1, 1),
                                                                     Vector3(1, -1, -1), Vector3(-1, 1, 1),  Vector3(-1, 1, -1),
                                                                     Vector3(-1, -1, 1), Vector3(-1, -1, -1)};

    /// Also true for boxes that only touch the frustum.
    static bool TestPlanesAABB(const FrustumPlanes& planes, Vector3 center, Vector3 extents) {
        return IsInside(planes, {center, extents});
    }
    /// The longest side divided by the height of the view at that distance. `fov` is the vertical angle in degrees. Infinite at
    /// the camera's position.
    static float CalcEvaluteSize(Vector3 cameraPos, float fov, Vector3 center, Vector3 extents);
    static bool SizeTestInEvalute(Vector3 cameraPos, float fov, Vector3 center, Vector3 extents, float sizeCulling) {
        return CalcEvaluteSize(cameraPos, fov, center, extents) > sizeCulling;
    }
};

}    // namespace client
