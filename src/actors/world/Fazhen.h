#pragma once

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// A magic circle on the ground, whose size and duration are set by scripts.
class Fazhen final : public Component {
public:
    static void Describe();

    Vector2 originalSize;      // size at scale 1; if it is 0, `SetSize` does nothing
    Ref<Animator> animator;    // null: the clips below this object are played

    void SetSize(Vector2 size);
    void SetRotateY(float angle);
    /// The animation takes `totalTime` seconds in all, of which `elapseTime` have passed.
    void Play(float elapseTime, float totalTime);
    /// Speed factor of the clips below this object. If it is negative, the first clip's own speed is used for all.
    void SetInitSpeed(float speed) { initSpeed = speed; }

    void OnCreated() override;

private:
    float originalSpeed = 1, originalTime = 0;
    float initSpeed = -1;
};

}    // namespace client
