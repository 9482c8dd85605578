#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// The view of a camera in a flat mirror. Points on the mirror stay at their place on the screen, so its shader finds there
/// what it mirrors. The view is drawn with inverted winding.
class ReflectionUtility {
public:
    /// What turns the world over at the plane through that position.
    static Matrix4 CaculateReflectMatrix(Vector3 normal, Vector3 positionWS);
    /// What lies behind the mirror, and up to `clipPlaneOffset` before it, is cut off by the near plane.
    static void GetMatrixs(const Camera& camera, Vector3 normal, Vector3 positionWS, float clipPlaneOffset,
                           Matrix4& worldToCameraMatrix, Matrix4& projectionMatrix);
};

}    // namespace client
