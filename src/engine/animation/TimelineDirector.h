#pragma once

#include <memory>

#include "engine/animation/Timeline.h"
#include "engine/object/Component.h"

namespace engine {

class AnimatedFigure;

enum class PlayState { Paused, Playing, Delayed };

/// What happens at the end of a timeline.
enum class DirectorWrapMode {
    Hold,    // the last moment stays, and the director keeps playing
    Loop,
    Stop,    // stops and returns to time 0
};

/// The clock that a director uses.
enum class DirectorTime {
    Game,    // pauses with the game
    Unscaled,
    Manual,    // only `SetTime` changes the time
};

/// Plays a timeline: it moves the figures and passes each mark to the `SignalReceiver` on its object, or on the nearest parent
/// with one. Marks are passed on exactly once, even in long frames.
///     director.Bind(director.timeline->FindTrack("hero"), player);
///     director.Play();
/// The pose of the figures depends only on the time, no matter whether it was played or set. While a timeline moves a figure, its
/// animator pauses.
class TimelineDirector final : public Component {
public:
    TimelineDirector();
    ~TimelineDirector() override;
    static void Describe();

    Ref<Timeline> timeline;
    DirectorWrapMode wrapMode = DirectorWrapMode::Stop;
    DirectorTime timeUpdateMode = DirectorTime::Game;
    double initialTime = 0;     // start time after a stop, unless the time has been set
    bool playOnAwake = true;    // play whenever the component is enabled

    double GetTime() const { return time; }
    /// Skips the marks in between. The figures follow in the next frame, even while paused.
    void SetTime(double seconds);
    double GetDuration() const { return timeline ? timeline->GetDuration() : 0; }

    PlayState GetState() const { return state; }
    bool IsPlaying() const { return state == PlayState::Playing; }
    bool IsPaused() const { return !isStopped && !IsPlaying(); }    // paused, and not stopped
    void Play();                                                    // continues if it was paused
    void Pause();                                                   // the figures keep their pose
    void Resume();                                                  // does nothing unless it was paused
    void Stop();                                                    // returns to time 0, and the animators continue
    void StopAndRestoreFigures();    // stops before the end, and moves the figures back to where they stood before
    void ClearSavedPlaces();         // call it after moving the figures yourself: they will return to their new places

    /// Sets the figure that a top-level track moves. Replaces the stored binding, which uses the track's name.
    void Bind(const std::shared_ptr<AnimationTrack>& track, const Ref<SceneObject>& figure);    // null: none
    SceneObject* GetBound(const AnimationTrack& track) const;
    /// Removes the bindings that `Bind` has made to this object and those below it. They stay where they are.
    void Release(const SceneObject& figure);

    void OnEnabled() override;
    void OnDisabled() override { StopAndRestoreFigures(); }    // the end will not be reached
    void OnAnimate() override;

private:
    struct Binding {
        static void Describe();
        std::string track;
        Ref<SceneObject> figure;
    };
    struct LateBinding {
        std::weak_ptr<AnimationTrack> track;
        Ref<SceneObject> figure;
    };
    struct Part;

    void Advance(double seconds);
    bool PassMarks(double end);
    void FindNextMark();
    void CollectParts();
    void Pose();

    std::vector<Binding> bindings;
    std::vector<LateBinding> lateBindings;
    std::vector<std::shared_ptr<Part>> parts;    // the figures that the timeline currently moves

    double time = 0;
    PlayState state = PlayState::Paused;
    bool isStopped = true;
    bool movesFiguresBack = false;    // `Stop` must move the figures back to where they stood
    bool arePartsDue = false;
    unsigned run = 0;    // changes with every call that plays, pauses, stops or seeks
    std::size_t nextMark = 0;
    ObjectId playedId = 0;    // id of the timeline that is playing
};

}    // namespace engine
