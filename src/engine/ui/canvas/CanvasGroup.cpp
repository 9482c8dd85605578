/*
 * The queries walk up from an object and combine the groups they meet, so no combined value is
 * stored that could become old. Changes travel the other way. The setters, enabling and disabling
 * end in `TellBelow`, which has the canvas drawn again and tells the enabled behaviours below.
 */
#include "engine/ui/canvas/CanvasGroup.h"

#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/Canvas.h"

namespace engine {
namespace {

// Calls `call` for each enabled group from the object upwards, until a group ignores its parents or `call` returns false.
template <class Call>
void ForEachGroup(const SceneObject& object, Call call) {
    for (const SceneObject* current = &object; current; current = current->GetParent()) {
        const auto* group = current->GetComponent<CanvasGroup>();
        // `call` runs first, so a group that ignores its parents still counts itself: alpha 0.5
        // below another 0.5 then gives 0.5, not 0.25. A disabled group is passed over, along with
        // its ignore setting.
        if (group && group->IsActiveAndEnabled() && (!call(*group) || group->IsIgnoringParents())) return;
    }
}

}    // namespace

void CanvasGroup::Describe() {
    Description<CanvasGroup>("CanvasGroup")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Field("alpha", &CanvasGroup::alpha, &CanvasGroup::SetAlpha)
        .Field("interactable", &CanvasGroup::isInteractable, &CanvasGroup::SetInteractable)
        .Field("blocksRaycasts", &CanvasGroup::isBlockingRaycasts, &CanvasGroup::SetBlockingRaycasts)
        .Field("ignoreParentGroups", &CanvasGroup::isIgnoringParents, &CanvasGroup::SetIgnoringParents);
}

float CanvasGroup::FindAlpha(const SceneObject& object) {
    float product = 1;
    ForEachGroup(object, [&](const CanvasGroup& group) {
        product *= group.alpha;
        return true;
    });
    return product;
}

bool CanvasGroup::IsInteractableAt(const SceneObject& object) {
    bool isInteractable = true;
    // The assignment is also the return value, so the first group that is off ends the walk.
    ForEachGroup(object, [&](const CanvasGroup& group) { return isInteractable = group.isInteractable; });
    return isInteractable;
}

bool CanvasGroup::IsBlockingRaycastsAt(const SceneObject& object) {
    bool isBlocking = true;
    ForEachGroup(object, [&](const CanvasGroup& group) { return isBlocking = group.isBlockingRaycasts; });
    return isBlocking;
}

void CanvasGroup::OnEnabled() {
    Canvas::MarkOrderChanged(owner);
    TellBelow();
}

void CanvasGroup::OnDisabled() { OnEnabled(); }

void CanvasGroup::TellBelow() {
    // This reaches the nearest canvas; nested ones mark themselves in `OnCanvasGroupChanged`.
    if (Canvas* canvas = Canvas::Find(owner)) canvas->MarkAllChanged();
    for (UIBehaviour* listener : owner.GetComponentsInChildren<UIBehaviour>())
        if (listener->IsActiveAndEnabled()) Guarded("Canvas group changed", [&] { listener->OnCanvasGroupChanged(); });
}

}    // namespace engine
