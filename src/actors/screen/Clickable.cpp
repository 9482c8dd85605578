/*
 * Registers this component with a group, which passes its clickable state on to the colliders
 * collected at creation; the list position kept from joining lets it leave again without a search.
 */
#include "actors/screen/Clickable.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void Clickable::Describe() { Description<Clickable>("Clickable").Base<Component>().Stored("owner", &Clickable::group); }

void Clickable::OnCreated() {
    isCreated = true;
    for (Component* each : owner.GetComponents())
        if (auto* collider = As<Collider>(each)) colliders.emplace_back(collider);
    Join();
}

void Clickable::SetOwner(ClickableObject* value) {
    // Must come before the new group is stored, since `node` points into the list of the old one.
    Leave();
    group = value;
    if (isCreated) Join();
}

void Clickable::SetClickable(bool enabled) {
    for (const Ref<Collider>& collider : colliders)
        if (collider) collider->SetEnabled(enabled);
}

void Clickable::Join() {
    if (!group) return;
    SetClickable(group->IsClickable());
    node = group->AddClickable(*this);
    isListed = true;
}

void Clickable::Leave() {
    if (std::exchange(isListed, false) && group) group->RemoveClickable(node);
}

}    // namespace client
