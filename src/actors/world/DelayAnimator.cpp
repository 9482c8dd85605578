/*
 * Switches the animator off in `OnStart`, then adds up fixed steps in `OnFrame` until `delayTime`
 * is reached and switches it on once. With steps of 0.02, a delay of 5 takes about 250 frames.
 */
#include "actors/world/DelayAnimator.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void DelayAnimator::Describe() {
    Description<DelayAnimator>("DelayAnimator").Base<Component>().Stored("delayTime", &DelayAnimator::delayTime);
}

void DelayAnimator::OnStart() {
    ani = owner.GetComponent<Animator>();
    if (ani) ani->SetEnabled(false);
}

void DelayAnimator::OnFrame() {
    if (!needDelay || !ani) return;
    startTime += Clock::fixedStep;
    if (startTime < delayTime) return;
    needDelay = false;
    ani->SetEnabled(true);
}

}    // namespace client
