#include "actors/effects/EffectControl.h"

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {
namespace {

template <class T>
void Find(SceneObject& root, std::vector<Ref<T>>& parts) {
    const std::vector<T*> found = root.GetComponentsInChildren<T>(true);
    parts.assign(found.begin(), found.end());
}

/// Calls `visit` for each part that still exists.
template <class T, class Visit>
void ForEach(const std::vector<Ref<T>>& parts, Visit visit) {
    for (const Ref<T>& part : parts)
        if (part) visit(*part);
}

template <class T>
void Restart(T& part) {
    part.SetEnabled(false);
    part.SetEnabled(true);
}

}    // namespace

void EffectControl::Describe() {
    Description<EffectControl>("Zolten.EffectControl")
        .Base<Component>()
        .Stored("looping", &EffectControl::looping)
        .Stored("noScalable", &EffectControl::noScalable)
        .Stored("delay", &EffectControl::delay)
        .Stored("duration", &EffectControl::duration)
        .Stored("fadeout", &EffectControl::fadeout)
        .Variable("Fadeout", &EffectControl::fadeout)
        .Method("WaitFinsh", &EffectControl::WaitFinsh)
        .Method("Play", &EffectControl::Play)
        .Method("Pause", &EffectControl::Pause)
        .Method("Resume", &EffectControl::Resume)
        .Method("Stop", &EffectControl::Stop)
        .Method("Reset", &EffectControl::Reset);
}

EffectControl::Parts& EffectControl::GetParts() {
    if (!parts.areKnown) {
        parts.areKnown = true;
        Find(owner, parts.particleSystems);
        Find(owner, parts.animators);
        Find(owner, parts.animations);
        ApplySpeed();
    }
    return parts;
}

void EffectControl::ApplySpeed() {
    const float speed = IsPaused() ? 0 : playbackSpeed;
    ForEach(GetParticleSystems(), [&](ParticleSystem& system) { system.simulationSpeed = playbackSpeed; });
    ForEach(GetAnimators(), [&](Animator& animator) { animator.speed = speed; });
    ForEach(GetAnimations(), [&](LegacyAnimation& animation) {
        if (LegacyAnimationState* played = animation.GetDefaultState()) played->speed = speed;
    });
}

void EffectControl::SetPlaybackSpeed(float speed) {
    playbackSpeed = speed;
    ApplySpeed();
}

void EffectControl::Play() {
    if (state == PlayState::Playing) Stop();
    state = PlayState::Pending;
}

void EffectControl::Start() {
    state = PlayState::Playing;
    ApplySpeed();    // the effect may have been stopped during a pause
    ForEach(GetParticleSystems(), [](ParticleSystem& system) { system.Play(); });
    // The animation step of this frame is already over. Without this update, the last pose of the previous run would be drawn.
    ForEach(GetAnimators(), [](Animator& animator) {
        Restart(animator);
        animator.Update(0);
    });
    ForEach(GetAnimations(), [](LegacyAnimation& animation) {
        if (animation.playsAutomatically) {
            Restart(animation);
        } else {
            animation.Stop();
            animation.Play();
        }
        animation.Sample();
    });
}

void EffectControl::Pause() {
    if (state != PlayState::Playing) return;
    state = PlayState::Pausing;
    ApplySpeed();
    ForEach(GetParticleSystems(), [](ParticleSystem& system) { system.Pause(); });
}

void EffectControl::Resume() {
    if (state != PlayState::Pausing) return;
    state = PlayState::Playing;
    ApplySpeed();
    ForEach(GetParticleSystems(), [](ParticleSystem& system) { system.Play(); });
}

void EffectControl::Stop() {
    if (state == PlayState::Stopping) return;
    state = PlayState::Fadeouting;
    ForEach(GetParticleSystems(), [](ParticleSystem& system) { system.Stop(); });
    ForEach(GetAnimators(), [](Animator& animator) { animator.SetEnabled(false); });
    ForEach(GetAnimations(), [](LegacyAnimation& animation) {
        if (animation.playsAutomatically)
            animation.SetEnabled(false);
        else
            animation.Stop();
    });
    std::exchange(FadeoutEvent, nullptr)();
}

void EffectControl::Reset() {
    state = PlayState::Stopping;
    timer = 0;
    FadeoutEvent = FinishEvent = nullptr;
}

void EffectControl::OnLateFrame() {
    if (state == PlayState::Stopping || state == PlayState::Pausing) return;
    timer += Clock::FrameTime() * playbackSpeed;
    // Written with negations so that a NaN time ends an effect at once instead of never.
    if (state == PlayState::Pending && !(timer < delay)) Start();
    if (state == PlayState::Playing && !looping && !(timer < duration)) Stop();
    if (state == PlayState::Fadeouting && !(timer < duration + fadeout)) {
        state = PlayState::Stopping;
        std::exchange(FinishEvent, nullptr)();
    }
}

}    // namespace client
