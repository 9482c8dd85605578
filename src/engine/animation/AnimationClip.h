#pragma once

#include "engine/object/Object.h"

namespace engine {

/// When a queued animation begins, and where the one now playing goes.
enum class AnimationQueueMode { CompleteOthers, PlayNow, StopOthers };

/// A movement of some seconds.
class AnimationClip final : public Object {
public:
    static void Describe();

    float length = 0;
    bool isLooping = false;
};

/// How one clip is played by the older kind of animation.
struct LegacyAnimationState {
    static void Describe();

    std::string name;
    float time = 0, length = 0, speed = 1, weight = 0;
    bool isEnabled = false;
};

}    // namespace engine
