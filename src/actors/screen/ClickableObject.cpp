/*
 * Passes one on/off state to all listed parts and calls a single replaceable listener on a click.
 */
#include "actors/screen/ClickableObject.h"

#include "actors/screen/Clickable.h"
#include "engine/object/Describe.h"

namespace client {

void ClickableObject::Describe() {
    Description<ClickableObject>("ClickableObject")
        .Base<Component>()
        .Stored("clickable", &ClickableObject::clickable)
        .Method("SetClickListener", &ClickableObject::SetClickListener)
        .Method("SetClickable", &ClickableObject::SetClickable);
}

void ClickableObject::SetClickable(bool enabled) {
    // Kept as well as passed on, since a part that joins later reads it through `IsClickable`.
    clickable = enabled;
    for (Clickable* part : clickables) part->SetClickable(enabled);
}

void ClickableObject::TriggerClick() const {
    const Callback<void()> listener = clickListener;    // a copy, as it may set another listener or destroy this component
    listener();
}

}    // namespace client
