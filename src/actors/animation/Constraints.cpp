/*
 * Two components that adjust their object to a target late in the frame, one by position and
 * rotation, the other by rotation alone. Their separate frame orders are set in the descriptions.
 */
#include "actors/animation/Constraints.h"

#include "actors/cutscene/AttachTransform.h"
#include "core/FrameOrder.h"
#include "engine/object/Describe.h"

namespace client {

void FollowConstraint::Describe() {
    Description<FollowConstraint>("Zolten.FollowConstraint")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)
        .Stored("target", &FollowConstraint::target)
        .Stored("offset", &FollowConstraint::offset)
        .Stored("rotation", &FollowConstraint::rotation);
}

// Needs a target, which is not tested here; `GetLeader` returns null when there is none.
void FollowConstraint::MoveToLeader() { AttachTransform::Place(GetTransform(), *target, offset, rotation, false); }

void LookAtConstraint::Describe() {
    Description<LookAtConstraint>("Zolten.LookAtConstraint")
        .Base<Component>()
        .FrameOrder(frameOrder::observer)
        .Stored("target", &LookAtConstraint::target);
}

void LookAtConstraint::OnLateFrame() {
    if (target) GetTransform().LookAt(target->GetPosition());
}

}    // namespace client
