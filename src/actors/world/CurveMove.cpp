/*
 * Runs a timed move in local space. `Move` records the start, offset and duration, and `OnFrame`
 * computes each position from that start, not from the last frame's. The duration doubles as the
 * running flag, with 0 meaning idle.
 */
#include "actors/world/CurveMove.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {

void CurveMove::Describe() {
    Description<CurveMove>("CurveMove")
        .Base<Component>()
        .Stored("elasticX", &CurveMove::elasticX)
        .Stored("elasticY", &CurveMove::elasticY)
        .Stored("elasticZ", &CurveMove::elasticZ)
        .Stored("scale", &CurveMove::scale);
}

void CurveMove::Move(Vector3 distance, float seconds, const Callback<void()>& onEnd) {
    startPos = GetTransform().GetLocalPosition();
    distanceUnit = distance;
    totalTime = seconds;
    elapseTime = 0;
    moveEndCallback = onEnd;
}

void CurveMove::MoveTo(Vector3 localPosition, float seconds, const Callback<void()>& onEnd) {
    Move(glm::abs(localPosition - GetTransform().GetLocalPosition()), seconds, onEnd);
}

void CurveMove::OnFrame() {
    if (!IsMoveing()) return;
    elapseTime += Clock::FrameTime();
    const float part = elapseTime / totalTime;
    GetTransform().SetLocalPosition(startPos + distanceUnit * Vector3(elasticX.At(part), elasticY.At(part), elasticZ.At(part)));
    if (elapseTime >= totalTime) {
        elapseTime = totalTime = 0;
        // The member is emptied before the call, so a callback that starts the next `Move` keeps
        // its new end callback. The times are reset earlier for the same reason.
        std::exchange(moveEndCallback, nullptr)();
    }
    GetTransform().SetLocalScale(Vector3(scale.At(part)));
}

}    // namespace client
