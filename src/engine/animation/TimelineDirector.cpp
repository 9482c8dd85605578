/*
 * Plays a timeline by advancing a clock, reporting the marks it passes and posing the bound
 * figures. Each frame, `OnAnimate` moves the time with `Advance`, and `Pose` then hands it to one
 * `Part` per figure. A part turns its tracks into moments, mixes these from the lowest track to
 * the highest, and writes the result to the figure. Setters and signal receivers may call back
 * into the director at nearly any point, so `run` counts each change of playback, and loops
 * compare it to notice that they are outdated.
 */
#include "engine/animation/TimelineDirector.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/AnimatedFigure.h"
#include "engine/animation/Animator.h"
#include "engine/animation/SignalReceiver.h"
#include "engine/base/Clock.h"
#include "engine/base/ListPool.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameOrder.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

using Slot = AnimationTrack::Slot;
// Ten times the longest time a timeline may contain, so a director can be set well beyond the end
// while its time stays precise.
constexpr double latestTime = 1e7;    // seconds

/// What a track shows at a certain time: a slot, and the previous slot while the two are blended.
struct TrackMoment {
    const AnimationTrack* track;
    int number;    // number of the track, to find its mask
    const Slot* slot;
    float seconds;    // time in its clip
    const Slot* under;
    float underSeconds;
    float share;     // share of `slot` in the blend with `under`
    float weight;    // weight of both against the lower tracks
};

// For a slot from 2 to 6, time 11 is 9 seconds in, after 2 full laps, and `Loop` gives 3. At time
// 7, in lap 1, `PingPong` runs backwards and gives 5. Rounding down also makes this work before
// the slot: time 1 lies in lap -1, so `Loop` gives 5 and `PingPong` gives 3.
double TimeInGap(TrackGap gap, const Slot& slot, double time) {
    const double passed = time - slot.start, length = slot.duration;
    const double laps = std::floor(passed / length);
    switch (gap) {
        case TrackGap::Loop:
            return slot.start + passed - laps * length;
        case TrackGap::PingPong:
            return std::fmod(laps, 2) == 0 ? slot.start + passed - laps * length : slot.start + (laps + 1) * length - passed;
        case TrackGap::Continue:
            return time;
        default:
            return std::clamp(time, slot.start, slot.GetEnd());
    }
}

float ClipTime(const Slot& slot, double time) {
    if (!slot.clip) return 0;
    const bool isLooping = slot.loop == SlotLoop::AsClip ? slot.clip->isLooping : slot.loop == SlotLoop::On;
    if (isLooping && time == slot.GetEnd()) time -= 1e-4;    // show the last moment of the clip, not the first one again
    return slot.clip->TimeAt(slot.clipIn + (time - slot.start) * slot.timeScale, isLooping);
}

/// The weight of a slot while it fades in or out, from 0 to 1.
float Ease(double passed, double overlap, float blend, float ease, const Curve& curve, bool isFalling) {
    // An overlap selects the blend time, and `ease` is used only without one. If the overlap is
    // 0.5 and `blend` is -1, the fade takes 0.5 seconds; after 0.125 of them, `part` is 0.25 and
    // the smooth curve gives about 0.16.
    const double seconds = overlap > 0 ? (blend >= 0 ? blend : overlap) : ease;
    // A fade of 0 seconds counts as finished, which also avoids a division by zero.
    const float part = seconds > 0 ? Clamp01(static_cast<float>(passed / seconds)) : 1;
    if (part >= 1) return 1;
    // While falling, `passed` is the time left until the end. `mixOut` is drawn forwards in time
    // from 1 to 0, so its position is the reverse of `part`.
    const float value = curve.keys.empty() ? part * part * (3 - 2 * part) : curve.At(isFalling ? 1 - part : part);
    return value >= 0 ? std::min(value, 1.0f) : 0;    // 0 also for NaN
}

