#include "ui/buttons/ButtonTransition.h"

#include "engine/object/Describe.h"

namespace client {

void ButtonTransition::Describe() {
    Description<ButtonTransition>("Zolten.ButtonTransition")
        .Base<Component>()
        .Stored("gryascale", &ButtonTransition::gryascale)
        .Stored("normalGray", &ButtonTransition::normalGray)
        .Stored("highlightedGray", &ButtonTransition::highlightedGray)
        .Stored("pressedGray", &ButtonTransition::pressedGray)
        .Stored("disabledGray", &ButtonTransition::disabledGray);
}

void ButtonTransition::OnCreated() {
    button = owner.GetComponent<ButtonEx>();
    if (!button) return;
    listenings[0].Begin(*button, button->ToNormalEvent, [this] { Show(normalGray); });
    listenings[1].Begin(*button, button->ToHighlightedEvent, [this] { Show(highlightedGray); });
    listenings[2].Begin(*button, button->ToPressedEvent, [this] { Show(pressedGray); });
    listenings[3].Begin(*button, button->ToDisabledEvent, [this] { Show(disabledGray); });
}

void ButtonTransition::OnEnabled() {
    if (button) Show(button->IsInteractableItself() ? normalGray : disabledGray);
}

void ButtonTransition::OnPointerUp(PointerEventData&) {
    // A press leaves the button selected, and no event reports when the press itself ends.
    const SelectionState state = button ? button->GetState() : SelectionState::Disabled;
    if (state == SelectionState::Pressed || state == SelectionState::Selected) Show(normalGray);
}

void ButtonTransition::Show(int gray) {
    if (gryascale) gryascale->SetGrayScale(gray);
}

}    // namespace client
