/*
 * Puts an object at an offset from a target, once or in each late update, and does nothing without
 * a target.
 */
#include "actors/cutscene/AttachTransform.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"

namespace client {

void AttachTransform::Describe() {
    Description<AttachTransform>("AttachTransform")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)
        .Field("target", &AttachTransform::target)
        .Field("offset", &AttachTransform::offset)
        .Field("rotation", &AttachTransform::rotation)
        .Field("KeepRoation", &AttachTransform::KeepRoation)
        .Method("UpdateImmediately", &AttachTransform::UpdateImmediately);
}

void AttachTransform::UpdateImmediately() {
    if (target) Place(GetTransform(), *target, offset, rotation, KeepRoation);
}

void AttachTransform::Place(Transform& self, const Transform& target, Vector3 offset, Vector3 rotation, bool keepsRotation) {
    // Without a turn, offset and rotation count along the world's axes. Otherwise an offset of (0,
    // 0, 2) lies 2 units along the target's own z axis, wherever it faces.
    const Quaternion turn = keepsRotation ? noRotation : target.GetRotation();
    const Vector3 place = target.GetPosition() + turn * offset;    // before turning, as the target may be a child
    self.SetRotation(turn * FromEuler(rotation));
    self.SetPosition(place);
}

}    // namespace client
