/*
 * Chases a target at a speed read from a curve. `Follow` sets the target and restarts the time,
 * and `OnFrame` then steps towards the target's current position, adding a jump offset, or snaps
 * onto it when it is within one step. The target is kept after arrival, so the chase resumes if it
 * moves away.
 */
#include "actors/world/FollowTarget.h"

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void FollowTarget::Describe() {
    Description<FollowTarget>("FollowTarget")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)    // runs after the target has moved
        .Stored("speedCurve", &FollowTarget::speedCurve)
        .Stored("speed", &FollowTarget::speed)
        .Stored("jumpCurve", &FollowTarget::jumpCurve)
        .Stored("jumpHeight", &FollowTarget::jumpHeight)
        .Method("Follow", &FollowTarget::Follow);
}

void FollowTarget::Follow(Transform* newTarget, const Callback<void()>& onArrival) {
    target = newTarget;
    complete = onArrival;
    time = 0;
    normalPosition = GetTransform().GetPosition();
}

void FollowTarget::OnFrame() {
    if (!target) return;
    time += Clock::FrameTime();
    const Vector3 way = target->GetPosition() - GetTransform().GetPosition();
    const Vector3 step = Normalized(way) * (speed * speedCurve.At(time) * Clock::FrameTime());
    if (glm::dot(way, way) > glm::dot(step, step)) {
        // The jump is added only to the displayed position; adding it here would pile up the
        // height frame after frame.
        normalPosition += step;
        GetTransform().SetPosition(normalPosition + up * (jumpHeight * jumpCurve.At(time)));
    } else {
        GetTransform().SetPosition(target->GetPosition());
        complete();
    }
}

}    // namespace client
