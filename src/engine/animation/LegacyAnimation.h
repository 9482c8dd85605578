#pragma once

#include "engine/animation/AnimatedFigure.h"
#include "engine/object/Component.h"

namespace engine {

/// When a queued clip begins, and what becomes of the one now playing. Scripts know the names.
enum class AnimationQueueMode { CompleteOthers, PlayNow, StopOthers };

/// How one clip is played by a `LegacyAnimation`.
struct LegacyAnimationState {
    static void Describe();

    std::string name;
    Ref<AnimationClip> clip;
    double time = 0;    // in seconds; that of a looping one grows for hours
    float length = 0;
    float speed = 1, weight = 0;
    bool isEnabled = false;    // it plays
};

/// Plays single clips by name, one at a time and without a controller. It writes only what that clip moves.
///     animation.AddClip(clip, "open");
///     animation.Play("open");
class LegacyAnimation final : public Component {
public:
    static void Describe();

    Ref<AnimationClip> clip;           // the default one; it has a state under its own name
    bool playsAutomatically = true;    // the default one, each time it is enabled

    void AddClip(const Ref<AnimationClip>& added, const std::string& name);    // in place of one with that name
    /// Null when there is none.
    std::shared_ptr<LegacyAnimationState> GetState(std::string_view name);
    /// With that of the default clip.
    const std::vector<std::shared_ptr<LegacyAnimationState>>& GetStates();
    /// That of the default clip, whatever its name; null when there is none.
    LegacyAnimationState* GetDefaultState();

    /// From the beginning, unless it plays already. False when there is no such clip; without a name the default one.
    bool Play(std::string_view name = {});
    void Stop();    // all stays where it is
    /// Moves the objects to where the clip has them now, which else waits for the next frame.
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
