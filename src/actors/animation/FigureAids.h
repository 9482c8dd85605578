#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Marks a figure whose bones may be optimised by tools.
class AnimatorBoneOptimizer final : public Component {
public:
    static void Describe();
};

/// Lists the bones that the skin beside it had at the start, for debugging: "showbones".
class ShowBones final : public Component {
public:
    static void Describe();
    std::vector<Ref<Transform>> bones;
    void OnStart() override;
};

/// Freezes a figure at one moment of a state, so that effects can be placed on it:
///     local aid = figure:AddComponent("AnimEffectDebuger")
///     aid.AnimName, aid.AnimTime = "wave", 0.5
///     aid:ShowPose()
class AnimEffectDebuger final : public Component {
public:
    static void Describe();

    Ref<Animator> m_animator;    // by default the one on the same object
    std::string AnimName = "stand";
    float AnimTime = 0;    // 1 at the end of the state's clip

    void ShowPose();
    void OnStart() override { FindAnimator(); }

private:
    void FindAnimator();
};

}    // namespace client
