#pragma once

#include "engine/base/Callback.h"
#include "engine/object/Component.h"

namespace engine {

enum class AnimatorCullingMode { Always, PoseWhenSeen, StopWhenUnseen };

/// What an animator does now.
struct AnimatorStateInfo {
    int nameHash = 0, tagHash = 0;
    float normalizedTime = 0;    // 1 after the first run
    float length = 0;            // in seconds
    float speed = 1;
    bool isLooping = false;
};

/// The states of an animator and how they follow each other.
class AnimatorController final : public Object {
public:
    static void Describe();
};

/// How the bones of a figure correspond to those of a human, so that clips made for one figure suit another.
class Avatar final : public Object {
public:
    static void Describe();
};

/// Holds how a figure is to be animated.
class Animator final : public Component {
public:
    static void Describe();

    Ref<AnimatorController> controller;
    AnimatorCullingMode cullingMode = AnimatorCullingMode::Always;
    float speed = 1;
};

}    // namespace engine
