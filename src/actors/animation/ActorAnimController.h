#pragma once

#include "assets/pools/attach/ActorAnimControllerSetting.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/Animator.h"
#include "engine/base/Callback.h"

namespace client {

class ActorRender;

/// Brings a figure its late clips. It stands beside the animator and hides the figure while there is nothing that it could
/// play. Scripts fetch clips ahead:
///     figure:PreActiveClip("wave,bow", false, function() print("He can wave now") end)
/// What is fetched belongs to the `ActorAnimControllerSetting` that all figures of a kind share.
class ActorAnimController final : public Component, public IAnimControllerAttach {
public:
    static void Describe();

    // From the template; later they are changed by the functions.
    Ref<Animator> animator;
    Ref<ActorAnimControllerSetting> setting;
    void SetAnimator(const Ref<Animator>& newAnimator);
    void SetSetting(const Ref<ActorAnimControllerSetting>& newSetting);

    /// Names with "," in between; unknown ones are passed over. `isForceRenderingOff` hides the figure until they are there. The
    /// callback comes once, maybe inside the call, unless another call takes its place before.
    void PreActiveClip(const std::string& clipNameStr, bool isForceRenderingOff, const Callback<void()>& complete);
    /// As new, for the next who gets the figure from the pool.
    void Clear();

    void SetLoadPriority(LoadPriority loadPriority) override;
    /// The player's own figure keeps its clips while it is switched off.
    void SetIsMainRole(bool newIsMainRole) { isMainRole = newIsMainRole; }
    // How it is animated out of view: inside the UI, always, or not at all. Else as the animator says.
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
    bool isHidden = false;    // the figure, by us
    Callback<void()> preActiveAction;
    ClipList preActiveClipActiveList, onlyPreActiveClipList;    // placeholders to be fetched; the first ones hide the figure
};

}    // namespace client