// If the previous slot ends before this one starts, the overlap is negative, and `Ease` falls back
// to `easeIn`.
float WeightIn(const Slot& slot, const Slot* before, double time) {
    return Ease(time - slot.start, before ? before->GetEnd() - slot.start : 0, slot.blendIn, slot.easeIn, slot.mixIn, false);
}

float WeightOut(const Slot& slot, const Slot* next, double time) {
    return Ease(slot.GetEnd() - time, next ? slot.GetEnd() - next->start : 0, slot.blendOut, slot.easeOut, slot.mixOut, true);
}

/// Returns false if the track shows nothing.
bool FindMoment(const AnimationTrack& track, double time, TrackMoment& moment) {
    const std::vector<Slot>& slots = track.slots;
    if (slots.empty()) return false;
    // Finds the last slot that has started. If two slots start together, this is the later one;
    // before the first slot, the index stays at 0.
    const auto place =
        std::upper_bound(slots.begin(), slots.end(), time, [](double t, const Slot& slot) { return t < slot.start; });
    const std::size_t index = static_cast<std::size_t>(std::max<std::ptrdiff_t>(place - slots.begin(), 1)) - 1;
    // For the first slot, `index - 1` wraps to a large number and gives null.
    const auto at = [&](std::size_t i) { return i < slots.size() ? &slots[i] : nullptr; };
    const Slot& slot = slots[index];
    const Slot *before = at(index - 1), *next = at(index + 1);
    // Between two slots, the earlier one is found, so the gap follows `after`; `before` matters
    // only ahead of the first slot. Within a slot, `Continue` simply leaves the time as it is.
    const TrackGap gap = time < slot.start ? track.before : time > slot.GetEnd() ? track.after : TrackGap::Continue;
    if (gap == TrackGap::Rest) return false;

    // In a gap, the weights stay as they were at the edge of the slot. With the smooth curve, a
    // slot with `easeOut` has therefore faded to 0 and shows nothing afterwards, while one without
    // it keeps its full weight.
    const double inside = std::clamp(time, slot.start, slot.GetEnd());
    const float in = WeightIn(slot, before, inside), out = WeightOut(slot, next, inside);
    moment.slot = &slot;
    moment.seconds = ClipTime(slot, TimeInGap(gap, slot, time));
    moment.under = nullptr;
    moment.share = 1;
    moment.weight = in * out;
    // While a slot fades in, the previous one is still needed below it. Either both overlap, or
    // the previous slot has ended and the new one fades in from what `after` shows of it.
    if (in < 1 && before) {
        const bool isOver = time > before->GetEnd();
        const double last = std::min(time, before->GetEnd());
        float weight = WeightIn(*before, at(index - 2), last) * WeightOut(*before, isOver ? nullptr : &slot, last);
        // The ended slot has no falling weight of its own any more, so it gets what the new slot
        // leaves over. With `Rest` it gets nothing, and the new slot fades in over the lower
        // tracks.
        if (isOver) weight *= track.after == TrackGap::Rest ? 0 : 1 - in;
        if (weight > 0) {
            moment.under = before;
            moment.underSeconds = ClipTime(*before, isOver ? TimeInGap(track.after, *before, time) : time);
            // With weights of 0.5 and 0.5, the share is 0.5 and both together weigh 1. At the
            // first instant of a slot its weight is 0, so the share is 0 and only the previous
            // slot shows.
            moment.share = moment.weight / (moment.weight + weight);
            // The two fade curves are independent and may add up to more than 1.
            moment.weight = std::min(moment.weight + weight, 1.0f);
        }
    }
    return moment.weight > 0;
}

void CollectMoments(const AnimationTrack& track, double time, bool isMuted, int& number, std::vector<TrackMoment>& moments) {
    // Muted and empty tracks take a number too. The numbers must match the order of `VisitTracks`,
    // as they are the indices of the masks.
    const int own = number++;
    isMuted |= track.isMuted;
    TrackMoment moment{&track, own};
    if (!isMuted && FindMoment(track, time, moment)) moments.push_back(moment);
    // Children come after their parent, so they are mixed later and override it. Muting is passed
    // down to them.
    for (const std::shared_ptr<AnimationTrack>& child : track.tracks) CollectMoments(*child, time, isMuted, number, moments);
}

