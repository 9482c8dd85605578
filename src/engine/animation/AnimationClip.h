#pragma once

#include <span>

#include "engine/animation/Avatar.h"
#include "engine/object/ValueType.h"

namespace engine {

/// A movement of some seconds: bones turn and move, fields of components change, and marks call methods.
///     {"type": "AnimationClip", "length": 2, "isLooping": true,
///      "fields": [{"path": "Panel/Icon", "component": "Image", "field": "color",
///                  "curves": [1, 1, 1, [[0, 0, 0.5, 0.5], [2, 1, 0.5, 0.5]]]}],
///      "events": [{"time": 1.5, "method": "JumpUp", "number": 2}]}
/// Bones come from glTF files. All paths go down from the object of whoever plays the clip; what is missing there is passed over.
class AnimationClip final : public Object {
public:
    static void Describe();

    float length = 0;    // in seconds
    bool isLooping = false;

    /// Moves a number, vector, colour or switch of a component. Without a component the field is "active", the object's switch.
    struct FieldTrack {
        static void Describe();
        std::string path, component, field;
        std::vector<Curve> curves;    // one for each number of the field; rotations have three, in degrees
        // Found when it is loaded; null for the switch of an object.
        const TypeInfo* type = nullptr;
        const ScriptMember* getter = nullptr;
        const ScriptMember* setter = nullptr;

        Vector4 At(float seconds) const;
    };
    std::vector<FieldTrack> fields;

    /// Calls a described method of the components beside the player when it comes by. The method takes a number or nothing.
    struct Event {
        static void Describe();
        float time = 0;
        std::string method;
        float number = 0;
        bool isMissed = false;    // nobody had the method, and the log has said so

        void Raise(SceneObject& player);
    };
    std::vector<Event> events;    // in the order of time

    /// Where it stands after so many seconds of play: it begins anew, or rests at its end.
    float TimeAt(double seconds) const { return TimeAt(seconds, isLooping); }
    float TimeAt(double seconds, bool beginsAnew) const;
    /// The events between two moments of play, each as often as it came by.
    template <class Visit>
    void ForEachEvent(double from, double to, Visit visit) {
        for (Event& event : events)
            for (int passes = CountPasses(event, from, to); passes > 0; --passes) visit(event);
    }

    /// Writes what the clip moves; all else in the pose stays. Straight lines between keys, rotations the short way.
    void Sample(const Avatar& avatar, float seconds, std::vector<BonePose>& pose) const;
    /// Adds the parts of each bone (`Skeleton::Parts`) that the clip moves.
    void AddMoved(const Avatar& avatar, std::vector<std::uint8_t>& moved) const;
    bool HasBones() const { return !paths.empty(); }

    // For those who make clips. Keys come in the order of time; a part that never changes has one.
    void AddPositions(std::string_view path, std::span<const float> times, std::span<const Vector3> positions,
                      bool isStepped = false);
    void AddRotations(std::string_view path, std::span<const float> times, std::span<const Quaternion> rotations,
                      bool isStepped = false);
    void AddScales(std::string_view path, std::span<const float> times, std::span<const Vector3> scales, bool isStepped = false);
    /// All that moves bones as one block, as content holds it, and back; false when the bytes are damaged.
    std::string EncodeBones() const;
    bool DecodeBones(std::string_view bytes);

    /// Finds the fields; throws a `ContentError` for one that is not there. Call it after changes in code.
    void OnLoaded() override;

private:
    /// Times of keys. All tracks that have the same ones share them: usually a clip has one or two.
    struct Timeline {
        std::uint32_t first = 0, count = 0, isStepped = 0;
    };
    struct Track {
        std::uint16_t path = 0, timeline = 0;
        std::uint32_t first = 0;    // of its values
    };
    template <class Value>
    void AddTrack(std::vector<Track>& tracks, std::vector<Value>& values, std::string_view path, std::span<const float> keyTimes,
                  std::span<const Value> keyValues, bool isStepped);
    int CountPasses(const Event& event, double from, double to) const;
    int AddTimeline(std::span<const float> keyTimes, bool isStepped);
    bool IsSound() const;
    const std::vector<std::int16_t>& FindBones(const Avatar& avatar) const;
    template <class Self, class Visit>
    static void ForEachList(Self& self, Visit visit);

    Bytes bones;    // between reading and OnLoaded
    std::vector<std::string> paths;
    std::vector<float> times;
    std::vector<Timeline> timelines;
    std::vector<Track> positionTracks, rotationTracks, scaleTracks;
    std::vector<Vector3> vectors;
    std::vector<Quaternion> rotations;
};

}    // namespace engine
