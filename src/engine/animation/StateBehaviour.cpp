/*
 * Registers the type information of the animator's state record, whose five fields are described
 * by name, and of the base class for state callbacks, which has no fields to describe.
 */
#include "engine/animation/StateBehaviour.h"

#include "engine/object/Describe.h"

namespace engine {

void AnimatorStateInfo::Describe() {
    Description<AnimatorStateInfo>("AnimatorStateInfo")
        .Variable("nameHash", &AnimatorStateInfo::nameHash)
        .Variable("normalizedTime", &AnimatorStateInfo::normalizedTime)
        .Variable("length", &AnimatorStateInfo::length)
        .Variable("speed", &AnimatorStateInfo::speed)
        .Variable("isLooping", &AnimatorStateInfo::isLooping);
}

void StateBehaviour::Describe() { Description<StateBehaviour>("StateBehaviour"); }

}    // namespace engine