void VisitTracks(const AnimationTrack& track, const auto& visit) {
    visit(track);
    for (const std::shared_ptr<AnimationTrack>& child : track.tracks) VisitTracks(*child, visit);
}

/// Position of a figure relative to its parent.
struct Place {
    Vector3 position;
    Quaternion rotation = noRotation;

    // Places `inner` in the space of this place: with this at (1, 0, 0) unrotated and `inner` at
    // (0, 2, 0), the result is (1, 2, 0).
    Place operator*(const Place& inner) const { return {position + rotation * inner.position, rotation * inner.rotation}; }
    void MoveTo(const Place& other, float part) {
        position += (other.position - position) * part;
        rotation = glm::slerp(rotation, other.rotation, part);
    }
};

// A `w` of 1 or -1 means no rotation, as a quaternion and its negative turn the same way.
bool IsAway(const Vector3& position, const Quaternion& rotation) { return position != Vector3() || std::abs(rotation.w) < 1; }

/// The position to which a clip moves the figure itself.
Place MovedBy(const Slot& slot, float seconds) {
    Place place;
    if (!slot.clip) return place;
    for (const AnimationClip::FieldTrack& field : slot.clip->fields) {
        // An empty path stands for the figure itself. Fields of its children or of other
        // components don't move the figure.
        if (!field.path.empty() || !field.type || !field.type->Is(TypeOf<Transform>())) continue;
        const Vector4 numbers = field.At(seconds);
        if (field.field == "localPosition") place.position = Vector3(numbers);
        if (field.field == "localRotation") place.rotation = FromNumbers<Quaternion>(&numbers.x);
        if (field.field == "localEulerAngles") place.rotation = FromEuler(Vector3(numbers));
    }
    return place;
}

}    // namespace

/// A figure and the tracks that move it.
struct TimelineDirector::Part {
    Ref<SceneObject> object;
    std::vector<std::shared_ptr<AnimationTrack>> tracks;

    void Pose(double time);
    void Stop() {
        // Without tracks, `Pose` returns at once until `CollectParts` assigns new ones.
        tracks.clear();
        ForgetHome();
    }
    void ForgetHome() { isPlaced = hasHome = false; }
    void GoHome();
    void ForgetClips() { edition = 0; }

private:
    void Include(AnimatedFigure& figure, AnimationClip* clip);
    void Prepare(AnimatedFigure& figure, const std::vector<TrackMoment>& moments);
    void Mix(AnimatedFigure& figure, const TrackMoment& moment, AnimatedFigure::Pose& pose) const;
    bool Move(const TrackMoment& moment, Place& place) const;

    AnimatedFigure own;                // used if the object has no animator
    int edition = 0;                   // edition of the figure that includes the clips
    std::vector<ObjectId> included;    // sorted ids of the included clips
    // No figure has this size, so the first `Prepare` makes the masks.
    int maskedSize = -1;
    std::vector<AnimatedFigure::Mask> masks;    // indexed by the number of the track
    bool isPlaced = false;                      // a track has set its position
    bool movesItself = false;                   // a clip may set its position, too
    bool hasHome = false;
    Vector3 homePosition;    // where it stood before a track moved it
    Quaternion homeRotation;
};

void TimelineDirector::Part::Include(AnimatedFigure& figure, AnimationClip* clip) {
    if (!clip) return;
    // The ids stay sorted, so a clip used by many slots is found quickly and included only once.
    const auto place = std::lower_bound(included.begin(), included.end(), clip->GetId());
    if (place != included.end() && *place == clip->GetId()) return;
    included.insert(place, clip->GetId());
    for (const AnimationClip::FieldTrack& field : clip->fields)
        movesItself |= field.path.empty() && field.type && field.type->Is(TypeOf<Transform>());
    figure.Include(*clip);
}

