#include "engine/animation/DescribeAnimation.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeletal.h"
#include "engine/animation/TimelineDirector.h"

namespace engine {

void DescribeAnimation() {
    AnimationClip::Describe();
    LegacyAnimationState::Describe();
    AnimatorController::Describe();
    Avatar::Describe();
    Animator::Describe();
    TimelineDirector::Describe();
    skeletal::Describe();
}

}    // namespace engine
