#pragma once

#include "engine/animation/Animator.h"
#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Passes the state of the toggle to an animator, as soon as the animator is ready.
class ToggleAnimator final : public ToggleEffect {
public:
    static void Describe();

protected:
    void Show(bool isOn) override;

private:
    bool IsAnimatorReady() const { return animator->IsInitialized() && animator->IsActiveAndEnabled(); }
    Routine ShowLater();

    Ref<Animator> animator;
    std::string stateName;    // name of the animator's parameter
};

}    // namespace client
