#pragma once

#include <vector>

#include "core/Client.h"
#include "engine/animation/Animator.h"
#include "engine/animation/LegacyAnimation.h"
#include "engine/base/Callback.h"
#include "engine/particles/ParticleSystem.h"

namespace client {

/// Plays all that moves in an effect as one, and tells when it is over:
///     effect->Reset();
///     effect->WaitFinsh([id] { SceneObjects::Release(id); });
///     effect->Play();
/// An effect that doesn't loop fades out by itself: nothing new comes, and what is there lives on for a while.
class EffectControl final : public Component {
public:
    enum class PlayState { Stopping, Pending, Playing, Pausing, Fadeouting };
    static void Describe();

    // In seconds of its own clock, which runs from `Play` on; an earlier `Stop` does not end it sooner.
    float delay = 0;       // before it starts
    float duration = 5;    // until it fades out
    float fadeout = 1;     // from then until it is over
    bool looping = false;
    bool noScalable = false;    // its size must stay as it is

    // Called once and forgotten.
    Callback<void()> FadeoutEvent, FinishEvent;
    /// In place of all who wait already.
    void WaitFadout(const Callback<void()>& callback) { FadeoutEvent = callback; }
    void WaitFinsh(const Callback<void()>& callback) { FinishEvent = callback; }

    /// The clock goes on where it is: `Reset` sets it to 0.
    void Play();
    void Pause();
    void Resume();
    /// It fades out.
    void Stop();
    /// Forgets its time and all who wait. What it shows stays as it is.
    void Reset();

    bool IsPaused() const { return state == PlayState::Pausing; }
    bool IsStopped() const { return state == PlayState::Stopping; }
    /// Of the clock and of all parts.
    float GetPlaybackSpeed() const { return playbackSpeed; }
    void SetPlaybackSpeed(float speed);

    // On its object and below it, found when they are first needed.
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
