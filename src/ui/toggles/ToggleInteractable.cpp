#include "ui/toggles/ToggleInteractable.h"

#include "engine/object/Describe.h"

namespace client {

void ToggleInteractable::Describe() {
    Description<ToggleInteractable>("Zolten.ToggleInteractable")
        .Base<ToggleEffect>()
        .Stored("actives", &ToggleInteractable::actives)
        .Stored("deactives", &ToggleInteractable::deactives);
}

void ToggleInteractable::Show(bool isOn) {
    for (const Ref<Selectable>& control : actives)
        if (control) control->SetInteractable(isOn);
    for (const Ref<Selectable>& control : deactives)
        if (control) control->SetInteractable(!isOn);
}

}    // namespace client
