#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "assets/pools/AssetLoan.h"
#include "engine/animation/AnimatorController.h"

namespace client {

/// The animation clips of one type of figure, loaded on demand. The figure's controller contains small placeholders. The real
/// clips are in bundles of their own, and are loaded when a state that plays one is reached, once for all figures of the type:
///     setting->IncRef();
///     setting->TryActiveClip(placeholder);
///     setting->TryUpdateCheckClipLoad();    // each frame
///     setting->DecRef();                    // the last call releases all clips
/// Until a clip is loaded, the figures play the clip that was loaded before it.
class ActorAnimControllerSetting final : public Object {
public:
    static void Describe();

    struct OverrideClipItem {
        Ref<AnimationClip> clip;    // the placeholder
        std::string overrideBundleName, overrideAssetName;
        float length = 0;    // of the real clip, in seconds
    };
    Ref<AnimatorOverrides> sourceController;    // shared by all figures of this type
    std::vector<OverrideClipItem> overrideClipItems;

    void IncRef();
    void DecRef();

    /// Loads the real clip of a placeholder. If `clip` is not a placeholder, it can be the default until a real clip is loaded.
    void TryActiveClip(const Ref<AnimationClip>& clip);
    /// Shows clips that have been loaded. Only the first call in a frame has an effect.
    void TryUpdateCheckClipLoad();

    /// Whether the real clip of this placeholder is loaded.
    bool IsActiveClip(const Ref<AnimationClip>& clip) const;
    bool IsActiveClipsAllLoaded() const { return loadingSlotList.empty(); }
    bool IsAllOVerrided() const { return loadedOverrideSlotList.size() >= overrideClipItems.size(); }
    bool IsHaveDefaultClip() const { return overrideClipItems.empty() || defaultClip; }
    /// The placeholder with this name, or null.
    Ref<AnimationClip> GetActiveClipInName(const std::string& clipName) const;
    /// For a placeholder, returns the length of the real clip.
    float GetAnimationClipLength(const Ref<AnimationClip>& animationClip);
    void SetLoadPriority(LoadPriority newLoadPriority);

    void OnDestroyed() override { ReleaseAllClips(); }

private:
    void TryInitialize();
    int FindSlot(const Ref<AnimationClip>& clip) const;    // -1 if it is not a placeholder
    void SetDefaultClip(const Ref<AnimationClip>& clip);
    bool TryGetOrLoadClip(int slot);
    void ReleaseAllClips();

    bool isInitialized = false;
    int refCount = 0;
    Ref<AnimationClip> defaultClip;
    std::vector<AssetLoan<AnimationClip>> overrideClips;    // by slot; empty for clips not requested yet
    std::vector<int> loadingSlotList, loadedOverrideSlotList;
    std::unordered_map<ObjectId, int> clipIndexDic;    // slots by placeholder
    LoadPriority loadPriority = LoadPriority::ActorAnimationClip;
    int lastCheckFrameCount = -1;
};

}    // namespace client