void TimelineDirector::Part::Prepare(AnimatedFigure& figure, const std::vector<TrackMoment>& moments) {
    // Include all clips at once. Otherwise, what a later clip moves would not be at rest before that clip plays.
    if (edition != figure.GetEdition()) {
        edition = figure.GetEdition();
        included.clear();
        movesItself = false;
        maskedSize = -1;
        for (const std::shared_ptr<AnimationTrack>& track : tracks)
            VisitTracks(*track, [&](const AnimationTrack& one) {
                for (const Slot& slot : one.slots) Include(figure, slot.clip.Get());
            });
    }
    // A slot may have been given another clip since the loop above ran, so the clips about to be
    // shown are checked again.
    for (const TrackMoment& moment : moments) {
        Include(figure, moment.slot->clip.Get());
        if (moment.under) Include(figure, moment.under->clip.Get());
    }
    // Including a clip can enlarge the figure, and the masks must fit its size. They are made
    // after all clips are included, and again only when the size differs.
    if (maskedSize == figure.GetSize()) return;
    maskedSize = figure.GetSize();
    masks.clear();
    for (const std::shared_ptr<AnimationTrack>& track : tracks)
        VisitTracks(*track, [&](const AnimationTrack& one) {
            // Tracks without a mask get an empty entry, which keeps the index equal to the track's
            // number.
            masks.push_back(one.mask.empty() ? AnimatedFigure::Mask() : figure.MakeMask(one.mask));
        });
}

void TimelineDirector::Part::Mix(AnimatedFigure& figure, const TrackMoment& moment, AnimatedFigure::Pose& pose) const {
    const auto sample = [&](const Slot& slot, float seconds, AnimatedFigure::Pose& target) {
        if (slot.clip) figure.Sample(*slot.clip, seconds, target);
    };
    const bool isMasked = !moment.track->mask.empty() && moment.number < static_cast<int>(masks.size());
    // The common case needs no mixing: the clip covers the lower tracks entirely and can be
    // written straight into the pose.
    if (!moment.under && moment.weight >= 1 && !isMasked) return sample(*moment.slot, moment.seconds, pose);
    static AnimatedFigure::Pose mixed, over;
    // Both copies start from the lower tracks' result, so whatever a clip doesn't move keeps its
    // value through the mixing.
    mixed = pose;
    if (moment.under) {
        over = pose;
        sample(*moment.under, moment.underSeconds, mixed);
        sample(*moment.slot, moment.seconds, over);
        figure.Mix(mixed, over, moment.share);
    } else {
        sample(*moment.slot, moment.seconds, mixed);
    }
    figure.Mix(pose, mixed, moment.weight, isMasked ? &masks[moment.number] : nullptr);
}

/// Returns false if neither the track nor its slots set a position.
bool TimelineDirector::Part::Move(const TrackMoment& moment, Place& place) const {
    const AnimationTrack& track = *moment.track;
    const auto isAway = [](const Slot* slot) { return slot && IsAway(slot->position, slot->rotation); };
    if (!IsAway(track.position, track.rotation) && !isAway(moment.slot) && !isAway(moment.under)) return false;
    const auto placeOf = [&](const Slot& slot, float seconds) {
        // The clip's movement is relative to the slot, and the slot is relative to the track.
        return Place{track.position, track.rotation} * Place{slot.position, slot.rotation} * MovedBy(slot, seconds);
    };
    Place target = placeOf(*moment.slot, moment.seconds);
    if (moment.under) {
        // `over` receives the place of the upper slot while `target` becomes that of the lower
        // one, which then moves towards `over` by the share.
        const Place over = std::exchange(target, placeOf(*moment.under, moment.underSeconds));
        target.MoveTo(over, moment.share);
    }
    // At a weight below 1, the place stays partly where lower tracks or the home position have put
    // it.
    place.MoveTo(target, moment.weight);
    return true;
}

