/*
 * Aims its object at the target in each late frame, at once and not gradually; without a target
 * the object stays as it is. At the start it asks a camera on the same object for a depth texture.
 */
#include "actors/camera/LookTarget.h"

#include "core/FrameOrder.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void LookTarget::Describe() {
    Description<LookTarget>("Zolten.LookTarget")
        .Base<Component>()
        .FrameOrder(frameOrder::attachedCamera)
        .Field("target", &LookTarget::target)
        .Method("Start", &LookTarget::OnStart);
}

void LookTarget::OnStart() {
    if (auto* camera = owner.GetComponent<Camera>()) camera->wantsDepthTexture = true;
}

void LookTarget::OnLateFrame() {
    if (target) GetTransform().LookAt(target->GetPosition());
}

}    // namespace client
