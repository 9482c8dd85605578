#pragma once

#include <array>

#include "core/Client.h"
#include "engine/base/Maths.h"

namespace client {

/// Is a box seen, and how large? Asked of boxes and a camera's values, without any scene object.
class CPUCullingUtility {
public:
    /// The corners of a box, in extents from its centre.
    static constexpr std::array<Vector3, 8> AggressiveExtentArray = {Vector3(1, 1, 1),   Vector3(1, 1, -1),  Vector3(1, -1, 1),
                                                                     Vector3(1, -1, -1), Vector3(-1, 1, 1),  Vector3(-1, 1, -1),
                                                                     Vector3(-1, -1, 1), Vector3(-1, -1, -1)};

    /// Also true for a box that only touches the view.
    static bool TestPlanesAABB(const FrustumPlanes& planes, Vector3 center, Vector3 extents) {
        return IsInside(planes, {center, extents});
    }
    /// The longest side next to the height of the screen; `fov` is the vertical angle in degrees. Endless at the camera itself.
    static float CalcEvaluteSize(Vector3 cameraPos, float fov, Vector3 center, Vector3 extents);
    static bool SizeTestInEvalute(Vector3 cameraPos, float fov, Vector3 center, Vector3 extents, float sizeCulling) {
        return CalcEvaluteSize(cameraPos, fov, center, extents) > sizeCulling;
    }
};

}    // namespace client