void TimelineDirector::Part::Pose(double time) {
    if (!object || tracks.empty()) return;    // moving another figure may have caused a stop
    Animator* animator = object->GetComponent<Animator>();
    if (animator && !animator->IsEnabled()) return;
    if (!animator && !own.IsBound()) own.Bind(*object, nullptr);
    AnimatedFigure& figure = animator ? animator->BeginExternalPose() : own;

    auto moments = ListPool<TrackMoment>::Get();
    int number = 0;
    for (const std::shared_ptr<AnimationTrack>& track : tracks) CollectMoments(*track, time, false, number, moments);
    Prepare(figure, moments);

    Transform& transform = object->GetTransform();
    // As long as nothing here moves the figure, its home is read again every frame and so follows
    // other code. Once a track or clip moves it, reading would return the animated position, so
    // the saved one is kept.
    if (!hasHome || !(isPlaced || movesItself)) {
        homePosition = transform.GetLocalPosition();
        homeRotation = transform.GetLocalRotation();
    }
    hasHome = true;
    Place place{homePosition, homeRotation};
    bool isAway = false;
    static AnimatedFigure::Pose pose;
    figure.SetToRest(pose);
    for (const TrackMoment& moment : moments) {
        Mix(figure, moment, pose);
        isAway |= Move(moment, place);
    }
    // No track sets a position any more, so the figure returns. This must come before `isPlaced`
    // is updated, which `GoHome` tests, and before the pose is applied, which may move the figure
    // itself.
    if (isPlaced && !isAway) GoHome();
    isPlaced = isAway;

    figure.Apply(pose);    // setters may call code that stops the director or moves the figure
    // Both are tested after `Apply`, because a stop clears `isPlaced` and the object may be gone.
    // The place is written last, as it already contains the clip's own movement and must replace
    // what `Apply` wrote to the figure.
    if (!isPlaced || !object) return;
    transform.SetLocalPosition(place.position);
    transform.SetLocalRotation(place.rotation);
}

void TimelineDirector::Part::GoHome() {
    if (!object || !hasHome || !(isPlaced || movesItself)) return;
    object->GetTransform().SetLocalPosition(homePosition);
    object->GetTransform().SetLocalRotation(homeRotation);
}

TimelineDirector::TimelineDirector() = default;
TimelineDirector::~TimelineDirector() = default;

void TimelineDirector::Binding::Describe() {
    Description<Binding>("TimelineDirector.Binding").Stored("track", &Binding::track).Stored("figure", &Binding::figure);
}

void TimelineDirector::Describe() {
    DescribeEnum<PlayState>("Timelines.PlayState",
                            {{"Paused", PlayState::Paused}, {"Playing", PlayState::Playing}, {"Delayed", PlayState::Delayed}});
    DescribeEnum<DirectorWrapMode>(
        "TimelineDirector.WrapMode",
        {{"Hold", DirectorWrapMode::Hold}, {"Loop", DirectorWrapMode::Loop}, {"Stop", DirectorWrapMode::Stop}});
    DescribeEnum<DirectorTime>(
        "TimelineDirector.TimeUpdateMode",
        {{"Game", DirectorTime::Game}, {"Unscaled", DirectorTime::Unscaled}, {"Manual", DirectorTime::Manual}});
    Binding::Describe();
    Description<TimelineDirector>("Timelines.TimelineDirector")
        .Base<Component>()
        .FrameOrder(frameOrder::timelineDirector)
        .Stored("timeline", &TimelineDirector::timeline)
        .Stored("wrapMode", &TimelineDirector::wrapMode)
        .Stored("timeUpdateMode", &TimelineDirector::timeUpdateMode)
        .Stored("initialTime", &TimelineDirector::initialTime)
        .Stored("playOnAwake", &TimelineDirector::playOnAwake)
        .Stored("bindings", &TimelineDirector::bindings)
        .Property("time", &TimelineDirector::GetTime, &TimelineDirector::SetTime)
        .Property("duration", &TimelineDirector::GetDuration)
        .Property("state", &TimelineDirector::GetState)
        .Method("Play", &TimelineDirector::Play)
        .Method("Pause", &TimelineDirector::Pause)
        .Method("Resume", &TimelineDirector::Resume)
        .Method("Stop", &TimelineDirector::Stop);
}

