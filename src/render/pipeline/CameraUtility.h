#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"

namespace client {

/// Matrices as the GPU takes them. Screen and textures have the same orientation here, so `renderIntoTexture` changes nothing.
struct CameraUtility {
    static FrustumPlanes GetFrustumPlanes(const Camera& camera) { return PlanesOf(camera.GetCullingMatrix()); }
    static Matrix4 GetGpuVpMatrix(const Camera& camera, bool /*renderIntoTexture*/) {
        return camera.GetProjection() * camera.GetView();
    }
    static Matrix4 GetGpuInvVpMatrix(const Camera& camera, bool renderIntoTexture) {
        return glm::inverse(GetGpuVpMatrix(camera, renderIntoTexture));
    }
};

}    // namespace client
