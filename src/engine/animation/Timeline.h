#pragma once

#include "engine/animation/AnimationClip.h"

namespace engine {

/// What a track shows where it has no slot.
enum class TrackGap {
    Rest,        // its figure stands as it was made
    Hold,        // the nearest moment of its last slot, or before all of them of the first
    Loop,        // that slot again and again
    PingPong,    // there and back
    Continue,    // the clip goes on
};

/// Whether a clip begins anew when it is over before its slot is.
enum class SlotLoop { AsClip, On, Off };

/// Clips one after the other for one figure. Tracks below it lie over it, each below the paths of its mask.
///     auto face = std::make_shared<AnimationTrack>(*hero);    // its settings and slots
///     face->tracks.clear();
class AnimationTrack {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const { return TypeOf<AnimationTrack>(); }

    /// A clip for some seconds. Where two slots overlap, they mix: three at once can't be.
    struct Slot {
        static void Describe();
        std::string name;
        Ref<AnimationClip> clip;    // none: nothing moves
        double start = 0, duration = 0;
        float clipIn = 0;                     // seconds that are left out at the beginning of the clip
        float timeScale = 1;                  // its speed
        float easeIn = 0, easeOut = 0;        // seconds in which it comes and goes where there is no other
        float blendIn = -1, blendOut = -1;    // the same where there is one; below 0 as long as they overlap
        Curve mixIn, mixOut;                  // how it comes and goes, from 0 to 1 and from 1 to 0; none: softly
        SlotLoop loop = SlotLoop::AsClip;
        Vector3 position;    // moves the figure on from where its track puts it
        Quaternion rotation = noRotation;
        // Told by content and copied along, but of no effect: figures have no bones that are called feet.
        bool hasFootIk = false, removesStartOffset = false, hasOwnMatch = false;
        int matchedFields = 0;

        double GetEnd() const { return start + duration; }
    };

    std::string name;
    bool isMuted = false;    // neither it nor the tracks below it move anything
    // Where the figure stands below its parent. While neither its track nor the slot says so, it stays where it is.
    Vector3 position;
    Quaternion rotation = noRotation;
    std::vector<std::string> mask;    // it moves only these objects and what is below them; empty: all
    TrackGap before = TrackGap::Hold, after = TrackGap::Hold;
    int matchedFields = 0;    // as in the slots

    std::vector<Slot> slots;                                // in the order of time
    std::vector<std::shared_ptr<AnimationTrack>> tracks;    // below it

    /// Its last slot, or one below it, is over.
    double GetEnd() const;
};

/// What a cutscene shows and when: tracks that move figures, and marks of which others hear.
///     {"type": "Timeline",
///      "tracks": [{"type": "AnimationTrack", "name": "hero", "slots": [
///          {"clip": "@hero_walk.clip", "start": 0, "duration": 2},
///          {"clip": "@hero_wave.clip", "start": 1.5, "duration": 2}]}],
///      "marks": [{"time": 1.5, "signal": "bell"}]}
/// A `TimelineDirector` plays it and knows the figures. Many share one, so what is changed here changes for all of them.
class Timeline final : public Object {
public:
    static void Describe();

    struct Mark {
        static void Describe();
        double time = 0;
        std::string signal;    // of a `SignalReceiver`
    };

    double length = 0;    // at least; it lasts until its last slot and mark
    std::vector<std::shared_ptr<AnimationTrack>> tracks;
    std::vector<Mark> marks;    // in the order of time

    double GetDuration() const;
    /// The first of that name, not looking below the tracks; null when there is none.
    std::shared_ptr<AnimationTrack> FindTrack(std::string_view trackName) const;
    std::shared_ptr<AnimationTrack> AddTrack(std::string trackName);

    /// Throws a `ContentError` for times that make no sense. Call it after changes in code.
    void OnLoaded() override;
};

}    // namespace engine
