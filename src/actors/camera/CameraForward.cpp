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
    if (way == Vector3()) return;    // already at the place to look at
    const Vector3 direction = Slerp(self.GetForward(), way, Clock::FrameTime() * speed);
    // A rotation that has become NaN would stay so forever.
    if (IsFinite(direction)) self.SetForward(direction);
}

}    // namespace client
