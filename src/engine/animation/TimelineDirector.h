#pragma once

#include <memory>

#include "engine/animation/Timeline.h"
#include "engine/object/Component.h"

namespace engine {

class AnimatedFigure;

enum class PlayState { Paused, Playing, Delayed };

/// What happens at the end of a timeline.
enum class DirectorWrapMode {
    Hold,    // the last moment stays, and the director goes on playing
    Loop,
    Stop,    // it stops, at time 0
};

/// Which time a director follows.
enum class DirectorTime {
    Game,    // stands still with the game
    Unscaled,
    Manual,    // only `SetTime` moves it
};

/// Plays a timeline: moves figures, and tells the `SignalReceiver` on its object, or the nearest above, of each mark that it
/// passes, once and however long the frame.
///     director.Bind(director.timeline->FindTrack("hero"), player);
///     director.Play();
/// What is seen follows from the time alone, whether it has been played or set. Meanwhile the animators of the figures rest.
class TimelineDirector final : public Component {
public:
    TimelineDirector();
    ~TimelineDirector() override;
    static void Describe();

    Ref<Timeline> timeline;
    DirectorWrapMode wrapMode = DirectorWrapMode::Stop;
    DirectorTime timeUpdateMode = DirectorTime::Game;
    double initialTime = 0;     // where it begins after a stop, unless the time has been set
    bool playOnAwake = true;    // each time it is enabled

    double GetTime() const { return time; }
    /// Marks on the way are not told. The figures follow in the next frame, also while it is paused.
    void SetTime(double seconds);
    double GetDuration() const { return timeline ? timeline->GetDuration() : 0; }

    PlayState GetState() const { return state; }
    bool IsPlaying() const { return state == PlayState::Playing; }
    bool IsPaused() const { return !isStopped && !IsPlaying(); }    // and will go on from there
    void Play();                                                    // goes on when it was paused
    void Pause();                                                   // figures stay as they are
    void Resume();                                                  // only after a pause
    void Stop();                                                    // back to time 0; the animators take over again
    void PutAway();         // stops it in the middle of play: figures that it has led away stand again where they stood
    void ForgetPlaces();    // somebody else has placed the figures: there they will stand again

    /// Whom a track at the top of a timeline moves. Templates say so by the names of tracks; what is said here comes first.
    void Bind(const std::shared_ptr<AnimationTrack>& track, const Ref<SceneObject>& figure);    // nobody with null
    SceneObject* GetBound(const AnimationTrack& track) const;

    void OnEnabled() override;
    void OnDisabled() override { PutAway(); }    // nobody will see the end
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
    std::vector<std::shared_ptr<Part>> parts;    // the figures that it moves now

    double time = 0;
    PlayState state = PlayState::Paused;
    bool isStopped = true;
    bool isLeading = false;    // figures that nobody but us will take home
    bool arePartsDue = false;
    unsigned run = 0;    // grows whenever somebody else decides where it stands
    std::size_t nextMark = 0;
    ObjectId playedId = 0;    // of the timeline
};

}    // namespace engine
