/*
 * Plays one clip at a time, chosen by name. Play picks a state, makes it `playing` and binds the
 * figure; OnAnimate then moves the state's time each frame, has Sample turn that time into a pose,
 * and raises the events that were passed. Stop, or the end of a clip that does not loop, clears
 * `playing`. States are shared pointers, so one that a script holds outlives a change of clip.
 */
#include "engine/animation/LegacyAnimation.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"

namespace engine {

void LegacyAnimationState::Describe() {
    Description<LegacyAnimationState>("LegacyAnimationState")
        .Variable("name", &LegacyAnimationState::name)
        .Variable("time", &LegacyAnimationState::time)
        .Variable("length", &LegacyAnimationState::length)
        .Variable("speed", &LegacyAnimationState::speed)
        .Variable("weight", &LegacyAnimationState::weight)
        .Variable("enabled", &LegacyAnimationState::isEnabled);
}

void LegacyAnimation::Describe() {
    DescribeEnum<AnimationQueueMode>("AnimationQueueMode", {{"CompleteOthers", AnimationQueueMode::CompleteOthers},
                                                            {"PlayNow", AnimationQueueMode::PlayNow},
                                                            {"StopOthers", AnimationQueueMode::StopOthers}});
    Description<LegacyAnimation>("LegacyAnimation")
        .Base<Component>()
        .Field("clip", &LegacyAnimation::clip)
        .Field("playsAutomatically", &LegacyAnimation::playsAutomatically)
        .Method("AddClip", &LegacyAnimation::AddClip)
        .Method("GetState", &LegacyAnimation::GetState)
        .Method("Play", &LegacyAnimation::Play, "")
        .Method("Stop", &LegacyAnimation::Stop)
        .Property("isPlaying", &LegacyAnimation::IsPlaying);
}

void LegacyAnimation::AddClip(const Ref<AnimationClip>& added, const std::string& name) {
    if (!added) return;
    std::shared_ptr<LegacyAnimationState> state = GetState(name);
    if (!state) state = states.emplace_back(std::make_shared<LegacyAnimationState>());
    state->name = name;
    state->clip = added;
    state->length = added->length;
    // The figure was bound while the state had its old clip. Binding again lets Sample include the
    // new one.
    if (state == playing) figure.Bind(owner, nullptr);
}

const std::vector<std::shared_ptr<LegacyAnimationState>>& LegacyAnimation::GetStates() {
    // Compares clips, not names: a default clip that was added under another name gets no second
    // state. `clip` can be assigned at any time, so this is checked on each call.
    const auto isKnown = [&](const auto& state) { return state->clip == clip; };
    if (clip && std::none_of(states.begin(), states.end(), isKnown))
        states.push_back(std::make_shared<LegacyAnimationState>(LegacyAnimationState{clip->name, clip, 0, clip->length}));
    return states;
}

LegacyAnimationState* LegacyAnimation::GetDefaultState() {
    if (!clip) return nullptr;
    for (const std::shared_ptr<LegacyAnimationState>& state : GetStates())
        if (state->clip == clip) return state.get();
    return nullptr;
}

std::shared_ptr<LegacyAnimationState> LegacyAnimation::GetState(std::string_view name) {
    for (const std::shared_ptr<LegacyAnimationState>& state : GetStates())
        if (state->name == name) return state;
    return nullptr;
}

bool LegacyAnimation::Play(std::string_view name) {
    // Without a default clip the empty name can match a state whose clip is null; the check below
    // turns that into false.
    const auto isMeant = [&](const auto& state) { return name.empty() ? state->clip == clip : state->name == name; };
    const auto place = std::find_if(GetStates().begin(), GetStates().end(), isMeant);
    if (place == GetStates().end() || !(*place)->clip) return false;
    const std::shared_ptr<LegacyAnimationState> found = *place;
    if (found == playing && playing->isEnabled) return true;
    Stop();
    playing = found;
    // Backwards starts at the end: with length 2 and speed -1 the time runs from 2 down, and
    // OnAnimate stops it below 0.
    playing->time = playing->speed < 0 ? playing->length : 0;
    playing->weight = 1;
    playing->isEnabled = true;
    figure.Bind(owner, nullptr);
    return true;
}

void LegacyAnimation::Stop() {
    if (!playing) return;
    playing->isEnabled = false;
    playing->weight = 0;
    playing = nullptr;
}

void LegacyAnimation::OnEnabled() {
    if (playsAutomatically) Play();
}

void LegacyAnimation::Sample() {
    if (!IsPlaying() || !playing->clip) return;
    AnimationClip& played = *playing->clip;
    figure.Include(played);
    // Static to reuse its memory; SetToRest fills it anew before the clip is sampled into it.
    static AnimatedFigure::Pose pose;
    figure.SetToRest(pose);
    figure.Sample(played, played.TimeAt(playing->time), pose);
    figure.Apply(pose);
}

void LegacyAnimation::OnAnimate() {
    if (!IsPlaying()) return;
    const std::shared_ptr<LegacyAnimationState> state = playing;    // an event may start another clip
    const Ref<AnimationClip> played = state->clip;
    if (!played) return Stop();
    const double before = state->time, step = Clock::FrameTime() * state->speed;
    // A speed of infinity or NaN would spoil the time for good, so such a step is dropped.
    if (std::isfinite(step)) state->time += step;
    const bool isOver = !played->isLooping && (state->time >= played->length || state->time < 0);
    Sample();
    played->ForEachEvent(before, state->time, [&](AnimationClip::Event& event) { event.Raise(owner); });
    // If an event has started another clip, `playing` is a different state, which must go on.
    if (isOver && playing == state) Stop();
}

}    // namespace engine
