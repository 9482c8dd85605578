#pragma once

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Disables the animator on its object for a while at the start.
class DelayAnimator final : public Component {
public:
    static void Describe();

    /// Each frame counts as a step of fixed length, so this is in seconds only at 50 frames a second.
    float delayTime = 5;

    void OnStart() override;
    void OnFrame() override;

private:
    float startTime = 0;
    bool needDelay = true;
    Ref<Animator> ani;
};

}    // namespace client
