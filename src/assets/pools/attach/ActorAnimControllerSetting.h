#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "assets/pools/AssetLoan.h"
#include "engine/animation/AnimatorController.h"

namespace client {

/// The clips of one kind of figure that arrive late. Its controller names small placeholders; the real clips have bundles of
/// their own and are fetched when a state that plays one is reached, once for all figures of the kind:
///     setting->IncRef();
///     setting->TryActiveClip(placeholder);
///     setting->TryUpdateCheckClipLoad();    // each frame
///     setting->DecRef();                    // the last one gives all clips back
/// Until a clip is there, the figures play the one that came before it.
class ActorAnimControllerSetting final : public Object {
public:
    static void Describe();

    struct OverrideClipItem {
        Ref<AnimationClip> clip;    // the placeholder
        std::string overrideBundleName, overrideAssetName;
        float length = 0;    // of the real one, in seconds
    };
    Ref<AnimatorOverrides> sourceController;    // those of all its figures
    std::vector<OverrideClipItem> overrideClipItems;

    void IncRef();
    void DecRef();

    /// Fetches what stands behind a placeholder. Any other clip can serve until something better is there.
    void TryActiveClip(const Ref<AnimationClip>& clip);
    /// Shows what has arrived; only the first call in a frame does anything.
    void TryUpdateCheckClipLoad();

    /// The real clip behind this placeholder plays.
    bool IsActiveClip(const Ref<AnimationClip>& clip) const;
    bool IsActiveClipsAllLoaded() const { return loadingSlotList.empty(); }
    bool IsAllOVerrided() const { return loadedOverrideSlotList.size() >= overrideClipItems.size(); }
    bool IsHaveDefaultClip() const { return overrideClipItems.empty() || defaultClip; }
    /// The placeholder of that name, or nothing.
    Ref<AnimationClip> GetActiveClipInName(const std::string& clipName) const;
    /// Of a placeholder it is the length of the real clip.
    float GetAnimationClipLength(const Ref<AnimationClip>& animationClip);
    void SetLoadPriority(LoadPriority newLoadPriority);

    void OnDestroyed() override { ReleaseAllClips(); }

private:
    void TryInitialize();
    int FindSlot(const Ref<AnimationClip>& clip) const;    // -1 when it is no placeholder
    void SetDefaultClip(const Ref<AnimationClip>& clip);
    bool TryGetOrLoadClip(int slot);
    void ReleaseAllClips();

    bool isInitialized = false;
    int refCount = 0;
    Ref<AnimationClip> defaultClip;
    std::vector<AssetLoan<AnimationClip>> overrideClips;    // by slot; those that were asked for
    std::vector<int> loadingSlotList, loadedOverrideSlotList;
    std::unordered_map<ObjectId, int> clipIndexDic;    // the slots of the placeholders
    LoadPriority loadPriority = LoadPriority::ActorAnimationClip;
    int lastCheckFrameCount = -1;
};

}    // namespace client
