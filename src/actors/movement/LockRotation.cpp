#include "actors/movement/LockRotation.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"

namespace client {

void LockRotation::Describe() {
    Description<LockRotation>("LockRotation")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)    // runs after the parent has turned
        .Stored("parentTransform", &LockRotation::parentTransform)
        .Stored("offY", &LockRotation::offY);
}

void LockRotation::OnFrame() {
    // This subtracts a component of the quaternion, not an angle, so it is hardly a degree. Templates were made to look right
    // with it.
    if (parentTransform) GetTransform().SetEuler({0, offY - parentTransform->GetRotation().y, 0});
}

}    // namespace client
