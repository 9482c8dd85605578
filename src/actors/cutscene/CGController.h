#pragma once

#include <map>
#include <string>
#include <vector>

#include "actors/cutscene/Revertable.h"
#include "audio/hosts/WebGLWXAudioSource.h"
#include "core/Client.h"
#include "core/util/Listening.h"
#include "engine/animation/TimelineDirector.h"

namespace engine {
class Animator;
class Button;
class SignalReceiver;
}    // namespace engine

namespace client {

class AttachTransform;

/// Plays a cutscene. It is on the root object of the template, above a director with the timeline, the cutscene's camera and its
/// effects. Scripts add the game's own figures:
///     scene:AddActor(hero, "MainRoleActTrack")
///     scene:SetPlayEndCallback(function(state) if state == 0 then HideStage() end end)
///     scene:SetCameraActive(true)
///     scene:Play()
/// At the end, the figures get back the state that they had before the scene. `Skip` and `Stop` do the same, but `Skip` does not
/// stop the director: while that plays on, it still moves the figures.
class CGController final : public Component, public CutsceneClock {
public:
    static void Describe();

    Ref<Transform> Camera;
    Ref<Button> skinBtn;                             // skips the scene
    std::vector<Ref<AttachTransform>> roleEffcts;    // attached to bones of the main figure
    std::vector<Ref<Timeline>> timelineAssets;       // alternatives for `SwitchToTimeLine`

    /// Plays another timeline from its beginning; -1 selects the template's own at its current time. `mode_index` is a
    /// `DirectorWrapMode`. Faces and hair must be added again.
    void SwitchToTimeLine(int index, int mode_index);

    /// Lets the track move this figure, and hides the one that it moved before. Returns false if there is no such track.
    bool AddActor(SceneObject* new_actor, const std::string& track_name);
    /// For a figure whose face and hair are separate objects. They move as the track moves its body.
    void AddFaceAndHair(SceneObject* face, SceneObject* hair, const std::string& track_name);
    /// Where a track places its figure. Cutscenes with the same timeline share these values, and the muted tracks.
    void SetActorOffset(const std::string& track_name, Vector3 offset);
    void SetActorRotation(const std::string& track_name, Vector3 angle);
    /// Mutes all tracks with this name, at any depth.
    void SetTrackMute(const std::string& track_name, bool is_mute);
    /// Detaches the figure from the track. The director pauses, and the end of this run is not reported.
    void ClearGenericBinding(const std::string& track);

    /// The callback gets 0 once, when the scene has ended or was skipped. A director in hold mode rests at its end instead, and
    /// the callback then gets 1 in each frame.
    void SetPlayEndCallback(const Callback<void(int)>& end_callback) { endCallback = end_callback; }
    /// Starts as soon as all clips are loaded.
    void Play();
    /// Ends the scene without calling the end callback.
    void Stop();
    void Pause();
    void Resume();
    /// Calls the end callback at once. A director that is playing plays on.
    void Skip();
    /// Restores the state that the figures had when they were added.
    void Clear();
    /// Takes a figure out of any scene that it was added to, and restores its state. The scene plays on without it.
    static void RemoveFromScenes(SceneObject& figure);

    void SetCameraActive(bool value);
    /// Replaces the reaction to a signal. `idx` is the signal's index in the signal receiver.
    void AddSignalCallBack(int idx, const Callback<void()>& signalAction);
    void RemoveSignalCallBack(int idx);
    float GetCurDirectorTime() const override;

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    using TrackList = std::vector<std::shared_ptr<AnimationTrack>>;

    /// Face and hair of one figure.
    struct Parts {
        Ref<TimelineDirector> director;
        std::shared_ptr<AnimationTrack> origin;    // the track that moves the body
    };
    /// The figure that a track moved before the first one was added.
    struct StandIn {
        std::shared_ptr<AnimationTrack> track;
        Ref<SceneObject> figure;
    };

    void OnPlayEnd();
    void RemoveActor(SceneObject& figure);
    /// Restores the figures for which `leaves` returns true, and removes them from the scene.
    template <class Leaves>
    void Restore(Leaves leaves);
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

    static std::vector<Ref<CGController>> controllers;    // all that exist

    Ref<TimelineDirector> director;
    Callback<void(int)> endCallback;
    std::vector<Revertable> newActorList, newPartList;    // the latter are faces and hair
    std::vector<StandIn> standIns;
    std::vector<std::string> effectBones;    // bone names; the figure of an earlier run may be destroyed, and its bones with it
    bool lasIsPlaying = false;               // the scene has been seen playing, and its end is not yet handled
    bool isWaiting = false;                  // for late clips before it starts
    Ref<Timeline> defaultTimeLineAsset;
    Ref<SignalReceiver> signalReceiver;
    std::map<std::string, Parts> timelineDirectorDic;    // keyed by the track of the body
    std::vector<Ref<Animator>> pausedAnimators;          // disabled by `Pause`
    Listening clicks;
};

}    // namespace client
