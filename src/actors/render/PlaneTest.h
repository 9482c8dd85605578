#pragma once

#include <optional>

#include "core/Client.h"
#include "render/optimize/culling/CPUCullingUtility.h"
#include "render/pipeline/CameraUtility.h"
#include "render/pipeline/Cameras.h"

namespace client {

/// When a figure looks whether the main camera sees it. There is one test a frame for all who wait: each looks again after as many
/// frames as there are waiting ones.
class PlaneTest {
public:
    explicit PlaneTest(int& waitingCount) : waitingCount(waitingCount) {}

    void SetWaiting(bool isNowWaiting) {
        if (std::exchange(isWaiting, isNowWaiting) == isNowWaiting) return;
        waitingCount += isWaiting ? 1 : -1;
        if (isWaiting) framesLeft = waitingCount;
    }
    /// Asked once a frame.
    bool IsDue() {
        if (--framesLeft > 0) return false;
        framesLeft = waitingCount;
        return true;
    }
    /// Nothing while there is no camera.
    static std::optional<bool> IsSeen(Vector3 position) {
        const Camera* camera = Cameras::mainCamera();
        if (!camera || !camera->IsActiveAndEnabled()) return std::nullopt;
        return CPUCullingUtility::TestPlanesAABB(CameraUtility::GetFrustumPlanes(*camera), position, {2, 2, 2});
    }

private:
    int& waitingCount;
    bool isWaiting = false;    // counted there
    int framesLeft = 0;
};

}    // namespace client
