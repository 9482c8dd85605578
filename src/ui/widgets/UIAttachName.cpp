/*
 * Moves this object to the world position of `target` on enabling and in each late frame, and
 * scales it to 0 while the target is inactive.
 */
#include "ui/widgets/UIAttachName.h"

#include "core/FrameOrder.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void UIAttachName::Describe() {
    Description<UIAttachName>("UIAttachName")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)
        .Field("target", &UIAttachName::target)
        .Field("parent", &UIAttachName::parent);
}

void UIAttachName::Follow() {
    Transform& label = GetTransform();
    if (target && !target->owner.IsActive()) {
        // Saved in the first hidden frame only: afterwards the label's own scale is 0.
        if (shownScale == Vector3(0.0f)) shownScale = label.GetLocalScale();
        label.SetLocalScale(Vector3(0.0f));
        return;
    }
    if (target) {
        const SceneObject* above = owner.GetParent();
        const Vector3 place = target->GetPosition();
        label.SetLocalPosition(above ? above->GetTransform().InverseTransformPoint(place) : place);
        if (shownScale != Vector3(0.0f)) label.SetLocalScale(std::exchange(shownScale, Vector3(0.0f)));
    }
    // Runs after the restoring above, so the scale of `parent` wins.
    if (parent) label.SetLocalScale(parent->GetLocalScale());
}

}    // namespace client
