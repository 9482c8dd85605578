#pragma once

#include <optional>

#include "core/Client.h"
#include "render/optimize/culling/CPUCullingUtility.h"
#include "render/pipeline/CameraUtility.h"
#include "render/pipeline/Cameras.h"

namespace client {

/// Spreads the tests whether the main camera sees a figure over the frames. About one of the waiting figures is tested in each
/// frame: a figure is due again after as many frames as there are figures waiting.
class PlaneTest {
public:
    explicit PlaneTest(int& waitingCount) : waitingCount(waitingCount) {}

    void SetWaiting(bool isNowWaiting) {
        if (std::exchange(isWaiting, isNowWaiting) == isNowWaiting) return;
        waitingCount += isWaiting ? 1 : -1;
        if (isWaiting) framesLeft = waitingCount;
    }
    /// To be called once a frame.
    bool IsDue() {
        if (--framesLeft > 0) return false;
        framesLeft = waitingCount;
        return true;
    }
    /// Returns nothing if there is no camera.
    static std::optional<bool> IsSeen(Vector3 position) {
        const Camera* camera = Cameras::mainCamera();
        if (!camera || !camera->IsActiveAndEnabled()) return std::nullopt;
        return CPUCullingUtility::TestPlanesAABB(CameraUtility::GetFrustumPlanes(*camera), position, {2, 2, 2});
    }

private:
    int& waitingCount;
    bool isWaiting = false;    // included in `waitingCount`
    int framesLeft = 0;
};

}    // namespace client
