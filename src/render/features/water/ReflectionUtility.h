#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// Calculates the view of a camera in a flat mirror. Points on the mirror keep their position on the screen, so the mirror's
/// shader reads the image there. Draw the view with inverted winding.
class ReflectionUtility {
public:
    /// The matrix that mirrors the world at the plane through this position.
    static Matrix4 CaculateReflectMatrix(Vector3 normal, Vector3 positionWS);
    /// The near plane cuts off everything behind the mirror, and up to `clipPlaneOffset` in front of it.
    static void GetMatrixs(const Camera& camera, Vector3 normal, Vector3 positionWS, float clipPlaneOffset,
                           Matrix4& worldToCameraMatrix, Matrix4& projectionMatrix);
};

}    // namespace client
