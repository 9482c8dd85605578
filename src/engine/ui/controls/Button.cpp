/*
 * Turns left clicks and submit events into `onClick`; both go through `Press`, which drops them
 * unless the button is active, enabled and interactable at that moment.
 */
#include "engine/ui/controls/Button.h"

#include "engine/object/Describe.h"

namespace engine {

void Button::Describe() {
    Description<Button>("Button")
        .Base<Selectable>()
        .Part("onClick", &Button::onClick)
        .Method("OnPointerClick", &Button::OnPointerClick)
        .Method("OnSubmit", &Button::OnSubmit);
}

void Button::Press() {
    if (IsActiveAndEnabled() && IsInteractable()) onClick.Invoke();
}

void Button::OnPointerClick(PointerEventData& data) {
    if (data.button == InputButton::Left) Press();
}

void Button::OnSubmit(BaseEventData&) { Press(); }

}    // namespace engine
