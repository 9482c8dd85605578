#include "actors/movement/LockRotation.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"

namespace client {

void LockRotation::Describe() {
    Description<LockRotation>("LockRotation")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)    // after its parent has turned
        .Stored("parentTransform", &LockRotation::parentTransform)
        .Stored("offY", &LockRotation::offY);
}

void LockRotation::OnFrame() {
    // Not the parent's angle but a part of its quaternion, so hardly a degree: templates have been made to look right with it.
    if (parentTransform) GetTransform().SetEuler({0, offY - parentTransform->GetRotation().y, 0});
}

}    // namespace client
