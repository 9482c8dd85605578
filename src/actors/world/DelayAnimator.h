#pragma once

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Holds the animator on its object back for a while.
class DelayAnimator final : public Component {
public:
    static void Describe();

    /// It counts frames, each as one step of fixed length: in seconds it is as long only at 50 frames a second.
    float delayTime = 5;

    void OnStart() override;
    void OnFrame() override;

private:
    float startTime = 0;
    bool needDelay = true;
    Ref<Animator> ani;
};

}    // namespace client
