#pragma once

#include "engine/animation/AnimationClip.h"

namespace engine {

/// What a track shows before its first slot, between slots and after the last one.
enum class TrackGap {
    Rest,        // the figure's pose at rest
    Hold,        // the last moment of the slot before, or the first moment of the first slot
    Loop,        // repeats the slot
    PingPong,    // repeats the slot forwards and backwards
    Continue,    // the clip continues beyond its slot
};

/// Whether a clip repeats if it is shorter than its slot.
enum class SlotLoop { AsClip, On, Off };

/// A sequence of clips for one figure. Child tracks override this track for the paths of their mask.
///     auto face = std::make_shared<AnimationTrack>(*hero);    // copies the settings and slots
///     face->tracks.clear();
class AnimationTrack {
public:
    static void Describe();
    const TypeInfo& GetRecordType() const { return TypeOf<AnimationTrack>(); }

    /// A clip that plays for a certain time. Two overlapping slots are blended. Three slots must not overlap.
    struct Slot {
        static void Describe();
        std::string name;
        Ref<AnimationClip> clip;    // null: nothing moves
        double start = 0, duration = 0;
        float clipIn = 0;                     // seconds to skip at the beginning of the clip
        float timeScale = 1;                  // playback speed
        float easeIn = 0, easeOut = 0;        // fade times in seconds where no other slot overlaps
        float blendIn = -1, blendOut = -1;    // fade times where slots overlap; below 0: as long as the overlap
        Curve mixIn, mixOut;                  // fade curves, from 0 to 1 and from 1 to 0; empty: a smooth curve
        SlotLoop loop = SlotLoop::AsClip;
        Vector3 position;    // offset of the figure, relative to the position of its track
        Quaternion rotation = noRotation;
        // Stored in content and copied, but without effect.
        bool hasFootIk = false, removesStartOffset = false, hasOwnMatch = false;
        int matchedFields = 0;

        double GetEnd() const { return start + duration; }
    };

    std::string name;
    bool isMuted = false;    // this track and its child tracks move nothing
    // Position of the figure relative to its parent. If neither the track nor the slot sets one, the figure stays where it is.
    Vector3 position;
    Quaternion rotation = noRotation;
    std::vector<std::string> mask;    // paths; the track moves only these objects and their children; empty: all objects
    TrackGap before = TrackGap::Hold, after = TrackGap::Hold;
    int matchedFields = 0;    // without effect, as in the slots

    std::vector<Slot> slots;                                // sorted by time
    std::vector<std::shared_ptr<AnimationTrack>> tracks;    // child tracks

    /// The end of the last slot, including those of child tracks.
    double GetEnd() const;
};

/// What a cutscene shows and when: tracks that move figures, and marks that notify other code.
///     {"type": "Timeline",
///      "tracks": [{"type": "AnimationTrack", "name": "hero", "slots": [
///          {"clip": "@hero_walk.clip", "start": 0, "duration": 2},
///          {"clip": "@hero_wave.clip", "start": 1.5, "duration": 2}]}],
///      "marks": [{"time": 1.5, "signal": "bell"}]}
/// A `TimelineDirector` plays it and knows the figures. Many directors can share one timeline, so changes affect all of them.
class Timeline final : public Object {
public:
    static void Describe();

    struct Mark {
        static void Describe();
        double time = 0;
        std::string signal;    // passed to the `SignalReceiver`
    };

    double length = 0;    // minimum length; the timeline always lasts until the end of its last slot and mark
    std::vector<std::shared_ptr<AnimationTrack>> tracks;
    std::vector<Mark> marks;    // sorted by time

    double GetDuration() const;
    /// The first top-level track with this name, or null.
    std::shared_ptr<AnimationTrack> FindTrack(std::string_view trackName) const;
    std::shared_ptr<AnimationTrack> AddTrack(std::string trackName);

    /// Throws a `ContentError` if a time is invalid. Call it again after changing the timeline in code.
    void OnLoaded() override;
};

}    // namespace engine
