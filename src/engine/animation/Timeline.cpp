/*
 * Describes tracks, slots and marks for loading, works out how long they last, and rejects times
 * and places that playback couldn't handle. `OnLoaded` is the central check: it walks through the
 * tracks and their children, then the marks. The other functions rely on the order it enforces, as
 * they take the last slot or mark for the latest one. Code that edits a timeline therefore has to
 * call `OnLoaded` again before the durations can be relied on.
 */
#include "engine/animation/Timeline.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/ForEachIn.h"
#include "engine/object/Describe.h"

namespace engine {
namespace {

constexpr double longestTimeline = 1e6;    // in seconds; beyond this, times would lose precision

// The condition is written as a negation so that NaN, for which both comparisons are false, is
// rejected too.
void CheckSeconds(double seconds, const char* name, double least = 0) {
    if (!(seconds >= least && seconds <= longestTimeline)) throw ContentError(std::string(name) + ": seconds expected");
}

/// A slot must not lie within another one, nor overlap the slot after the next. So at most two slots are blended, and both are
/// found quickly.
void CheckSlots(const std::vector<AnimationTrack::Slot>& slots) {
    // Since the ends never decrease, comparing with the slot two places back covers all earlier
    // ones. With slots from 0 to 2 and from 1.5 to 3.5, a third may start at 2 but not at 1.8.
    for (std::size_t i = 1; i < slots.size(); ++i) {
        const std::string place = ".slots[" + std::to_string(i) + "]";
        if (slots[i].start < slots[i - 1].start) throw ContentError(place + ".start: the order of time expected");
        if (slots[i].GetEnd() < slots[i - 1].GetEnd()) throw ContentError(place + ": it ends before the previous slot");
        if (i > 1 && slots[i].start < slots[i - 2].GetEnd()) throw ContentError(place + ".start: three slots overlap");
    }
}

// Rotations are multiplied and interpolated later without being normalized first, so the squared
// length must be within 0.01 of 1. NaN fails this test as well.
void CheckPlace(const Vector3& position, const Quaternion& rotation) {
    if (!IsFinite(position)) throw ContentError(".position: it must be finite");
    if (!(std::abs(glm::dot(rotation, rotation) - 1) < 0.01f)) throw ContentError(".rotation: a unit quaternion expected");
}

void CheckTrack(AnimationTrack& track) {
    CheckPlace(track.position, track.rotation);
    ForEachIn(track.slots, "slots", [](const AnimationTrack::Slot& slot) {
        CheckPlace(slot.position, slot.rotation);
        CheckSeconds(slot.start, ".start");
        // The duration must not be 0, because gaps that loop divide by it.
        CheckSeconds(slot.duration, ".duration", 1e-3);
        // The sum is a short test for both numbers: if one of them is infinite or NaN, so is the
        // sum.
        if (!std::isfinite(slot.clipIn + slot.timeScale)) throw ContentError(".timeScale: a number expected");
        // Negative values pass, since a blend time below 0 has a meaning of its own. Only NaN is
        // looked for here, and it carries over into the sum.
        if (std::isnan(slot.easeIn + slot.easeOut + slot.blendIn + slot.blendOut))
            throw ContentError(".easeIn: seconds expected");
    });
    // This comes after the checks of the single slots, so no NaN can slip through its comparisons.
    CheckSlots(track.slots);
}

void CheckTracks(const std::vector<std::shared_ptr<AnimationTrack>>& tracks) {
    ForEachIn(tracks, "tracks", [](const std::shared_ptr<AnimationTrack>& track) {
        if (!track) throw ContentError(": a track expected");
        CheckTrack(*track);
        CheckTracks(track->tracks);
    });
}

}    // namespace

void AnimationTrack::Slot::Describe() {
    DescribeEnum<SlotLoop>("AnimationTrack.SlotLoop",
                           {{"AsClip", SlotLoop::AsClip}, {"On", SlotLoop::On}, {"Off", SlotLoop::Off}});
    // Content refers to the fields by these strings, so a member can be renamed freely, but its
    // string can't without breaking stored timelines.
    Description<Slot>("AnimationTrack.Slot")
        .Stored("name", &Slot::name)
        .Stored("clip", &Slot::clip)
        .Stored("start", &Slot::start)
        .Stored("duration", &Slot::duration)
        .Stored("clipIn", &Slot::clipIn)
        .Stored("timeScale", &Slot::timeScale)
        .Stored("easeIn", &Slot::easeIn)
        .Stored("easeOut", &Slot::easeOut)
        .Stored("blendIn", &Slot::blendIn)
        .Stored("blendOut", &Slot::blendOut)
        .Stored("mixIn", &Slot::mixIn)
        .Stored("mixOut", &Slot::mixOut)
        .Stored("loop", &Slot::loop)
        .Stored("position", &Slot::position)
        .Stored("rotation", &Slot::rotation)
        .Stored("hasFootIk", &Slot::hasFootIk)
        .Stored("removesStartOffset", &Slot::removesStartOffset)
        .Stored("hasOwnMatch", &Slot::hasOwnMatch)
        .Stored("matchedFields", &Slot::matchedFields);
}

void AnimationTrack::Describe() {
    Slot::Describe();
    DescribeEnum<TrackGap>("AnimationTrack.TrackGap", {{"Rest", TrackGap::Rest},
                                                       {"Hold", TrackGap::Hold},
                                                       {"Loop", TrackGap::Loop},
                                                       {"PingPong", TrackGap::PingPong},
                                                       {"Continue", TrackGap::Continue}});
    Description<AnimationTrack>("AnimationTrack")
        .Stored("name", &AnimationTrack::name)
        .Stored("isMuted", &AnimationTrack::isMuted)
        .Stored("position", &AnimationTrack::position)
        .Stored("rotation", &AnimationTrack::rotation)
        .Stored("mask", &AnimationTrack::mask)
        .Stored("before", &AnimationTrack::before)
        .Stored("after", &AnimationTrack::after)
        .Stored("matchedFields", &AnimationTrack::matchedFields)
        .Stored("slots", &AnimationTrack::slots)
        .Stored("tracks", &AnimationTrack::tracks);
}

double AnimationTrack::GetEnd() const {
    // The last slot is enough, as `CheckSlots` ensures that no earlier slot ends after it. Muted
    // tracks count as well, so muting doesn't shorten a timeline.
    double end = slots.empty() ? 0 : slots.back().GetEnd();
    for (const std::shared_ptr<AnimationTrack>& track : tracks) end = std::max(end, track->GetEnd());
    return end;
}

void Timeline::Mark::Describe() {
    Description<Mark>("Timeline.Mark").Stored("time", &Mark::time).Stored("signal", &Mark::signal);
}

void Timeline::Describe() {
    Mark::Describe();
    Description<Timeline>("Timeline")
        .Base<Object>()
        .Stored("length", &Timeline::length)
        .Stored("tracks", &Timeline::tracks)
        .Stored("marks", &Timeline::marks);
}

double Timeline::GetDuration() const {
    double end = std::max(length, marks.empty() ? 0 : marks.back().time);
    for (const std::shared_ptr<AnimationTrack>& track : tracks) end = std::max(end, track->GetEnd());
    return end;
}

std::shared_ptr<AnimationTrack> Timeline::FindTrack(std::string_view trackName) const {
    for (const std::shared_ptr<AnimationTrack>& track : tracks)
        if (track->name == trackName) return track;
    return nullptr;
}

// The track starts without slots. A director that is already playing takes it up when it next
// collects its parts, for example after `Bind`.
std::shared_ptr<AnimationTrack> Timeline::AddTrack(std::string trackName) {
    tracks.push_back(std::make_shared<AnimationTrack>());
    tracks.back()->name = std::move(trackName);
    return tracks.back();
}

void Timeline::OnLoaded() {
    CheckSeconds(length, ".length");
    CheckTracks(tracks);
    // Marks may share a time, but must not go back, because directors search them by bisection and
    // report them in sequence.
    for (std::size_t i = 0; i < marks.size(); ++i) {
        const std::string place = ".marks[" + std::to_string(i) + "].time";
        CheckSeconds(marks[i].time, place.c_str());
        if (i > 0 && marks[i].time < marks[i - 1].time) throw ContentError(place + ": the order of time expected");
    }
}

}    // namespace engine
