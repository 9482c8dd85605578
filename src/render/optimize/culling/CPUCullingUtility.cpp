#include "render/optimize/culling/CPUCullingUtility.h"

#include <algorithm>
#include <cmath>

namespace client {

float CPUCullingUtility::CalcEvaluteSize(Vector3 cameraPos, float fov, Vector3 center, Vector3 extents) {
    const float halfHeight = glm::distance(cameraPos, center) * std::tan(fov * 0.017453292f * 0.5f);
    return std::max({extents.x, extents.y, extents.z}) / halfHeight;
}

}    // namespace client