void TimelineDirector::OnEnabled() {
    if (playOnAwake) Play();
}

void TimelineDirector::StopAndRestoreFigures() {
    // `Stop` reads this flag and clears it. If the director has already stopped, the figures stay
    // where they are.
    movesFiguresBack = !isStopped;
    Stop();
}

void TimelineDirector::ClearSavedPlaces() {
    // The next `Pose` takes the current positions as the new home, and the flag makes a later
    // `Stop` return the figures there.
    movesFiguresBack = !isStopped;
    for (const std::shared_ptr<Part>& part : parts) part->ForgetHome();
}

void TimelineDirector::Play() {
    if (IsPlaying()) return;
    // Distinguishes a fresh start from the end of a pause, which keeps its time and its next mark.
    // A time set while stopped wins over `initialTime`, unless it is 0. The marks are searched
    // last because they depend on the time.
    if (std::exchange(isStopped, false)) {
        arePartsDue = true;
        if (time == 0 && std::isfinite(initialTime)) time = std::clamp(initialTime, 0.0, latestTime);
        FindNextMark();
    }
    state = PlayState::Playing;
    ++run;
}

void TimelineDirector::Pause() {
    // The director isn't stopped, so `OnAnimate` keeps posing the figures at this time.
    state = PlayState::Paused;
    ++run;
}

void TimelineDirector::Resume() {
    if (!isStopped) Play();
}

void TimelineDirector::Stop() {
    // The figures must return first, since stopping the parts forgets their homes.
    if (std::exchange(movesFiguresBack, false))
        for (const std::shared_ptr<Part>& part : parts) part->GoHome();
    isStopped = true;
    state = PlayState::Paused;
    time = 0;
    ++run;
    for (const std::shared_ptr<Part>& part : parts) part->Stop();
}

void TimelineDirector::SetTime(double seconds) {
    if (!std::isfinite(seconds) || seconds == time) return;
    time = std::clamp(seconds, 0.0, latestTime);
    ++run;
    // Marks between the old and the new time are skipped without being reported.
    FindNextMark();
}

void TimelineDirector::FindNextMark() {
    playedId = timeline.GetId();
    nextMark = 0;
    if (!timeline) return;
    const auto isEarlier = [](const Timeline::Mark& mark, double seconds) { return mark.time < seconds; };
    const std::vector<Timeline::Mark>& marks = timeline->marks;
    // A mark exactly at the current time is still to come: with marks at 1, 2, 2 and 3 and a time
    // of 2, the next one has index 1.
    nextMark = static_cast<std::size_t>(std::lower_bound(marks.begin(), marks.end(), time, isEarlier) - marks.begin());
}

void TimelineDirector::Bind(const std::shared_ptr<AnimationTrack>& track, const Ref<SceneObject>& figure) {
    if (!track) return;
    // Removes the track's former binding, so that there is at most one for each track, and clears
    // out those whose track no longer exists.
    std::erase_if(lateBindings, [&](const LateBinding& binding) {
        const auto bound = binding.track.lock();
        return !bound || bound == track;
    });
    lateBindings.push_back({track, figure});
    arePartsDue = true;
}

SceneObject* TimelineDirector::GetBound(const AnimationTrack& track) const {
    // Bindings made in code identify the track itself and win over stored ones, which go by name.
    // This holds even if their figure is null, which leaves the track unbound.
    for (const LateBinding& binding : lateBindings)
        if (binding.track.lock().get() == &track) return binding.figure.Get();
    for (const Binding& binding : bindings)
        if (binding.track == track.name) return binding.figure.Get();
    return nullptr;
}

void TimelineDirector::Release(const SceneObject& figure) {
    const auto isIts = [&](const auto& item) { return item.figure && item.figure->IsChildOf(figure); };
    // Only bindings made in code are released. If there were none, parts from stored bindings go
    // on undisturbed.
    if (std::erase_if(lateBindings, isIts) == 0) return;
    arePartsDue = true;
    for (const std::shared_ptr<Part>& part : parts)
        if (part->object && part->object->IsChildOf(figure)) part->Stop();
}

