#pragma once

#include "engine/animation/Animator.h"
#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Tells an animator whether the toggle is on, as soon as that one runs.
class ToggleAnimator final : public ToggleEffect {
public:
    static void Describe();

protected:
    void Show(bool isOn) override;

private:
    bool IsAnimatorReady() const { return animator->IsInitialized() && animator->IsActiveAndEnabled(); }
    Routine ShowLater();

    Ref<Animator> animator;
    std::string stateName;    // a parameter
};

}    // namespace client
