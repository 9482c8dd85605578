#pragma once

#include "engine/animation/AnimatedFigure.h"
#include "engine/object/Component.h"

namespace engine {

/// When a queued clip starts, and what happens to the playing one. Scripts know these names.
enum class AnimationQueueMode { CompleteOthers, PlayNow, StopOthers };

/// How a `LegacyAnimation` plays one of its clips.
struct LegacyAnimationState {
    static void Describe();

    std::string name;
    Ref<AnimationClip> clip;
    double time = 0;    // in seconds; keeps growing while the clip loops
    float length = 0;
    float speed = 1, weight = 0;
    bool isEnabled = false;    // whether it is playing
};

/// Plays clips by name without a controller, one at a time. Writes only what the playing clip moves.
///     animation.AddClip(clip, "open");
///     animation.Play("open");
class LegacyAnimation final : public Component {
public:
    static void Describe();

    Ref<AnimationClip> clip;           // the default clip, which also has a state under its own name
    bool playsAutomatically = true;    // play the default clip whenever the component is enabled

    void AddClip(const Ref<AnimationClip>& added, const std::string& name);    // replaces a clip with the same name
    /// Null if there is no such state.
    std::shared_ptr<LegacyAnimationState> GetState(std::string_view name);
    /// All states, including that of the default clip.
    const std::vector<std::shared_ptr<LegacyAnimationState>>& GetStates();
    /// The state of the default clip, whatever its name. Null if there is no default clip.
    LegacyAnimationState* GetDefaultState();

    /// Plays the clip from its beginning, or lets it continue if it is already playing. Without a name, plays the default clip.
    /// Returns false if there is no such clip.
    bool Play(std::string_view name = {});
    void Stop();    // the objects stay where they are
    /// Moves the objects to the current time of the clip now, instead of in the next frame.
    void Sample();
    bool IsPlaying() const { return playing && playing->isEnabled; }

    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void OnAnimate() override;

private:
    std::vector<std::shared_ptr<LegacyAnimationState>> states;
    std::shared_ptr<LegacyAnimationState> playing;
    AnimatedFigure figure;
};

}    // namespace engine
