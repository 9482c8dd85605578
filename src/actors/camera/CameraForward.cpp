#include "actors/camera/CameraForward.h"

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void CameraForward::Describe() {
    Description<CameraForward>("CameraForward")
        .Base<Component>()
        .FrameOrder(frameOrder::attachedCamera)
        .Field("offset", &CameraForward::offset)
        .Field("Focus", &CameraForward::focus)
        .Stored("SlerpSpeed", &CameraForward::SlerpSpeed);
}

void CameraForward::OnLateFrame() {
    if (focus) Turn(GetTransform(), focus->GetPosition() + offset, SlerpSpeed);
}

void CameraForward::Turn(Transform& self, Vector3 place, float speed) {
    const Vector3 way = Normalized(place - self.GetPosition());
    if (way == Vector3()) return;    // it stands in the very place that it looks at
    const Vector3 direction = Slerp(self.GetForward(), way, Clock::FrameTime() * speed);
    // Wild numbers would never leave the rotation again.
    if (IsFinite(direction)) self.SetForward(direction);
}

}    // namespace client
