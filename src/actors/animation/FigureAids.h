#pragma once

#include <string>
#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"

namespace client {

/// Marks a figure whose bones tools may optimise.
class AnimatorBoneOptimizer final : public Component {
public:
    static void Describe();
};

/// Lists the bones of the skin beside it as they were when it began, for who looks into a running game: "showbones".
class ShowBones final : public Component {
public:
    static void Describe();
    std::vector<Ref<Transform>> bones;
    void OnStart() override;
};

/// Holds a figure in one moment of a state while effects are placed on it:
///     local aid = figure:AddComponent("AnimEffectDebuger")
///     aid.AnimName, aid.AnimTime = "wave", 0.5
///     aid:ShowPose()
class AnimEffectDebuger final : public Component {
public:
    static void Describe();

    Ref<Animator> m_animator;    // that on its object, unless somebody names another one
    std::string AnimName = "stand";
    float AnimTime = 0;    // 1 at the end of the state's clip

    void ShowPose();
    void OnStart() override { FindAnimator(); }

private:
    void FindAnimator();
};

}    // namespace client
