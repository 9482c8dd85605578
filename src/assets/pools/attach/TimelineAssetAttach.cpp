/*
 * Borrows the clips of all listed tracks, waits until they are complete, and then writes them into
 * the slots of the timeline's tracks. `TryInitialize` starts the loans once, `OnFrame` polls them,
 * and `ApplyAllAssets` fills the slots and restarts the director if it should be playing.
 * `TryPlay` and `Withdraw` use the director's `playOnAwake` as a note that playback is wanted, and
 * `isWanted` remembers whether that note must be removed again.
 */
#include "assets/pools/attach/TimelineAssetAttach.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "core/log/WebGLLogs.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

// Searches depth first and returns the first match, so a child of an earlier track wins over a
// later track at the top level. The pointer is valid only as long as the timeline keeps the track.
AnimationTrack* FindTrack(const std::vector<std::shared_ptr<AnimationTrack>>& tracks, const std::string& name) {
    for (const std::shared_ptr<AnimationTrack>& track : tracks) {
        if (track->name == name) return track.get();
        if (AnimationTrack* below = FindTrack(track->tracks, name)) return below;
    }
    return nullptr;
}

}    // namespace

void TimelineAssetAttach::Describe() {
    DescribeEnum<TrackType>("TimelineAssetAttach.TrackType", {{"AnimationTrack", TrackType::AnimationTrack}});
    Description<ClipAssetItem>("TimelineAssetAttach.ClipAssetItem")
        .Stored("assetGuidStrId", &ClipAssetItem::assetGuidStrId)
        .Stored("clipAsset", &ClipAssetItem::clipAsset);
    Description<TrackItem>("TimelineAssetAttach.TrackItem")
        .Stored("trackType", &TrackItem::trackType)
        .Stored("timeline", &TrackItem::timeline)
        .Stored("trackObj", &TrackItem::trackObj)
        .Stored("clipAssetItems", &TrackItem::clipAssetItems);
    Description<TimelineAssetAttach>("SrpEngine.WebGL.TimelineAssetAttach")
        .Base<Component>()
        .Stored("tracks", &TimelineAssetAttach::tracks);
}

void TimelineAssetAttach::TryInitialize() {
    // The order of the conditions matters: outside asset bundle mode `isInitialized` stays false,
    // and `OnFrame` does nothing.
    if (!SystemInfos::s_isAssetBundle || std::exchange(isInitialized, true)) return;
    for (const TrackItem& track : tracks)
        for (const ClipAssetItem& item : track.clipAssetItems)
            if (!loadAssetDic.contains(item.assetGuidStrId) &&
                clips.Add(AnimationClipPools::Instance().Borrow(item.assetGuidStrId, LoadPriority::WxSync)))
                loadAssetDic[item.assetGuidStrId] = clips.Count() - 1;
}

void TimelineAssetAttach::ListAssets(std::vector<AssetToFetch>& assets) const {
    for (const TrackItem& track : tracks)
        for (const ClipAssetItem& item : track.clipAssetItems)
            if (item.assetGuidStrId > 0) assets.push_back({item.assetGuidStrId, &TypeOf<AnimationClip>()});
}

void TimelineAssetAttach::OnFrame() {
    if (!isInitialized || isAllLoaded || !clips.TryGetAll()) return;
    isAllLoaded = true;
    if (clips.Count() > 0) ApplyAllAssets();
}

void TimelineAssetAttach::ApplyAllAssets() {
    for (const TrackItem& item : tracks) Fill(item);
    TimelineDirector* director = FindDirector();
    if (!director || director->IsPaused()) return;
    // A director that already runs is restarted too, so that it plays with the clips just
    // inserted.
    if (director->IsPlaying() || (director->playOnAwake && !isWithdrawn)) {
        director->Stop();
        director->Play();
    }
    Withdraw();    // so that a copy reused from the pool does not play by itself
}

void TimelineAssetAttach::Fill(const TrackItem& item) const {
    const TimelineDirector* director = FindDirector();
    const Ref<Timeline> timeline = item.timeline || !director ? item.timeline : director->timeline;
    AnimationTrack* track = timeline ? FindTrack(timeline->tracks, item.trackObj) : nullptr;
    for (std::size_t i = 0; i < item.clipAssetItems.size(); ++i) {
        const ClipAssetItem& clip = item.clipAssetItems[i];
        // The first bad entry ends the work on this track item, while `ApplyAllAssets` still goes
        // on with the others.
        if (!track || clip.clipAsset < 0 || clip.clipAsset >= static_cast<int>(track->slots.size()))
            return WebGLLogs::LogError(
                WebGLLogType::Error_One,
                Format("[TrimelineAssetAttach] 1 ApplyAllAssets，clipAsset is null，请重新收集资源, {0}  index:{1}", owner.name,
                       i));
        const auto loaded = loadAssetDic.find(clip.assetGuidStrId);
        if (loaded == loadAssetDic.end())
            return WebGLLogs::LogError(
                WebGLLogType::Error_One,
                Format("[TrimelineAssetAttach] 2 ApplyAllAssets，animtionClip使用出错，请重新收集资源, {0}", owner.name));
        track->slots[clip.clipAsset].clip = clips.Get(loaded->second);
    }
}

void TimelineAssetAttach::TryPlay() {
    TryInitialize();
    TimelineDirector* director = FindDirector();
    if (!director) return;
    // Without clips to wait for, playing needs no detour through `playOnAwake`.
    if (clips.Count() == 0 || isAllLoaded) return director->Play();
    isWithdrawn = false;
    // Remembers a change only if the flag was off before. A second call finds it on, and `|=`
    // keeps the first result. A flag that the template had set itself is thus never cleared by
    // `Withdraw`.
    isWanted |= !std::exchange(director->playOnAwake, true);
}

void TimelineAssetAttach::Withdraw() {
    isWithdrawn = true;
    TimelineDirector* director = FindDirector();
    if (std::exchange(isWanted, false) && director) director->playOnAwake = false;
}

}    // namespace client
