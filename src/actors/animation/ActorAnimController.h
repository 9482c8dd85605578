#pragma once

#include "assets/pools/attach/ActorAnimControllerSetting.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/Animator.h"
#include "engine/base/Callback.h"

namespace client {

class ActorRender;

/// Loads a figure's animation clips on demand. It is a component beside the animator, and hides the figure while no clip can
/// play. Scripts can request clips ahead of time:
///     figure:PreActiveClip("wave,bow", false, function() print("He can wave now") end)
/// The loaded clips belong to the `ActorAnimControllerSetting`, which all figures of a kind share.
class ActorAnimController final : public Component, public IAnimControllerAttach {
public:
    static void Describe();

    // Loaded with the template; afterwards use the setters.
    Ref<Animator> animator;
    Ref<ActorAnimControllerSetting> setting;
    void SetAnimator(const Ref<Animator>& newAnimator);
    void SetSetting(const Ref<ActorAnimControllerSetting>& newSetting);

    /// `clipNameStr` is a list of names separated by commas; unknown names are ignored. `isForceRenderingOff` hides the figure
    /// until the clips are loaded. The callback is called once, maybe before this returns. Another call replaces a callback that
    /// is still waiting.
    void PreActiveClip(const std::string& clipNameStr, bool isForceRenderingOff, const Callback<void()>& complete);
    /// Resets the component before the pool hands the figure out again.
    void Clear();

    void SetLoadPriority(LoadPriority loadPriority) override;
    /// The player's own figure keeps its clips while it is disabled.
    void SetIsMainRole(bool newIsMainRole) { isMainRole = newIsMainRole; }
    // How the figure animates while it is out of view. With none of these set, the animator's own culling mode applies.
    void SetIsInUI(bool newIsInUI) { isInUI = newIsInUI; }
    void SetAnimatorIsAlwaysAnimate(bool newIsAlwaysAnimate) { isAlwaysAnimate = newIsAlwaysAnimate; }
    void SetAnimatorIsCullComplete(bool newIsCullComplete) { isCullComplete = newIsCullComplete; }

    bool IsActiveClipsAllLoaded() const { return setting && setting->IsActiveClipsAllLoaded(); }
    float GetAnimationClipLength(const Ref<AnimationClip>& clip) const;

    /// A layer of the animator has entered or left a state.
    void OnStateChange(int layer);

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override { TryDestroy(); }

private:
    using ClipList = std::vector<Ref<AnimationClip>>;
    template <class T>
    void Replace(Ref<T>& part, const Ref<T>& newPart);
    void TryInitialize();
    void TryDestroy();
    void UpdateCullingMode();
    void UpdateActorAnimationClip();
    void UpdateHiding();
    void ActivateClips(ClipList& clips) const;
    void CallPreActiveAction();

    bool isInitialized = false;    // registered, and counted by the setting
    AnimatorCullingMode orignalCullingMode = AnimatorCullingMode::Always;
    Ref<ActorRender> actorRender;
    bool isMainRole = false, isInUI = false, isAlwaysAnimate = false, isCullComplete = false;
    bool isNeedUpdateAnimatorClipInfo = false;
    bool isHidden = false;    // whether this component hides the figure
    Callback<void()> preActiveAction;
    ClipList preActiveClipActiveList, onlyPreActiveClipList;    // clips to load; the first list hides the figure meanwhile
};

}    // namespace client
