/*
 * Keeps an object at a fixed offset from another one. `NotePlace` takes the offset from the
 * object's local transform, at creation and in `SetTransform`, and `MoveToLeader` applies it each
 * late frame. Following overwrites that local transform, so the offset can't be read from it again
 * later.
 */
#include "actors/mounts/AttachObject.h"

#include <algorithm>

#include "actors/mounts/TrailRendererController.h"
#include "core/FrameOrder.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/particles/TrailRenderer.h"
#include "ui/order/EffectOrderGroup.h"

namespace client {

void AttachObject::PhysiqueConfig::Describe() {
    Description<PhysiqueConfig>("AttachObject.PhysiqueConfig")
        .Stored("Prof", &PhysiqueConfig::Prof)
        .Stored("Position", &PhysiqueConfig::Position)
        .Stored("Rotation", &PhysiqueConfig::Rotation)
        .Stored("Scale", &PhysiqueConfig::Scale);
}

void AttachObject::Describe() {
    PhysiqueConfig::Describe();
    Description<AttachObject>("AttachObject")
        .Base<Component>()
        .FrameOrder(frameOrder::follower)
        .Stored("physiqueConfig", &AttachObject::physiqueConfig)
        .Method("SetAttached", &AttachObject::SetAttached)
        .Method("CleanAttached", &AttachObject::CleanAttached)
        .Method("SetTransform", &AttachObject::SetTransform);
}

void AttachObject::NotePlace() {
    localPosition = GetTransform().GetLocalPosition();
    localRotation = GetTransform().GetLocalRotation();
}

void AttachObject::OnCreated() {
    NotePlace();
    if (owner.GetComponentInChildren<TrailRenderer>(true)) owner.GetOrAddComponent<TrailRendererController>();
    EffectOrderGroup::RefreshRenderOrder(owner);
}

void AttachObject::SetTransform(int prof) {
    const auto config = std::find_if(physiqueConfig.begin(), physiqueConfig.end(),
                                     [prof](const PhysiqueConfig& candidate) { return candidate.Prof == prof; });
    // The first entry for the profession counts; without one, the current place and offset stay.
    if (config == physiqueConfig.end()) return;
    GetTransform().SetLocalPosition(config->Position);
    GetTransform().SetLocalEuler(config->Rotation);
    GetTransform().SetLocalScale(config->Scale);
    // Needed even while attached: `MoveToLeader` uses only the noted values, and would otherwise
    // bring back the old offset.
    NotePlace();
}

void AttachObject::MoveToLeader() {
    const Quaternion turn = attached->GetRotation();
    // A leader at (10, 0, 0) with scale 2, turned half round the y axis, puts an offset of (1, 0,
    // 0) at x = 10 - 2 = 8.
    GetTransform().SetPosition(attached->GetPosition() + turn * (attached->GetWorldScale() * localPosition));
    GetTransform().SetRotation(turn * localRotation);
}

}    // namespace client
