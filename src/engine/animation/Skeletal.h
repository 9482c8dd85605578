#pragma once

#include <map>

#include "engine/base/Callback.h"
#include "engine/base/Curve.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/shading/Material.h"

/// Flat figures: bones that lie in a plane carry pictures, and clips move them. A `SkeletonGraphic` shows one in a screen.
/// docs/animation.md tells how to write them.
namespace engine::skeletal {

/// Where a bone or a picture lies, as seen from the bone that carries it.
struct Place {
    Vector2 position{0.0f};
    float angle = 0;    // degrees, against the clock
    Vector2 scale{1.0f};
};

/// A mark inside a clip.
struct AnimationEvent {
    std::string name, text;
    int number = 0;
    float time = 0;
};

/// A figure as its files describe it.
struct Figure {
    struct Bone {
        std::string name, parent;    // the parent comes before it; without one it stands on the figure's origin
        Place rest;
        int parentIndex = -1;
    };
    /// A picture on a bone. Later ones lie over earlier ones.
    struct Part {
        std::string picture, bone;
        Place place;
        int boneIndex = 0;
        Vector2 size;    // of the picture, in pixels: a unit each
        Rectangle uv;
    };
    /// What a clip moves of a bone; a curve without keys leaves that at rest.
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

    const Clip* FindClip(std::string_view name) const;    // null when there is none

    /// From the texts of a `SkeletonData` and its atlas. Throws a `ContentError` for anything that could not be shown.
    static Figure Read(std::string_view skeleton, std::string_view places);
};

/// The pictures of a figure.
class SkeletonAtlas final : public Object {
public:
    static void Describe();
    Ref<TextAsset> places;               // where each picture lies
    std::vector<Ref<Material>> pages;    // one, whose "_MainTex" holds them all
};

class SkeletonData final : public Object {
public:
    static void Describe();
    Ref<TextAsset> skeleton;
    std::vector<Ref<SkeletonAtlas>> atlases;    // one

    /// Read when it is first asked for. Null when something is missing or wrong: the log has said what.
    const Figure* GetFigure();
    Ref<Texture> GetTexture() const;

private:
    std::unique_ptr<Figure> figure;
    bool isRead = false;
};

/// A clip on a track, from `AnimationState::Play` to its end.
struct TrackEntry {
    int track = 0;
    std::string animation;
    bool isLooping = false;
    float time = 0;    // in the clip
};

using TrackEntryCallback = Callback<void(const std::shared_ptr<TrackEntry>&), struct TrackEntryTag>;
using TrackEntryEventCallback =
    Callback<void(const std::shared_ptr<TrackEntry>&, const AnimationEvent&), struct TrackEntryEventTag>;

/// What a figure plays. The clips of higher tracks lie over those of lower ones, for the bones that they move.
///     state->Play(0, "fly", true);
///     state->Play(1, "blink", false);    // meanwhile
///     state->Queue(0, "land", false);    // after this round
/// A new clip fades in over `mix` seconds. One that doesn't loop rests at its end until another takes its place.
class AnimationState {
public:
    float timeScale = 1;
    float mix = 0.2f;
    /// Each entry starts once and ends once: when its clip is over or something else takes the track. They are called when the whole
    /// figure has moved on, and may do anything.
    TrackEntryCallback onStart, onEnd;
    TrackEntryEventCallback onEvent;

    static constexpr int mostTracks = 32;
    std::shared_ptr<TrackEntry> Play(int track, std::string animation, bool isLooping = false);
    /// Begins so many seconds after the end of what is in front of it on the track; after this round, if that loops.
    std::shared_ptr<TrackEntry> Queue(int track, std::string animation, bool isLooping = false, float delay = 0);
    /// Takes everything off the track.
    void Stop(int track);
    void StopAll();
    std::shared_ptr<TrackEntry> GetCurrent(int track) const;

    /// For who shows it: moves on, and answers whether the pose is another one.
    bool Advance(const Figure& figure, float seconds);
    const std::vector<Place>& GetPose() const { return pose; }    // one for each bone
    /// The next one is that of another figure.
    void ForgetPose();
    void TellNews();

private:
    struct Waiting {
        std::shared_ptr<TrackEntry> entry;
        float delay = 0;
    };
    struct Track {
        std::shared_ptr<TrackEntry> current;
        std::vector<Waiting> queue;
        float wait = -1;    // until the first of the queue begins; below 0: not known yet
        bool hasEnded = false;
        float fade = 1, fadeLength = 0;    // seconds
        // The bones as the track left them, and which of them it moved: now, and when the fade began.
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
    bool hasChanged = true;    // apart from time: what plays is another
};

void Describe();

}    // namespace engine::skeletal
