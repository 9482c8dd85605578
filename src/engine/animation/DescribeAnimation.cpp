/*
 * Makes the animation types known to content and scripts by calling their own Describe functions
 * one after another. `skeletal::Describe` covers a whole namespace at once; a new animation type
 * needs its own Describe and a call here.
 */
#include "engine/animation/DescribeAnimation.h"

#include "engine/animation/AnimationClip.h"
#include "engine/animation/Animator.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/animation/Skeletal.h"
#include "engine/animation/TimelineDirector.h"

namespace engine {

void DescribeAnimation() {
    AnimationClip::Describe();
    AnimatorController::Describe();
    AnimatorOverrides::Describe();
    StateBehaviour::Describe();
    AnimatorStateInfo::Describe();
    Avatar::Describe();
    Animator::Describe();
    LegacyAnimationState::Describe();
    LegacyAnimation::Describe();
    AnimationTrack::Describe();
    Timeline::Describe();
    TimelineDirector::Describe();
    SignalReceiver::Describe();
    skeletal::Describe();
}

}    // namespace engine
