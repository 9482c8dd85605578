/*
 * Loads the animation clips of an actor when they are needed, and hides the actor while important
 * ones are missing. While initialized, the controller is registered with ActorAnimControllers and
 * holds a reference on its setting, which requests the clips and knows which are active. Each
 * frame it sets the animator's culling mode, requests waiting clips and then decides about hiding.
 * Callers can ask for clips ahead with PreActiveClip and get a callback when these are ready.
 * TryInitialize and TryDestroy must stay in balance, which isInitialized ensures.
 */
#include "actors/animation/ActorAnimController.h"

#include "actors/animation/ActorAnimControllers.h"
#include "actors/render/ActorRender.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"
#include "render/optimize/RendererVisibles.h"
#include "render/pipeline/Cameras.h"

namespace client {

void ActorAnimController::Describe() {
    Description<ActorAnimController>("ActorAnimController")
        .Base<Component>()
        .Field("animator", &ActorAnimController::animator, &ActorAnimController::SetAnimator)
        .Field("setting", &ActorAnimController::setting, &ActorAnimController::SetSetting)
        .Method("PreActiveClip", &ActorAnimController::PreActiveClip)
        .Method("Clear", &ActorAnimController::Clear)
        .Method("SetLoadPriority", &ActorAnimController::SetLoadPriority)
        .Method("SetIsMainRole", &ActorAnimController::SetIsMainRole)
        .Method("SetAnimatorIsAlwaysAnimate", &ActorAnimController::SetAnimatorIsAlwaysAnimate)
        .Method("IsActiveClipsAllLoaded", &ActorAnimController::IsActiveClipsAllLoaded)
        .Method("GetAnimationClipLength", &ActorAnimController::GetAnimationClipLength);
}

void ActorAnimController::OnEnabled() {
    TryInitialize();
    // Hides an actor without its default clip at once, instead of one frame later in OnFrame.
    UpdateHiding();
}

void ActorAnimController::OnDisabled() {
    // The main role, and every actor when memory is big, stays initialized while disabled and so
    // keeps its reference on the setting.
    if (!isMainRole && WebGLMemory::memoryCapacity != MemoryCapacity::Big) TryDestroy();
}

/// The controller is registered with its animator and its setting, so this unregisters it before the change.
template <class T>
void ActorAnimController::Replace(Ref<T>& part, const Ref<T>& newPart) {
    // Read before TryDestroy clears it. A controller that wasn't initialized stays so, and one
    // whose new part is null logs the error and stops.
    const bool wasInitialized = isInitialized;
    TryDestroy();
    part = newPart;
    if (wasInitialized) TryInitialize();
}
void ActorAnimController::SetAnimator(const Ref<Animator>& newAnimator) { Replace(animator, newAnimator); }
void ActorAnimController::SetSetting(const Ref<ActorAnimControllerSetting>& newSetting) { Replace(setting, newSetting); }

void ActorAnimController::TryInitialize() {
    if (isInitialized || !SystemInfos::s_isAssetBundle) return;
    if (!animator || !setting) return Log::Error("setting或animator为空请检查:{0}", owner.name);
    isInitialized = true;
    ActorAnimControllers::AddController(*this);
    setting->IncRef();
    // Must be saved before the first UpdateCullingMode, which overwrites the animator's mode.
    orignalCullingMode = animator->cullingMode;
    actorRender = owner.GetComponent<ActorRender>();
    isNeedUpdateAnimatorClipInfo = true;
}

void ActorAnimController::TryDestroy() {
    // Makes a second call do nothing, so each IncRef is matched by just one DecRef.
    if (!std::exchange(isInitialized, false)) return;
    ActorAnimControllers::RemoveController(*this);
    if (setting) setting->DecRef();
    if (animator) animator->cullingMode = orignalCullingMode;    // the next start saves the current mode as the original
    isHidden = false;
    // Lifts only the hiding for the reason Anim, the same reason that UpdateHiding sets.
    if (actorRender) actorRender->TrySetForceRenderingOff(false, static_cast<int>(RendererVisibles::RenderingReason::Anim));
}

void ActorAnimController::OnFrame() {
    if (!isInitialized || !animator || !setting) return;
    UpdateCullingMode();
    UpdateActorAnimationClip();
    // Checks isInitialized again, because the callback in UpdateActorAnimationClip may have
    // disabled this controller. Until the animator is ready, the flag stays set and the next frame
    // tries again.
    if (!isNeedUpdateAnimatorClipInfo || !isInitialized || !animator->IsInitialized()) return;
    isNeedUpdateAnimatorClipInfo = false;
    for (int layer = 0; layer < animator->GetLayerCount(); ++layer) setting->TryActiveClip(animator->GetCurrentClip(layer));
    UpdateHiding();
}

void ActorAnimController::UpdateCullingMode() {
    // The first match wins. An actor with isAlwaysAnimate still stops when unseen while the main
    // camera is off, but one in the UI always animates.
    const AnimatorCullingMode mode = isInUI                                             ? AnimatorCullingMode::Always
                                     : !Cameras::IsMainCameraEnable() || isCullComplete ? AnimatorCullingMode::StopWhenUnseen
                                     : isAlwaysAnimate                                  ? AnimatorCullingMode::Always
                                                                                        : orignalCullingMode;
    animator->cullingMode = mode;
}

void ActorAnimController::UpdateActorAnimationClip() {
    setting->TryUpdateCheckClipLoad();
    // Clips that hide the actor go first. The other list is requested only when none of them is
    // waiting, and the callback runs when both lists are empty.
    ActivateClips(preActiveClipActiveList);
    if (preActiveClipActiveList.empty()) ActivateClips(onlyPreActiveClipList);
    if (preActiveClipActiveList.empty() && onlyPreActiveClipList.empty()) CallPreActiveAction();
    UpdateHiding();
}

/// Requests the clips that are not active yet, and removes the active ones from the list.
void ActorAnimController::ActivateClips(ClipList& clips) const {
    // A clip that becomes active right upon its request leaves in the same pass. Null entries are
    // dropped too, as they would block the callback forever.
    std::erase_if(clips, [this](const Ref<AnimationClip>& clip) {
        if (!setting->IsActiveClip(clip)) setting->TryActiveClip(clip);
        return !clip || setting->IsActiveClip(clip);
    });
}

/// The callback may request the next clips, so it is cleared before the call.
void ActorAnimController::CallPreActiveAction() {
    if (const auto complete = std::exchange(preActiveAction, nullptr)) complete();
}

void ActorAnimController::UpdateHiding() {
    if (!isInitialized || !setting || !actorRender) return;
    // Hidden means that the default clip is missing or a clip requested with hiding is still
    // waiting.
    const bool wasHidden = std::exchange(isHidden, !setting->IsHaveDefaultClip() || !preActiveClipActiveList.empty());
    // An actor that was visible and stays so needs no call. The change from hidden to visible
    // still gets through, which shows the actor again.
    if (!isHidden && !wasHidden) return;
    actorRender->TrySetForceRenderingOff(isHidden, static_cast<int>(RendererVisibles::RenderingReason::Anim));
}

void ActorAnimController::OnStateChange(int layer) {
    if (!isInitialized || !setting || !animator) return;
    // With everything overridden there is nothing to request, so a waiting callback runs now.
    if (setting->IsAllOVerrided()) return CallPreActiveAction();
    setting->TryActiveClip(animator->GetCurrentClip(layer));
    // During a transition the animator plays two clips, so the next one is requested as well.
    setting->TryActiveClip(animator->GetNextClip(layer));
}

void ActorAnimController::PreActiveClip(const std::string& clipNameStr, bool isForceRenderingOff,
                                        const Callback<void()>& complete) {
    // Without bundles or clips to load, the callback runs at once, inside this call.
    if (!SystemInfos::s_isAssetBundle || !setting || setting->IsAllOVerrided()) return complete();
    // Names are separated by commas, and those that the setting doesn't know are skipped. For
    // "run,jump" with only jump missing, the list keeps jump and the actor stays hidden until it
    // is active.
    for (const std::string& name : Split(clipNameStr, ','))
        if (const Ref<AnimationClip> clip = setting->GetActiveClipInName(name))
            (isForceRenderingOff ? preActiveClipActiveList : onlyPreActiveClipList).push_back(clip);
    // Replaces a callback that is still waiting. It is stored before the update below, which calls
    // it immediately if all clips are already active.
    preActiveAction = complete;
    UpdateActorAnimationClip();
}

void ActorAnimController::Clear() {
    // Drops the waiting callback without calling it. The registration and the animator's mode
    // aren't touched here; the next frame applies the cleared flags.
    preActiveAction = nullptr;
    isMainRole = isInUI = isAlwaysAnimate = isCullComplete = false;
    preActiveClipActiveList.clear();
    onlyPreActiveClipList.clear();
    SetLoadPriority(LoadPriority::ActorAnimationClip);
}

void ActorAnimController::SetLoadPriority(LoadPriority loadPriority) {
    if (setting) setting->SetLoadPriority(loadPriority);
}

float ActorAnimController::GetAnimationClipLength(const Ref<AnimationClip>& clip) const {
    if (!clip) return 0;
    // With bundles the setting gives the length; otherwise the clip's own length is used. A null
    // clip has length 0.
    return SystemInfos::s_isAssetBundle && setting ? setting->GetAnimationClipLength(clip) : clip->length;
}

}    // namespace client
