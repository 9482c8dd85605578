/*
 * Holds an on/off state that clicks and submits flip, and shows it through the alpha of a graphic.
 * Both public setters meet in `Set`, which asks the group before it changes anything. A toggle is
 * listed in its group only while it is enabled, so enabling, disabling and changing the group all
 * have to join or leave.
 */
#include "engine/ui/controls/Toggle.h"

#include "engine/object/Describe.h"
#include "engine/ui/controls/ToggleGroup.h"

namespace engine {

void Toggle::Describe() {
    Description<Toggle>("Toggle")
        .Base<Selectable>()
        .Field("isOn", &Toggle::isOn, &Toggle::SetIsOn)
        .Field("graphic", &Toggle::graphic, &Toggle::SetGraphic)
        .Field("group", &Toggle::group, &Toggle::SetGroup)
        .Part("onValueChanged", &Toggle::onValueChanged)
        .Method("SetIsOnWithoutNotify", &Toggle::SetIsOnWithoutNotify);
}

void Toggle::Set(bool value, bool isNotifying) {
    if (isOn == value) return;
    const bool isInGroup = group && group->IsActiveAndEnabled() && IsActiveAndEnabled();
    // One toggle of the group must stay on.
    if (!value && isInGroup && !group->isAllowingSwitchOff && !group->GetActiveToggle(this)) return;
    // Stored before the others are switched off: each of them asks the group for another active
    // toggle and may go off only because it finds this one.
    isOn = value;
    if (isOn && isInGroup) group->SwitchOthersOff(*this, isNotifying);
    ShowMark();
    if (isNotifying) onValueChanged.Invoke(isOn);
}

void Toggle::Flip() {
    if (IsActiveAndEnabled() && IsInteractable()) SetIsOn(!isOn);
}

void Toggle::ShowMark() {
    if (graphic) graphic->GetRenderer().SetTint({1, 1, 1, isOn ? 1.0f : 0.0f});
}

void Toggle::SetGraphic(Graphic* value) {
    graphic = value;
    ShowMark();
}

void Toggle::SetGroup(ToggleGroup* value) {
    // Leaves while `group` still names the old group, which would otherwise keep this toggle in
    // its list.
    if (group) group->Leave(*this);
    group = value;
    if (group && IsActiveAndEnabled()) group->Join(*this);
}

void Toggle::OnPointerClick(PointerEventData& data) {
    if (data.button == InputButton::Left) Flip();
}

void Toggle::OnSubmit(BaseEventData&) { Flip(); }

void Toggle::OnEnabled() {
    Selectable::OnEnabled();
    if (group) group->Join(*this);
    ShowMark();
}

void Toggle::OnDisabled() {
    if (group) group->Leave(*this);
    Selectable::OnDisabled();
}

}    // namespace engine
