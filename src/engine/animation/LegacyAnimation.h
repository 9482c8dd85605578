#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/object/Component.h"

namespace engine {

/// How one clip is played by a `LegacyAnimation`.
struct LegacyAnimationState {
    static void Describe();

    std::string name;
    Ref<AnimationClip> clip;
    float time = 0, length = 0;    // in seconds
    float speed = 1, weight = 0;
    bool isEnabled = false;    // it plays
};

/// Plays single clips by name, without a controller.
///     animation.AddClip(clip, "open");
///     animation.Play("open");
class LegacyAnimation final : public Component {
public:
    static void Describe();

    Ref<AnimationClip> clip;    // the default one; it can be played by its own name without being added
    bool playsAutomatically = true;    // the default clip, each time it is enabled

    void AddClip(const Ref<AnimationClip>& added, const std::string& name);    // in place of one with that name
    /// Null when there is none.
    std::shared_ptr<LegacyAnimationState> GetState(std::string_view name);
    const std::vector<std::shared_ptr<LegacyAnimationState>>& GetStates();

    /// The default clip. False when there is none.
    bool Play();
    bool Play(std::string_view name);
    void Stop();    // the pose stays
    bool IsPlaying() const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::vector<std::shared_ptr<LegacyAnimationState>> states;
};

}    // namespace engine
