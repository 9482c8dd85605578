#pragma once

#include <map>

#include "assets/pools/attach/AssetsTogether.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/TimelineDirector.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Loads the animation clips that a template leaves out of its timeline, and inserts them all at once. The director on or below
/// this object then starts again.
///     {"type": "TimelineAssetAttach", "tracks": [
///         {"trackObj": "hero", "clipAssetItems": [{"assetGuidStrId": "$asset:anims/hero/bow.clip", "clipAsset": 0}]}]}
class TimelineAssetAttach final : public Component, public IAssetAttach {
public:
    static void Describe();

    enum class TrackType { AnimationTrack };
    struct ClipAssetItem {
        std::int32_t assetGuidStrId = 0;
        int clipAsset = -1;    // index of the slot for the clip
    };
    struct TrackItem {
        TrackType trackType = TrackType::AnimationTrack;
        Ref<Timeline> timeline;    // if null, the director's timeline
        std::string trackObj;      // name of a track at any depth
        std::vector<ClipAssetItem> clipAssetItems;
    };
    std::vector<TrackItem> tracks;

    /// Plays the timeline now, or as soon as all clips are loaded.
    void TryPlay();
    /// Cancels a `TryPlay` that still waits for clips.
    void Withdraw();

    void OnEnabled() override { TryInitialize(); }
    void OnFrame() override;
    void OnDestroyed() override { clips.Return(); }
    void ListAssets(std::vector<AssetToFetch>& assets) const override;

private:
    void TryInitialize();
    void ApplyAllAssets();
    void Fill(const TrackItem& item) const;
    TimelineDirector* FindDirector() const { return owner.GetComponentInChildren<TimelineDirector>(true); }

    AssetsTogether<AnimationClip> clips;
    std::map<std::int32_t, std::size_t> loadAssetDic;    // indices into `clips`, by string id
    bool isInitialized = false, isAllLoaded = false;
    bool isWanted = false;       // `TryPlay` has set the director's `playOnAwake`
    bool isWithdrawn = false;    // `Withdraw` was called after `TryPlay`
};

}    // namespace client
