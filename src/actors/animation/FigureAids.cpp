/*
 * Small components for tools and debugging: a mark without behaviour, a list of bones filled at
 * the start, and an aid that holds an animator at a chosen moment of a state.
 */
#include "actors/animation/FigureAids.h"

#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void AnimatorBoneOptimizer::Describe() { Description<AnimatorBoneOptimizer>("AnimatorBoneOptimizer").Base<Component>(); }

void ShowBones::Describe() { Description<ShowBones>("showbones").Base<Component>().Field("bones", &ShowBones::bones); }

void ShowBones::OnStart() {
    if (const auto* skin = owner.GetComponent<SkinnedMeshRenderer>()) bones = skin->bones;
}

void AnimEffectDebuger::Describe() {
    Description<AnimEffectDebuger>("AnimEffectDebuger")
        .Base<Component>()
        .Field("m_animator", &AnimEffectDebuger::m_animator)
        .Field("AnimName", &AnimEffectDebuger::AnimName)
        .Field("AnimTime", &AnimEffectDebuger::AnimTime)
        .Method("ShowPose", &AnimEffectDebuger::ShowPose);
}

void AnimEffectDebuger::FindAnimator() {
    // An animator that was assigned beforehand is kept. `ShowPose` searches too, so it also works
    // before `OnStart`.
    if (!m_animator) m_animator = owner.GetComponent<Animator>();
}

void AnimEffectDebuger::ShowPose() {
    FindAnimator();
    if (!m_animator) return;
    m_animator->Play(AnimName, 0, AnimTime);
    // An update by zero seconds applies the pose at once without moving past `AnimTime`.
    m_animator->Update(0);
}

}    // namespace client
