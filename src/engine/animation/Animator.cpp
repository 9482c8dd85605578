#include "engine/animation/Animator.h"

#include "engine/object/Describe.h"

namespace engine {

void AnimatorController::Describe() { Description<AnimatorController>("AnimatorController").Base<Object>(); }

void Avatar::Describe() { Description<Avatar>("Avatar").Base<Object>(); }

void Animator::Describe() {
    DescribeEnum<AnimatorCullingMode>("AnimatorCullingMode", {{"Always", AnimatorCullingMode::Always},
                                                              {"PoseWhenSeen", AnimatorCullingMode::PoseWhenSeen},
                                                              {"StopWhenUnseen", AnimatorCullingMode::StopWhenUnseen}});
    Description<AnimatorStateInfo>("AnimatorStateInfo")
        .Variable("nameHash", &AnimatorStateInfo::nameHash)
        .Variable("tagHash", &AnimatorStateInfo::tagHash)
        .Variable("normalizedTime", &AnimatorStateInfo::normalizedTime)
        .Variable("length", &AnimatorStateInfo::length)
        .Variable("speed", &AnimatorStateInfo::speed)
        .Variable("isLooping", &AnimatorStateInfo::isLooping);
    Description<Animator>("Animator")
        .Base<Component>()
        .Field("controller", &Animator::controller)
        .Field("cullingMode", &Animator::cullingMode)
        .Field("speed", &Animator::speed);
}

}    // namespace engine
