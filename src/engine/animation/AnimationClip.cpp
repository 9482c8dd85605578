#include "engine/animation/AnimationClip.h"

#include "engine/object/Describe.h"

namespace engine {

void AnimationClip::Describe() {
    DescribeEnum<AnimationQueueMode>("AnimationQueueMode", {{"CompleteOthers", AnimationQueueMode::CompleteOthers},
                                                            {"PlayNow", AnimationQueueMode::PlayNow},
                                                            {"StopOthers", AnimationQueueMode::StopOthers}});
    Description<AnimationClip>("AnimationClip")
        .Base<Object>()
        .Field("length", &AnimationClip::length)
        .Field("isLooping", &AnimationClip::isLooping);
}

void LegacyAnimationState::Describe() {
    Description<LegacyAnimationState>("LegacyAnimationState")
        .Variable("name", &LegacyAnimationState::name)
        .Variable("time", &LegacyAnimationState::time)
        .Variable("length", &LegacyAnimationState::length)
        .Variable("speed", &LegacyAnimationState::speed)
        .Variable("weight", &LegacyAnimationState::weight)
        .Variable("enabled", &LegacyAnimationState::isEnabled);
}

}    // namespace engine
