#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/base/Callback.h"
#include "engine/particles/ParticleSystem.h"

namespace client {

/// Plays all particles and animations of an effect together, and reports when it is over:
///     effect->Reset();
///     effect->WaitFinsh([id] { SceneObjects::Release(id); });
///     effect->Play();
/// An effect that doesn't loop fades out by itself: it emits nothing new, and existing particles live on for a while.
class EffectControl final : public Component {
public:
    enum class PlayState { Stopping, Pending, Playing, Pausing, Fadeouting };
    static void Describe();

    // In seconds of its own clock, which starts with `Play`; an earlier `Stop` does not make the effect end sooner.
    float delay = 0;       // before it starts
    float duration = 5;    // from the start until it fades out
    float fadeout = 1;     // from the start of the fade-out until the effect ends
    bool looping = false;
    bool noScalable = false;    // its size must not be changed

    // Called once, then cleared.
    Callback<void()> FadeoutEvent, FinishEvent;
    /// Replaces a callback that is still waiting.
    void WaitFadout(const Callback<void()>& callback) { FadeoutEvent = callback; }
    void WaitFinsh(const Callback<void()>& callback) { FinishEvent = callback; }

    /// The clock keeps its time; use `Reset` to set it to 0.
    void Play();
    void Pause();
    void Resume();
    /// Starts the fade-out.
    void Stop();
    /// Resets the clock and clears the callbacks. What is visible stays as it is.
    void Reset();

    bool IsPaused() const { return state == PlayState::Pausing; }
    bool IsStopped() const { return state == PlayState::Stopping; }
    /// Applies to the clock and to all parts.
    float GetPlaybackSpeed() const { return playbackSpeed; }
    void SetPlaybackSpeed(float speed);

    // On its object and below; searched when first needed.
    const std::vector<Ref<ParticleSystem>>& GetParticleSystems() { return GetParts().particleSystems; }
    const std::vector<Ref<Animator>>& GetAnimators() { return GetParts().animators; }
    const std::vector<Ref<LegacyAnimation>>& GetAnimations() { return GetParts().animations; }

    void OnLateFrame() override;
    void OnDestroyed() override { FadeoutEvent = FinishEvent = nullptr; }

private:
    struct Parts {
        std::vector<Ref<ParticleSystem>> particleSystems;
        std::vector<Ref<Animator>> animators;
        std::vector<Ref<LegacyAnimation>> animations;
        bool areKnown = false;
    };
    Parts& GetParts();
    void ApplySpeed();
    void Start();

    PlayState state = PlayState::Stopping;
    float timer = 0;
    float playbackSpeed = 1;
    Parts parts;
};

}    // namespace client
