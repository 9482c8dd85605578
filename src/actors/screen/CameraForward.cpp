/*
 * Turns its object a little towards a focus point every late frame, without moving it. The offset
 * shifts the point looked at, and without a focus the rotation stays as it is.
 */
#include "actors/screen/CameraForward.h"

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace client {

void CameraForward::Describe() {
    Description<CameraForward>("CameraForward")
        .Base<Component>()
        .FrameOrder(frameOrder::camera)
        .Field("offset", &CameraForward::offset)
        .Field("Focus", &CameraForward::focus)
        .Stored("SlerpSpeed", &CameraForward::SlerpSpeed);
}

void CameraForward::OnLateFrame() {
    if (!focus) return;
    const Vector3 way = Normalized(focus->GetPosition() + offset - GetTransform().GetPosition());
    // At 0.02 seconds a frame and a SlerpSpeed of 5, this goes a tenth of the remaining way.
    const Vector3 direction = Slerp(GetTransform().GetForward(), way, Clock::FrameTime() * SlerpSpeed);
    // Wild numbers would never leave the rotation again.
    if (std::isfinite(glm::dot(direction, direction)) && direction != Vector3(0.0f)) GetTransform().SetForward(direction);
}

}    // namespace client
