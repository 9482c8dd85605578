#include "scene/parts/RSceneCullingUtility.h"

#include <algorithm>

namespace client {

bool RSceneCullingUtility::CalcDistanceVisible(CullingDisType type, Vector3 itemPosition, float distanceLimit) const {
    float limit = 1e11f;    // squared, like the other distances here
    if (type < CullingDisType::CullNone) {
        const float distance = cullingDistance[static_cast<std::size_t>(type)] * cullingDistanceFactor;
        limit = distance * distance;
        if (limit <= 0) return true;
    }
    const Vector3 way = itemPosition - centerPosition;
    return glm::dot(way, way) <= std::max(limit, distanceLimit * distanceLimit);
}

bool RSceneCullingUtility::IsAtRest() {
    constexpr float step = 1e-10f;
    const Vector3 way = centerPosition - lastCenterPosition;
    hasMoved |= glm::dot(way, way) >= step;
    if (curCheckCullingLoop - lastCheckCullingLoop <= 1) return false;
    if (!hasMoved) return true;
    lastCheckCullingLoop = curCheckCullingLoop;
    lastCenterPosition = centerPosition;
    hasMoved = false;
    return false;
}

RSceneCullingUtility::Slice RSceneCullingUtility::TakeSlice(int maxCheckCount, int itemCount) {
    if (IsAtRest()) return {0, -1};
    const int first = curCheckCullingIndex, end = first + maxCheckCount, last = itemCount - 1;
    if (end < last) {
        curCheckCullingIndex = end;
    } else {
        curCheckCullingIndex = 0;
        ++curCheckCullingLoop;
    }
    return {first, std::min(end, last)};
}

void RSceneCullingUtility::StartOver() {
    curCheckCullingIndex = 0;
    hasMoved = true;
}

void RSceneCullingUtility::Reset() {
    curCheckCullingIndex = curCheckCullingLoop = lastCheckCullingLoop = 0;
    cullingDistanceFactor = 1;
    centerPosition = {};
    lastCenterPosition = {-999999, -999999, 999999};
    hasMoved = false;
}

}    // namespace client
