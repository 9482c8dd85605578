#pragma once

#include <map>
#include <string>
#include <vector>

#include "actors/cutscene/Revertable.h"
#include "audio/hosts/WebGLWXAudioSource.h"
#include "core/Client.h"
#include "engine/animation/TimelineDirector.h"
#include "ui/Listening.h"

namespace engine {
class Animator;
class Button;
class SignalReceiver;
}    // namespace engine

namespace client {

class AttachTransform;

/// Plays a cutscene. It stands at the root of its template, above a director with the timeline, the cutscene's camera and its effects;
/// scripts put the game's own figures in:
///     scene:AddActor(hero, "MainRoleActTrack")
///     scene:SetPlayEndCallback(function(state) if state == 0 then PutAway() end end)
///     scene:SetCameraActive(true)
///     scene:Play()
/// Figures get back what they had at the end of play, with `Skip` and with `Stop`. Only `Stop` surely stops the director: one that
/// plays on after `Skip` still moves them.
class CGController final : public Component, public CutsceneClock {
public:
    static void Describe();

    Ref<Transform> Camera;
    Ref<Button> skinBtn;                             // skips
    std::vector<Ref<AttachTransform>> roleEffcts;    // follow bones of the main figure
    std::vector<Ref<Timeline>> timelineAssets;       // others for `SwitchToTimeLine`

    /// Takes another timeline from its beginning; -1 is the template's own, at the time that it is. `mode_index` is a
    /// `DirectorWrapMode`. Faces and hair have to be added again.
    void SwitchToTimeLine(int index, int mode_index);

    /// The track moves this figure from now on. Whoever it moved before is hidden. False without such a track.
    bool AddActor(SceneObject* new_actor, const std::string& track_name);
    /// Face and hair of a figure that are objects of their own: they move as the track moves its body.
    void AddFaceAndHair(SceneObject* face, SceneObject* hair, const std::string& track_name);
    /// Where a track puts its figure. Cutscenes with the same timeline share this, and what is muted.
    void SetActorOffset(const std::string& track_name, Vector3 offset);
    void SetActorRotation(const std::string& track_name, Vector3 angle);
    /// Of all tracks with that name, wherever they stand.
    void SetTrackMute(const std::string& track_name, bool is_mute);
    /// The track moves nobody any more. The director pauses, and this run will have no end that is reported.
    void ClearGenericBinding(const std::string& track);

    /// Gets 0 once when the scene has ended or is skipped, and 1 in each frame in which a holding director rests at its end.
    void SetPlayEndCallback(const Callback<void(int)>& end_callback) { endCallback = end_callback; }
    /// As soon as all clips are there.
    void Play();
    /// Ends it without a report.
    void Stop();
    void Pause();
    void Resume();
    /// Reports the end at once. A director that plays goes on.
    void Skip();
    /// Gives all figures back what they had when they were put in.
    void Clear();

    void SetCameraActive(bool value);
    /// What happens at a signal, by its place in the signal receiver; nothing else does any more.
    void AddSignalCallBack(int idx, const Callback<void()>& signalAction);
    void RemoveSignalCallBack(int idx);
    float GetCurDirectorTime() const override;

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;

private:
    using TrackList = std::vector<std::shared_ptr<AnimationTrack>>;

    /// Face and hair of one figure.
    struct Parts {
        Ref<TimelineDirector> director;
        std::shared_ptr<AnimationTrack> origin;    // moves the body
    };
    /// Whom a track moved before the first figure was put in.
    struct StandIn {
        std::shared_ptr<AnimationTrack> track;
        Ref<SceneObject> figure;
    };

    void OnPlayEnd();
    void SetHdModel();
    void Start();
    void StopWaiting();
    SceneObject* FindPredecessor(const std::shared_ptr<AnimationTrack>& track);
    void ChangeAttachTranform(SceneObject& actor);
    static void SetLODGroupEnabeld(SceneObject& sceneObject, bool enabled);
    static void CloneTrack(const AnimationTrack& originTrack, AnimationTrack& cloneTrack);
    TrackList GetTrackAssetList(const std::string& track_name) const;
    static void RecursionGetTrackAsset(const std::shared_ptr<AnimationTrack>& track_asset, const std::string& track_name,
                                       TrackList& track_list);

    template <class Visit>
    void ForEachAnimator(Visit visit) const;
    template <class Visit>
    void ForEachTopTrack(const std::string& track_name, Visit visit) const;
    Parts MakeParts(const std::string& track_name);
    void KeepPartsInStep();

    Ref<TimelineDirector> director;
    Callback<void(int)> endCallback;
    std::vector<Revertable> newActorList, newPartList;    // the latter are faces and hair
    std::vector<StandIn> standIns;
    std::vector<std::string> effectBones;    // the figure of an earlier run may be gone, and its bones with it
    bool lasIsPlaying = false;               // has been seen playing, and its end is still to come
    bool isWaiting = false;                  // to begin, for late clips
    Ref<Timeline> defaultTimeLineAsset;
    Ref<SignalReceiver> signalReceiver;
    std::map<std::string, Parts> timelineDirectorDic;    // by the track of the body
    std::vector<Ref<Animator>> pausedAnimators;          // that `Pause` has switched off
    Listening clicks;
};

}    // namespace client
