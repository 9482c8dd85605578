#pragma once

#include <span>

#include "engine/animation/Avatar.h"
#include "engine/object/ValueType.h"

namespace engine {

/// An animation: it moves bones, changes fields of components, and calls methods at certain times.
///     {"type": "AnimationClip", "length": 2, "isLooping": true,
///      "fields": [{"path": "Panel/Icon", "component": "Image", "field": "color",
///                  "curves": [1, 1, 1, [[0, 0, 0.5, 0.5], [2, 1, 0.5, 0.5]]]}],
///      "events": [{"time": 1.5, "method": "JumpUp", "number": 2}]}
/// Bones come from glTF files. All paths start at the object that plays the clip. Tracks whose objects are missing are ignored.
class AnimationClip final : public Object {
public:
    static void Describe();

    float length = 0;    // in seconds
    bool isLooping = false;

    /// Animates a number, vector, colour or bool of a component. Without a component, the field is "active" and switches the
    /// object.
    struct FieldTrack {
        static void Describe();
        std::string path, component, field;
        std::vector<Curve> curves;    // one for each number of the field; rotations have three, in degrees
        // Looked up by `OnLoaded`. Null for the active state of an object.
        const TypeInfo* type = nullptr;
        const ScriptMember* getter = nullptr;
        const ScriptMember* setter = nullptr;

        Vector4 At(float seconds) const;
    };
    std::vector<FieldTrack> fields;

    /// Calls a described method on the components of the playing object when playback passes this time. The method takes one
    /// number or nothing.
    struct Event {
        static void Describe();
        float time = 0;
        std::string method;
        float number = 0;
        bool isMissed = false;    // no component had the method, which has been logged

        void Raise(SceneObject& player);
    };
    std::vector<Event> events;    // sorted by time

    /// The time in the clip after so many seconds of playback. Looping clips start again, others stay at their end.
    float TimeAt(double seconds) const { return TimeAt(seconds, isLooping); }
    float TimeAt(double seconds, bool beginsAnew) const;
    /// Visits the events between two playback times, once for each time that playback passed them.
    template <class Visit>
    void ForEachEvent(double from, double to, Visit visit) {
        for (Event& event : events)
            for (int passes = CountPasses(event, from, to); passes > 0; --passes) visit(event);
    }

    /// Writes everything that the clip moves into the pose and leaves the rest unchanged. Interpolates linearly, and rotations
    /// the shorter way.
    void Sample(const Avatar& avatar, float seconds, std::vector<BonePose>& pose) const;
    /// Adds the parts of each bone (`Skeleton::Parts`) that the clip moves.
    void AddMoved(const Avatar& avatar, std::vector<std::uint8_t>& moved) const;
    bool HasBones() const { return !paths.empty(); }

    // For code that creates clips. Keys must be sorted by time. A value that never changes needs a single key.
    void AddPositions(std::string_view path, std::span<const float> times, std::span<const Vector3> positions,
                      bool isStepped = false);
    void AddRotations(std::string_view path, std::span<const float> times, std::span<const Quaternion> rotations,
                      bool isStepped = false);
    void AddScales(std::string_view path, std::span<const float> times, std::span<const Vector3> scales, bool isStepped = false);
    /// Converts all bone tracks to a block of bytes, as stored in content, and back. `DecodeBones` returns false if the bytes are
    /// damaged.
    std::string EncodeBones() const;
    bool DecodeBones(std::string_view bytes);

    /// Looks up the fields and throws a `ContentError` if one does not exist. Call it again after changing the clip in code.
    void OnLoaded() override;

private:
    /// The times of keys. Tracks with equal times share them; most clips have one or two timelines.
    struct Timeline {
        std::uint32_t first = 0, count = 0, isStepped = 0;
    };
    struct Track {
        std::uint16_t path = 0, timeline = 0;
        std::uint32_t first = 0;    // index of its first value
    };
    template <class Value>
    void AddTrack(std::vector<Track>& tracks, std::vector<Value>& values, std::string_view path, std::span<const float> keyTimes,
                  std::span<const Value> keyValues, bool isStepped);
    int CountPasses(const Event& event, double from, double to) const;
    int AddTimeline(std::span<const float> keyTimes, bool isStepped);
    bool IsValid() const;
    const std::vector<std::int16_t>& FindBones(const Avatar& avatar) const;
    template <class Self, class Visit>
    static void ForEachList(Self& self, Visit visit);

    Bytes bones;    // used only between reading and `OnLoaded`
    std::vector<std::string> paths;
    std::vector<float> times;
    std::vector<Timeline> timelines;
    std::vector<Track> positionTracks, rotationTracks, scaleTracks;
    std::vector<Vector3> vectors;
    std::vector<Quaternion> rotations;
};

}    // namespace engine
