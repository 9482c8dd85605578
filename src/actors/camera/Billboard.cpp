#include "actors/camera/Billboard.h"

#include "core/FrameOrder.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/object/Transform.h"

namespace client {

void Billboard::Describe() {
    DescribeEnum<Axis>("Billboard.Axis", {{"up", Axis::up}, {"billboard", Axis::billboard}});
    Description<Billboard>("Billboard").Base<Component>().FrameOrder(frameOrder::observer).Field("axis", &Billboard::axis);
}

void Billboard::OnLateFrame() {
    const Camera* const camera = Camera::Main();
    if (!camera) return;
    const Quaternion view = camera->GetTransform().GetRotation();
    if (axis == Axis::billboard) return GetTransform().SetRotation(view);
    // When the camera looks straight down, the object's top points to the top of the picture.
    Vector3 ahead = view * forward;
    if (std::abs(ahead.y) > 0.999f) ahead = view * up * (ahead.y > 0 ? -1.0f : 1.0f);
    ahead.y = 0;
    if (Normalized(ahead) != Vector3()) GetTransform().SetForward(ahead);
}

}    // namespace client
