#pragma once

#include <map>

#include "assets/pools/attach/AssetsTogether.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/animation/TimelineDirector.h"

namespace client {

/// Brings a timeline the clips that its template leaves out, all at once. The director below then starts anew.
///     {"type": "TimelineAssetAttach", "tracks": [
///         {"trackObj": "hero", "clipAssetItems": [{"assetGuidStrId": "$asset:anims/hero/bow.clip", "clipAsset": 0}]}]}
class TimelineAssetAttach final : public Component, public IAssetAttach {
public:
    static void Describe();

    enum class TrackType { AnimationTrack };
    struct ClipAssetItem {
        std::int32_t assetGuidStrId = 0;
        int clipAsset = -1;    // the number of the slot that gets it
    };
    struct TrackItem {
        TrackType trackType = TrackType::AnimationTrack;
        Ref<Timeline> timeline;    // none: that of the director
        std::string trackObj;      // the name of the track, wherever it stands
        std::vector<ClipAssetItem> clipAssetItems;
    };
    std::vector<TrackItem> tracks;

    /// Now, or as soon as all clips are there.
    void TryPlay();
    /// It need not start any more when they come.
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
    std::map<std::int32_t, std::size_t> loadAssetDic;    // places in `clips`
    bool isInitialized = false, isAllLoaded = false;
    bool isWanted = false;       // `TryPlay` has made the director play on awake
    bool isWithdrawn = false;    // since then
};

}    // namespace client
