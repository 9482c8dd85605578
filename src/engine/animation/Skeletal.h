#pragma once

#include <map>

#include "engine/base/Callback.h"
#include "engine/base/Curve.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/shading/Material.h"

/// 2D figures: bones in a plane carry pictures, and clips move the bones. `SkeletonGraphic` shows such a figure in the UI.
/// docs/animation.md explains how to write them.
namespace engine::skeletal {

/// Position of a bone or a picture relative to its parent bone.
struct Place {
    Vector2 position{0.0f};
    float angle = 0;    // degrees, counter-clockwise
    Vector2 scale{1.0f};
};

/// An event at a certain time of a clip.
struct AnimationEvent {
    std::string name, text;
    int number = 0;
    float time = 0;
};

/// A figure as read from its files.
struct Figure {
    struct Bone {
        std::string name, parent;    // the parent must come earlier in the list; empty: the origin of the figure
        Place rest;
        int parentIndex = -1;
    };
    /// A picture on a bone. Later parts are drawn over earlier ones.
    struct Part {
        std::string picture, bone;
        Place place;
        int boneIndex = 0;
        Vector2 size;    // size of the picture in pixels; one pixel is one unit
        Rectangle uv;
    };
    /// How a clip moves a bone. Values whose curves have no keys stay at rest.
    struct Move {
        std::string bone;
        Curve x, y, angle, scaleX, scaleY;
        int boneIndex = 0;
    };
    struct Clip {
        std::string name;
        float length = 0;    // seconds
        std::vector<Move> moves;
        std::vector<AnimationEvent> events;
    };
    std::vector<Bone> bones;
    std::vector<Part> parts;
    std::vector<Clip> clips;

    const Clip* FindClip(std::string_view name) const;    // null if there is none

    /// Reads the texts of a `SkeletonData` and its atlas. Throws a `ContentError` if they contain anything that can't be shown.
    static Figure Read(std::string_view skeleton, std::string_view places);
};

/// The pictures of a figure.
class SkeletonAtlas final : public Object {
public:
    static void Describe();
    Ref<TextAsset> places;               // positions of the pictures in the texture
    std::vector<Ref<Material>> pages;    // exactly one; its "_MainTex" contains all pictures
};

class SkeletonData final : public Object {
public:
    static void Describe();
    Ref<TextAsset> skeleton;
    std::vector<Ref<SkeletonAtlas>> atlases;    // exactly one

    /// Reads the figure on first use. Returns null and logs the reason if something is missing or wrong.
    const Figure* GetFigure();
    Ref<Texture> GetTexture() const;

private:
    std::unique_ptr<Figure> figure;
    bool isRead = false;
};

/// A clip on a track, from `AnimationState::Play` until it ends.
struct TrackEntry {
    int track = 0;
    std::string animation;
    bool isLooping = false;
    float time = 0;    // time in the clip
};

using TrackEntryCallback = Callback<void(const std::shared_ptr<TrackEntry>&), struct TrackEntryTag>;
using TrackEntryEventCallback =
    Callback<void(const std::shared_ptr<TrackEntry>&, const AnimationEvent&), struct TrackEntryEventTag>;

/// What a figure plays. If clips on several tracks move the same bone, the highest track wins.
///     state->Play(0, "fly", true);
///     state->Play(1, "blink", false);    // at the same time
///     state->Queue(0, "land", false);    // after the current round
/// A new clip fades in over `mix` seconds. A clip that does not loop stays at its end until another one replaces it.
class AnimationState {
public:
    float timeScale = 1;
    float mix = 0.2f;
    /// Called once for each entry when it starts, and once when its clip is over or another entry replaces it. The calls are made
    /// after the whole figure has advanced, and may do anything.
    TrackEntryCallback onStart, onEnd;
    TrackEntryEventCallback onEvent;

    static constexpr int mostTracks = 32;
    std::shared_ptr<TrackEntry> Play(int track, std::string animation, bool isLooping = false);
    /// Starts the clip `delay` seconds after the end of the clip before it on the track. If that one loops, after its current
    /// round.
    std::shared_ptr<TrackEntry> Queue(int track, std::string animation, bool isLooping = false, float delay = 0);
    /// Removes the current clip and the queue of a track.
    void Stop(int track);
    void StopAll();
    std::shared_ptr<TrackEntry> GetCurrent(int track) const;

    /// For components that show the figure: advances the time. Returns whether the pose has changed.
    bool Advance(const Figure& figure, float seconds);
    const std::vector<Place>& GetPose() const { return pose; }    // one for each bone
    /// Call it before the state is used for another figure.
    void ForgetPose();
    void InvokeCallbacks();

private:
    struct Waiting {
        std::shared_ptr<TrackEntry> entry;
        float delay = 0;
    };
    struct Track {
        std::shared_ptr<TrackEntry> current;
        std::vector<Waiting> queue;
        float wait = -1;    // time until the first queued clip starts; below 0: not known yet
        bool hasEnded = false;
        float fade = 1, fadeLength = 0;    // seconds
        // The pose after this track, and the bones that it moved: now, and when the fade began.
        std::vector<Place> shown, from;
        std::vector<std::uint8_t> moved, movedBefore;
    };
    struct News {
        enum class Kind { Start, End, Event } kind;
        std::shared_ptr<TrackEntry> entry;
        AnimationEvent event;
    };

    Track& TrackAt(int track);
    void Begin(Track& track, std::shared_ptr<TrackEntry> entry);
    void End(Track& track);
    bool MoveOn(Track& track, const Figure& figure, float seconds);
    void PassEvents(const Track& track, const Figure::Clip& clip, float from, float seconds);
    void Lay(Track& track, const Figure& figure);

    std::vector<Track> tracks;
    std::vector<Place> pose;
    std::vector<News> news;
    bool hasChanged = true;    // something other than the time has changed, for example a new clip
};

void Describe();

}    // namespace engine::skeletal
