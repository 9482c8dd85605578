#pragma once

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// A magic circle on the ground, which scripts fit to a size and to a time.
class Fazhen final : public Component {
public:
    static void Describe();

    Vector2 originalSize;      // at scale 1; without one it keeps its scale
    Ref<Animator> animator;    // without one it plays the clips below it

    void SetSize(Vector2 size);
    void SetRotateY(float angle);
    /// Its animation takes `totalTime` seconds from now on, of which `elapseTime` are over.
    void Play(float elapseTime, float totalTime);
    /// Of the clips below it; without one, or with a negative one, they keep their own.
    void SetInitSpeed(float speed) { initSpeed = speed; }

    void OnCreated() override;

private:
    float originalSpeed = 1, originalTime = 0;
    float initSpeed = -1;
};

}    // namespace client