void TimelineDirector::CollectParts() {
    arePartsDue = false;
    // Parts of figures that are still bound are taken over from the old list, so they keep their
    // saved home. Tracks with the same figure share one part, in the order of the timeline, so
    // later tracks override earlier ones.
    const auto old = std::exchange(parts, {});
    if (!timeline) return;
    for (const std::shared_ptr<AnimationTrack>& track : timeline->tracks) {
        SceneObject* figure = GetBound(*track);
        if (!figure) continue;
        const auto isIts = [&](const std::shared_ptr<Part>& part) { return part->object == figure; };
        auto part = std::find_if(parts.begin(), parts.end(), isIts);
        if (part == parts.end()) {
            const auto known = std::find_if(old.begin(), old.end(), isIts);
            part = parts.insert(parts.end(), known == old.end() ? std::make_shared<Part>() : *known);
            (*part)->object = figure;
            (*part)->tracks.clear();
            (*part)->ForgetClips();
        }
        (*part)->tracks.push_back(track);
    }
}

void TimelineDirector::Pose() {
    if (arePartsDue) CollectParts();
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const std::shared_ptr<Part> part = parts[i];    // keeps the part alive, as callbacks may stop the director
        part->Pose(time);
    }
}

/// Reports all marks up to this time. Returns false if a callback has played, paused, stopped or seeked the director, or changed
/// its timeline.
bool TimelineDirector::PassMarks(double end) {
    const unsigned started = run;
    while (nextMark < timeline->marks.size() && timeline->marks[nextMark].time <= end) {
        // The mark is copied and counted before it is reported, because the receiver may change
        // the list, and no mark should be reported twice.
        const Timeline::Mark mark = timeline->marks[nextMark++];
        // The receiver sees the time of the mark rather than that of the previous frame. The
        // maximum prevents the time from running backwards.
        time = std::max(time, mark.time);
        if (auto* receiver = owner.GetComponentInParents<SignalReceiver>(true)) receiver->Tell(mark.signal);
        if (run != started || timeline.GetId() != playedId || !timeline) return false;
    }
    return true;
}

void TimelineDirector::Advance(double seconds) {
    constexpr int mostLaps = 10;    // limit for very long frames
    const double duration = GetDuration();
    double target = std::min(time + seconds, latestTime);
    for (int laps = 1;; ++laps) {
        const double end = std::min(target, duration);
        if (timeline && !PassMarks(end)) return;
        time = end;
        if (target < duration || wrapMode == DirectorWrapMode::Hold) return;
        // A duration of 0 stops even a looping director, since its laps would never use up the
        // time.
        if (wrapMode == DirectorWrapMode::Stop || duration <= 0) {
            const unsigned started = run;
            // Shows the final moment before `Stop` sets the time back to 0. If code called by a
            // setter has started or moved the director meanwhile, it isn't stopped.
            Pose();
            if (run == started) Stop();
            return;
        }
        target -= duration;
        // After ten laps, the whole laps that remain are dropped together with their marks, so the
        // next pass is the last one.
        if (laps == mostLaps) target = std::fmod(target, duration);
        time = 0;
        nextMark = 0;
    }
}

void TimelineDirector::OnAnimate() {
    if (isStopped) return;
    // Another timeline has been assigned. The time is kept, and marks and parts are looked up anew
    // for it.
    if (timeline.GetId() != playedId) {
        FindNextMark();
        arePartsDue = true;
    }
    if (IsPlaying() && timeUpdateMode != DirectorTime::Manual)
        Advance(timeUpdateMode == DirectorTime::Game ? Clock::FrameTime() : Clock::UnscaledFrameTime());
    // Tested again, as `Advance` may have stopped the director. Paused and manual directors get
    // here too, so a time set by other code shows in the next frame.
    if (!isStopped) Pose();
}

}    // namespace engine
