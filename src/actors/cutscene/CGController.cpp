/*
 * Runs a cutscene: binds figures to the tracks of a timeline, plays it and puts the figures back
 * afterwards. `AddActor` and `AddFaceAndHair` save what they bind in two lists; `OnFrame` watches
 * for the end, and `OnPlayEnd`, `Stop` and `RemoveActor` restore from these lists. Faces and hair
 * play on a second director for each body track, which `KeepPartsInStep` holds to the main one.
 * Switching figures and calling callbacks can destroy objects, so references are checked again
 * after such calls.
 */
#include "actors/cutscene/CGController.h"

#include <algorithm>

#include "actors/bones/BindBones.h"
#include "actors/cutscene/AttachTransform.h"
#include "actors/render/ActorRender.h"
#include "assets/pools/attach/TimelineAssetAttach.h"
#include "core/util/TransformExtensions.h"
#include "engine/animation/Animator.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/LodGroup.h"
#include "engine/object/Describe.h"
#include "engine/ui/controls/Button.h"

namespace client {
namespace {

/// For parts attached to the body: they already move with it.
void LeaveInPlace(AnimationTrack& track) {
    track.position = {};
    track.rotation = noRotation;
    for (AnimationTrack::Slot& slot : track.slots) {
        slot.position = {};
        slot.rotation = noRotation;
    }
}

// A null object is never contained, so it does not match entries whose object has been destroyed.
bool Contains(const std::vector<Revertable>& list, const SceneObject* object) {
    return object && std::any_of(list.begin(), list.end(), [&](const Revertable& entry) { return entry.GetObject() == object; });
}

// Adding an object twice keeps the state saved the first time.
void SaveState(SceneObject& object, std::vector<Revertable>& list) {
    // A second entry would save the figure as the scene has already changed it.
    if (!Contains(list, &object)) list.emplace_back(object);
}

/// Removes the entries that match, and returns them.
template <class Matches>
std::vector<Revertable> Take(std::vector<Revertable>& list, Matches matches) {
    // Entries that stay move to the front and matching ones to the back, both in their old order.
    // The matches leave the list before the caller reverts them, so code that runs meanwhile may
    // change the list.
    const auto taken = std::stable_partition(list.begin(), list.end(), [&](const Revertable& entry) { return !matches(entry); });
    std::vector<Revertable> entries(taken, list.end());
    list.erase(taken, list.end());
    return entries;
}

}    // namespace

// The existing controllers, entered on creation and removed on destruction, so that
// `RemoveFromScenes` also reaches scenes that are not playing.
std::vector<Ref<CGController>> CGController::controllers;

void CGController::Describe() {
    Description<CGController>("CGController")
        .Base<Component>()
        .Field("Camera", &CGController::Camera)
        .Stored("skinBtn", &CGController::skinBtn)
        .Stored("roleEffcts", &CGController::roleEffcts)
        .Stored("timelineAssets", &CGController::timelineAssets)
        .Property("CurDirectorTime", &CGController::GetCurDirectorTime)
        .Method("SwitchToTimeLine", &CGController::SwitchToTimeLine)
        .Method("AddActor", &CGController::AddActor)
        .Method("AddFaceAndHair", &CGController::AddFaceAndHair)
        .Method("SetActorOffset", &CGController::SetActorOffset)
        .Method("SetActorRotation", &CGController::SetActorRotation)
        .Method("SetTrackMute", &CGController::SetTrackMute)
        .Method("SetPlayEndCallback", &CGController::SetPlayEndCallback)
        .Method("Play", &CGController::Play)
        .Method("Stop", &CGController::Stop)
        .Method("Pause", &CGController::Pause)
        .Method("Resume", &CGController::Resume)
        .Method("Skip", &CGController::Skip)
        .Method("Clear", &CGController::Clear)
        .Method("SetCameraActive", &CGController::SetCameraActive)
        .Method("AddSignalCallBack", &CGController::AddSignalCallBack)
        .Method("RemoveSignalCallBack", &CGController::RemoveSignalCallBack)
        .Method("ClearGenericBinding", &CGController::ClearGenericBinding);
}

void CGController::OnCreated() {
    controllers.emplace_back(this);
    director = owner.GetComponentInChildren<TimelineDirector>();
    signalReceiver = owner.GetComponent<SignalReceiver>();
    // Kept because `SwitchToTimeLine` replaces the director's timeline; a negative index brings
    // this one back.
    if (director) defaultTimeLineAsset = director->timeline;
    if (skinBtn) clicks.Begin(*skinBtn, skinBtn->onClick, [this] { Skip(); });
}

void CGController::OnDestroyed() { std::erase(controllers, this); }

void CGController::OnStart() {
    // Inside this class `Camera` is the field, so the type needs its namespace.
    if (engine::Camera* camera = Camera ? Camera->owner.GetComponent<engine::Camera>() : nullptr)
        camera->wantsDepthTexture = true;
}

// `lasIsPlaying` records that the director was seen playing, so the end is noticed as a change and
// reported once with 0. A director paused at 3 of 10 seconds is not over, while one that stands at
// 0 or at its duration is.
void CGController::OnFrame() {
    if (!director) return;
    KeepPartsInStep();
    if (lasIsPlaying) {
        const bool isAtEnd = director->GetTime() >= director->GetDuration();
        if (director->wrapMode == DirectorWrapMode::Hold && isAtEnd) {
            // While a scene holds its last frame, this is called with 1 in each frame. It is a
            // copy because the callback may set another one or call `Stop`, which empties the
            // field.
            const Callback<void(int)> call = endCallback;
            call(1);
            if (!director) return;
        }
        const bool isOver = director->GetTime() <= 0 || director->GetTime() >= director->GetDuration();
        // `lasIsPlaying` is tested again, as a callback that called `Stop` has already ended the
        // scene.
        if (lasIsPlaying && !director->IsPlaying() && isOver) {
            lasIsPlaying = false;
            OnPlayEnd();
        }
        // After an end the code goes on, so a scene that the callback has just started is noticed
        // in the same frame.
        if (lasIsPlaying) return;
    }
    if (director && director->IsPlaying()) {
        lasIsPlaying = true;
        isWaiting = false;
    }
}

// The figures are restored before the callback runs, so it can add the same ones to its next
// scene.
void CGController::OnPlayEnd() {
    Clear();
    std::exchange(endCallback, {})(0);    // the callback may start the next scene and set another callback
}

// A negative index selects the default timeline, a valid one a stored timeline from its beginning,
// and one that is too large changes nothing: of three timelines, 2 is the last and 3 is ignored.
// The mode is set separately, if the enum has such a value.
void CGController::SwitchToTimeLine(int index, int mode_index) {
    if (director) {
        if (index < 0) {
            director->timeline = defaultTimeLineAsset;
        } else if (static_cast<std::size_t>(index) < timelineAssets.size()) {
            director->timeline = timelineAssets[static_cast<std::size_t>(index)];
            director->SetTime(0);
        }
        if (EnumOf<DirectorWrapMode>().Takes(mode_index)) director->wrapMode = static_cast<DirectorWrapMode>(mode_index);
    }
    // The directors for faces and hair were built from the old timeline, so `AddFaceAndHair` has
    // to make new ones. The map is emptied first, so code called while they are destroyed cannot
    // disturb the loop.
    for (const auto& [track, parts] : std::exchange(timelineDirectorDic, {})) {
        if (!parts.director) continue;
        parts.director->Stop();    // otherwise it would place its figures once more when it is destroyed
        Destroy(&parts.director->owner);
    }
}

// ---- Figures

template <class Visit>
void CGController::ForEachTopTrack(const std::string& track_name, Visit visit) const {
    // Only the top level is searched, unlike in `GetTrackAssetList`, and several tracks of the
    // same name are all visited.
    if (!director || !director->timeline) return;
    for (const std::shared_ptr<AnimationTrack>& track : director->timeline->tracks)
        if (track && track->name == track_name) visit(track);
}

// Binds the figure in place of the track's earlier one, which is hidden, and saves its state for
// `Clear`. Returns false without a figure, a timeline or the track, or if the figure or the
// director is destroyed on the way. The animator is added even if the track turns out to be
// missing.
bool CGController::AddActor(SceneObject* new_actor, const std::string& track_name) {
    if (!new_actor || !director || !director->timeline) return false;
    new_actor->GetOrAddComponent<Animator>();
    if (BindBones* bones = new_actor->GetComponent<BindBones>()) bones->SetOpenCullingTest(false);
    const std::shared_ptr<AnimationTrack> track = director->timeline->FindTrack(track_name);
    if (!track) return false;

    const Ref<SceneObject> actor = new_actor;    // activating or deactivating a figure runs other code, which may destroy it
    if (SceneObject* old = FindPredecessor(track)) {
        const AttachTransform* place = old->GetComponent<AttachTransform>();
        // The new figure takes over the attachment of its predecessor, unless it brings its own.
        if (place && !actor->GetComponent<AttachTransform>()) {
            AttachTransform& copy = *actor->AddComponent<AttachTransform>();
            copy.target = place->target;
            copy.offset = place->offset;
            copy.rotation = place->rotation;
        }
        // Adding the bound figure again must not hide it.
        if (old != new_actor) old->SetActive(false);
        if (actor) actor->SetActive(true);
        if (!actor || !director) return false;
    }
    director->Bind(track, actor);
    // The role's effects hang on bones of the figure on this track, so the other tracks leave them
    // alone.
    if (track_name == "MainRoleActTrack") ChangeAttachTranform(*actor);
    SetLODGroupEnabeld(*actor, false);
    SaveState(*actor, newActorList);
    return true;
}

// Finds the figure that a new one replaces. The first call for a track notes the figure bound
// there. Say that is S: adding A returns S, and adding B in the same run returns A, which is in
// `newActorList`. After `Clear` the list is empty, so adding C returns S again, although B is
// still bound.
SceneObject* CGController::FindPredecessor(const std::shared_ptr<AnimationTrack>& track) {
    SceneObject* const bound = director->GetBound(*track);
    const auto known = std::find_if(standIns.begin(), standIns.end(), [&](const StandIn& one) { return one.track == track; });
    if (known == standIns.end()) {
        standIns.push_back({track, bound});
        return bound;
    }
    // Scenes come from a pool. A figure that was bound in an earlier run no longer belongs to this scene, so it must not be
    // hidden.
    return Contains(newActorList, bound) ? bound : known->figure.Get();
}

// Moves each effect to the bone of the same name in the new figure; if there is none, the effect
// keeps its target. The names are stored because a target may be null by the time the next figure
// comes, and its bone could not be told otherwise.
void CGController::ChangeAttachTranform(SceneObject& actor) {
    effectBones.resize(roleEffcts.size());
    for (std::size_t i = 0; i < roleEffcts.size(); ++i) {
        const Ref<AttachTransform>& effect = roleEffcts[i];
        if (!effect) continue;
        if (effect->target) effectBones[i] = effect->target->owner.name;
        if (effectBones[i].empty()) continue;
        if (Transform* bone = TransformExtensions::FindByName(actor.GetTransform(), effectBones[i])) effect->target = bone;
    }
}

// Switches the group together with the skinned renderers that have "LOD" in their names, in
// capitals. With false, "Body_LOD1" disappears and "Body" stays as it is. A figure without a group
// is left alone.
void CGController::SetLODGroupEnabeld(SceneObject& sceneObject, bool enabled) {
    LodGroup* group = sceneObject.GetComponent<LodGroup>();
    if (!group) return;
    group->SetEnabled(enabled);
    for (SkinnedMeshRenderer* renderer : sceneObject.GetComponentsInChildren<SkinnedMeshRenderer>())
        if (renderer->owner.name.find("LOD") != std::string::npos) renderer->SetEnabled(enabled);
}

// Reverts and forgets the figures and parts for which `leaves` is true, along with entries whose
// object is gone. `Clear` takes everything, `RemoveActor` what belongs to one figure.
template <class Leaves>
void CGController::Restore(Leaves leaves) {
    const auto isLeaving = [&](const Revertable& entry) { return !entry.GetObject() || leaves(*entry.GetObject()); };
    for (const Revertable& entry : Take(newActorList, isLeaving)) {
        entry.Revert();
        SceneObject* const actor = entry.GetObject();
        if (!actor) continue;
        DestroyNow(actor->GetComponent<AttachTransform>());    // at once, as the figure may be added again in this frame
        SetLODGroupEnabeld(*actor, true);
        if (Animator* animator = actor->GetComponent<Animator>()) animator->Rebind();
        entry.RevertPlace();    // again, as `Rebind` may have moved the figure to its place in the scene
    }
    // Parts only get their pose and place back; the rest of their state is not reverted here.
    for (const Revertable& entry : Take(newPartList, isLeaving)) {
        Animator* animator = entry.GetObject() ? entry.GetObject()->GetComponent<Animator>() : nullptr;
        if (animator) animator->Rebind();
        entry.RevertPlace();
    }
    // If the scene is paused, their animators must run again.
    std::vector<Ref<Animator>> paused;
    // The animators are only collected here and enabled in a second loop, since enabling one may
    // run code that changes `pausedAnimators` during the removal.
    std::erase_if(pausedAnimators, [&](const Ref<Animator>& animator) {
        if (animator && !leaves(animator->owner)) return false;
        paused.push_back(animator);
        return true;
    });
    for (const Ref<Animator>& animator : paused)
        if (animator) animator->SetEnabled(true);
}

// Puts all figures and parts back, but neither stops the directors nor drops the callback; `Stop`
// does both.
void CGController::Clear() {
    Restore([](const SceneObject&) { return true; });
    if (director) director->ClearSavedPlaces();    // the director may play on
    for (const auto& [track, parts] : timelineDirectorDic)
        if (parts.director) parts.director->ClearSavedPlaces();
}

// The directors let go of the figure first, so that they do not move it again once `Restore` has
// put it back.
void CGController::RemoveActor(SceneObject& figure) {
    if (director) director->Release(figure);
    for (const auto& [track, parts] : timelineDirectorDic)
        if (parts.director) parts.director->Release(figure);
    Restore([&](const SceneObject& object) { return object.IsChildOf(figure); });
    // The effects must not hold on to bones of a figure that leaves. If `ChangeAttachTranform` has
    // noted the bone's name, the next figure can take the effect over.
    for (const Ref<AttachTransform>& effect : roleEffcts)
        if (effect && effect->target && effect->target->owner.IsChildOf(figure)) effect->target = nullptr;
}

void CGController::RemoveFromScenes(SceneObject& figure) {
    const Ref<SceneObject> held = &figure;    // restoring it may call code that destroys it
    // Loops over a copy, as restoring a figure may create or destroy controllers.
    for (const Ref<CGController>& controller : std::vector(controllers))
        if (controller && held) controller->RemoveActor(*held);
}

// The offset is written into the timeline's track itself, so it outlasts `Clear`. Values that are
// not finite are ignored.
void CGController::SetActorOffset(const std::string& track_name, Vector3 offset) {
    if (!IsFinite(offset)) return;
    ForEachTopTrack(track_name, [&](const auto& track) { track->position = offset; });
}

void CGController::SetActorRotation(const std::string& track_name, Vector3 angle) {
    if (!IsFinite(angle)) return;
    ForEachTopTrack(track_name, [&](const auto& track) { track->rotation = FromEuler(angle); });
}

// Also reaches tracks nested in others. `MakeParts` passes over muted child tracks and chooses
// only once, so these have to be muted before the first `AddFaceAndHair`.
void CGController::SetTrackMute(const std::string& track_name, bool is_mute) {
    for (const std::shared_ptr<AnimationTrack>& track : GetTrackAssetList(track_name)) track->isMuted = is_mute;
}

CGController::TrackList CGController::GetTrackAssetList(const std::string& track_name) const {
    TrackList found;
    if (director && director->timeline)
        for (const std::shared_ptr<AnimationTrack>& track : director->timeline->tracks)
            RecursionGetTrackAsset(track, track_name, found);
    return found;
}

// Adds a parent before its children, and goes on below a match, so nested tracks of the same name
// are found too.
void CGController::RecursionGetTrackAsset(const std::shared_ptr<AnimationTrack>& track_asset, const std::string& track_name,
                                          TrackList& track_list) {
    if (!track_asset) return;
    if (track_asset->name == track_name) track_list.push_back(track_asset);
    for (const std::shared_ptr<AnimationTrack>& child : track_asset->tracks)
        RecursionGetTrackAsset(child, track_name, track_list);
}

// Pauses the scene and empties the track. Its noted figure is forgotten as well, so the next
// `AddActor` finds no predecessor to hide. The figure's saved state stays in the list until it is
// restored.
void CGController::ClearGenericBinding(const std::string& track) {
    if (director) director->Pause();
    ForEachTopTrack(track, [&](const auto& top) {
        director->Bind(top, nullptr);
        std::erase_if(standIns, [&](const StandIn& one) { return one.track == top; });
    });
    lasIsPlaying = false;
}

// ---- Faces and hair

void CGController::AddFaceAndHair(SceneObject* face, SceneObject* hair, const std::string& track_name) {
    if (!director || !director->timeline) return;
    Parts& parts = timelineDirectorDic[track_name];
    // Made once for each body track and then reused, so a later call can exchange the face or the
    // hair. Passing null unbinds that part.
    if (!parts.director) parts = MakeParts(track_name);
    const Ref<Timeline> timeline = parts.director->timeline;
    if (!timeline) return;
    const std::shared_ptr<AnimationTrack> bodyTrack = director->timeline->FindTrack(track_name);
    const SceneObject* const body = bodyTrack ? director->GetBound(*bodyTrack) : nullptr;
    for (const auto& [name, part] : {std::pair("face", face), std::pair("hair", hair)}) {
        const std::shared_ptr<AnimationTrack> track = timeline->FindTrack(name);
        // If the body's track was not found, `MakeParts` added no tracks, so the loop ends here
        // before `origin` is used.
        if (!track) continue;
        parts.director->Bind(track, part);
        // Copied at each call, which also brings back the offsets that `LeaveInPlace` cleared for
        // an earlier part.
        CloneTrack(*parts.origin, *track);
        if (!part) continue;
        // The track's offset would count twice here: with a body moved by 3, its face would be
        // moved by 6.
        if (body && part->IsChildOf(*body)) LeaveInPlace(*track);
        SaveState(*part, newPartList);
    }
    KeepPartsInStep();
}

CGController::Parts CGController::MakeParts(const std::string& track_name) {
    Parts parts;
    SceneObject& object = SceneObject::Create(owner.name + "_face_hair", &owner);
    parts.director = object.AddComponent<TimelineDirector>();
    parts.director->wrapMode = director->wrapMode;
    parts.director->playOnAwake = director->playOnAwake;
    parts.director->timeUpdateMode = director->timeUpdateMode;
    parts.director->initialTime = director->initialTime;

    const Ref<Timeline> timeline = MakeAsset<Timeline>();
    timeline->length = director->GetDuration();    // so that both end together, even if the body's track ends earlier
    parts.director->timeline = timeline;
    parts.origin = director->timeline->FindTrack(track_name);
    if (!parts.origin) return parts;
    // Takes the last child track that is not muted, or the track itself if there is none. Of the
    // children A, B and C with C muted, B is copied.
    for (auto child = parts.origin->tracks.rbegin(); child != parts.origin->tracks.rend(); ++child) {
        if ((*child)->isMuted) continue;
        parts.origin = *child;
        break;
    }
    for (const char* name : {"face", "hair"}) timeline->AddTrack(name);
    return parts;
}

// Copies everything but the name, by which `AddFaceAndHair` finds the track again. The child
// tracks are dropped because the copied pointers would share them with the original.
void CGController::CloneTrack(const AnimationTrack& originTrack, AnimationTrack& cloneTrack) {
    const std::string name = std::move(cloneTrack.name);
    cloneTrack = originTrack;
    cloneTrack.name = name;
    cloneTrack.isMuted = false;
    cloneTrack.tracks.clear();
}

// The body may start late, when its clips are loaded, or it may be paused or set to another time. Its parts follow all of this.
void CGController::KeepPartsInStep() {
    if (!director) return;
    for (const auto& [track, parts] : timelineDirectorDic) {
        if (!parts.director || !parts.director->timeline) continue;
        TimelineDirector& follower = *parts.director;
        for (const std::shared_ptr<AnimationTrack>& copy : follower.timeline->tracks) {
            // Slots are compared by index, so a copy with another number of slots is skipped.
            if (!parts.origin || copy->slots.size() != parts.origin->slots.size()) continue;
            for (std::size_t i = 0; i < copy->slots.size(); ++i) {
                if (copy->slots[i].clip == parts.origin->slots[i].clip) continue;
                copy->slots[i].clip = parts.origin->slots[i].clip;
                follower.Stop();    // the follower looks up its clips when it starts
            }
        }
        // A main director that does not play is taken as paused if its time is above 0, and as
        // stopped otherwise. Paused at 3.5 seconds, it leaves the follower paused and set to 3.5.
        // The time comes last, after the changes of state.
        if (director->IsPlaying()) {
            follower.Play();
        } else if (director->GetTime() > 0) {
            follower.Pause();
        } else {
            follower.Stop();
        }
        if (follower.GetTime() != director->GetTime()) follower.SetTime(director->GetTime());
    }
}

// ---- Playing

void CGController::Play() {
    if (!director) return;
    Start();
    SetHdModel();
}

// Needs a director, which `Play` and `Resume` check. The clips may not be ready yet; then
// `isWaiting` stays true until `OnFrame` sees the director play.
void CGController::Start() {
    if (TimelineAssetAttach* clips = owner.GetComponent<TimelineAssetAttach>())
        clips->TryPlay();
    else
        director->Play();
    isWaiting = !director->IsPlaying();
    KeepPartsInStep();
}

// The request is withdrawn too, so that it does not start a scene that has been stopped or
// skipped.
void CGController::StopWaiting() {
    isWaiting = false;
    if (TimelineAssetAttach* clips = owner.GetComponent<TimelineAssetAttach>()) clips->Withdraw();
}

void CGController::SetHdModel() {
    for (ActorRender* actor : owner.GetComponentsInChildren<ActorRender>(true)) actor->SetIsHdTexture(true);
}

// Ends the scene without calling the callback, unlike `Skip`. The directors restore their figures
// first, so the states saved by this class have the last word in `Clear`.
void CGController::Stop() {
    if (!director) return;
    StopWaiting();
    director->StopAndRestoreFigures();    // after `Skip` the director may still move figures that are no longer in the list
    lasIsPlaying = false;                 // otherwise the next scene would end while it is being prepared
    for (const auto& [track, parts] : timelineDirectorDic)
        if (parts.director) parts.director->StopAndRestoreFigures();
    Clear();
    endCallback = {};
}

// Visits the animators below this object and those of the added figures. A figure that is also
// below this object is visited twice, so `visit` must bear that.
template <class Visit>
void CGController::ForEachAnimator(Visit visit) const {
    std::vector<Ref<Animator>> animators;    // a copy, as switching an animator may destroy others
    const auto add = [&](SceneObject& object) {
        for (Animator* animator : object.GetComponentsInChildren<Animator>(true)) animators.emplace_back(animator);
    };
    add(owner);
    for (const Revertable& entry : newActorList)
        if (entry.GetObject()) add(*entry.GetObject());
    for (const Ref<Animator>& animator : animators)
        if (animator) visit(*animator);
}

void CGController::Pause() {
    if (!director) return;
    ForEachAnimator([this](Animator& animator) {
        // Only animators that were running are noted, so `Restore` does not switch on others. This
        // also absorbs a second visit.
        if (!animator.IsEnabled()) return;
        animator.SetEnabled(false);
        pausedAnimators.emplace_back(&animator);
    });
    if (!director) return;
    if (TimelineAssetAttach* clips = owner.GetComponent<TimelineAssetAttach>()) clips->Withdraw();    // `Resume` waits again
    director->Pause();
    KeepPartsInStep();
}

void CGController::Resume() {
    if (!director) return;
    pausedAnimators.clear();
    ForEachAnimator([](Animator& animator) { animator.SetEnabled(true); });
    if (!director) return;
    // A scene that was paused while it waited for its clips has not begun, so it is started and
    // not resumed.
    if (isWaiting) return Start();
    director->Resume();
    KeepPartsInStep();
}

// Restores the figures and calls the callback with 0, as at the normal end. A director that is
// playing is not stopped here; one that is paused or waiting is, and its followers with it.
void CGController::Skip() {
    StopWaiting();
    if (director && !director->IsPlaying()) {
        director->StopAndRestoreFigures();
        lasIsPlaying = false;
        KeepPartsInStep();
    }
    OnPlayEnd();
}

// ---- Camera and signals

void CGController::SetCameraActive(bool value) {
    if (Camera) Camera->owner.SetActive(value);
}

// A signal has one callback at a time, as the earlier listeners are removed first. Without a
// receiver or a reaction for the index nothing happens.
void CGController::AddSignalCallBack(int idx, const Callback<void()>& signalAction) {
    RemoveSignalCallBack(idx);
    Event<>* const reaction = signalReceiver ? signalReceiver->GetReaction(idx) : nullptr;
    if (reaction) reaction->AddListener(signalAction);
}

// Removes all listeners of the reaction, including those added elsewhere.
void CGController::RemoveSignalCallBack(int idx) {
    Event<>* const reaction = signalReceiver ? signalReceiver->GetReaction(idx) : nullptr;
    if (reaction) reaction->RemoveAllListeners();
}

// Zero can mean the beginning or a missing director.
float CGController::GetCurDirectorTime() const { return director ? static_cast<float>(director->GetTime()) : 0; }

}    // namespace client
