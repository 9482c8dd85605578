#include "ui/toggles/ToggleAnimator.h"

#include "engine/object/Describe.h"

namespace client {

void ToggleAnimator::Describe() {
    Description<ToggleAnimator>("Zolten.ToggleAnimator")
        .Base<ToggleEffect>()
        .Stored("animator", &ToggleAnimator::animator)
        .Stored("stateName", &ToggleAnimator::stateName);
}

void ToggleAnimator::Show(bool isOn) {
    if (!animator) return;
    if (IsAnimatorReady()) return animator->SetBool(stateName, isOn);
    if (!IsActiveAndEnabled()) return;    // `OnEnabled` calls this again
    StopAllRoutines();
    StartRoutine(ShowLater());
}

Routine ToggleAnimator::ShowLater() {
    while (animator && !IsAnimatorReady()) co_await NextFrame();
    if (animator && toggle) animator->SetBool(stateName, toggle->IsOn());
}

}    // namespace client
