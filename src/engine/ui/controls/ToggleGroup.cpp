/*
 * Lists the enabled toggles that belong together and switches the others off when one goes on.
 * `Toggle::Set` and this class call each other, which ends because a toggle that already has the
 * wanted state returns at once.
 */
#include "engine/ui/controls/ToggleGroup.h"

#include <algorithm>

#include "engine/object/Describe.h"

namespace engine {

void ToggleGroup::Describe() {
    Description<ToggleGroup>("ToggleGroup")
        .Base<UIBehaviour>()
        .Field("allowSwitchOff", &ToggleGroup::isAllowingSwitchOff)
        .Method("AnyTogglesOn", &ToggleGroup::IsAnyOn)
        .Method("GetFirstActiveToggle", [](ToggleGroup& self) { return self.GetActiveToggle(); })
        .Method("SetAllTogglesOff", &ToggleGroup::SetAllOff);
}

Toggle* ToggleGroup::GetActiveToggle(const Toggle* except) const {
    for (Toggle* toggle : toggles)
        if (toggle != except && toggle->IsOn()) return toggle;
    return nullptr;
}

void ToggleGroup::SetAllOff() {
    // Without this permission, the last toggle that is on would refuse to go off in `Toggle::Set`.
    const bool wasAllowed = std::exchange(isAllowingSwitchOff, true);
    // Iterates over a copy, since listeners may enable or disable toggles and so change the list.
    const std::vector<Toggle*> all = toggles;
    for (Toggle* toggle : all) toggle->SetIsOn(false);
    isAllowingSwitchOff = wasAllowed;
}

void ToggleGroup::Join(Toggle& toggle) {
    // A toggle can join again while it is listed, and a duplicate would be visited twice.
    if (std::find(toggles.begin(), toggles.end(), &toggle) == toggles.end()) toggles.push_back(&toggle);
    if (toggle.IsOn()) SwitchOthersOff(toggle, true);
}

void ToggleGroup::SwitchOthersOff(const Toggle& toggle, bool isNotifying) {
    const std::vector<Toggle*> all = toggles;
    for (Toggle* other : all)
        if (other != &toggle) other->Set(false, isNotifying);
}

}    // namespace engine
