/*
 * Raises the rim light of the cloned materials, holds it and lets it decay, in about 0.3 seconds
 * altogether. An update picks the first phase with time left and derives a strength from 0 to 1,
 * which is scaled to an intensity of up to 10.
 */
#include "actors/render/effects/ActorRenderBlinkEffect.h"

#include "actors/render/ActorRender.h"
#include "engine/base/Clock.h"

namespace client {
namespace {

const PropertyId rimIntensity = "_RimIntensity", rimFresnel = "_RimFresnel";
const Keyword enableRim = "ENABLE_RIM";
constexpr float fadeInSeconds = 0.02f, holdSeconds = 0.03f, fadeOutSeconds = 0.25f;

}    // namespace

void ActorRenderBlinkEffect::PlayEffect() {
    // A call during a blink is ignored and doesn't restart the phases.
    if (std::exchange(isPlaying, true)) return;
    blinkTime = fadeInSeconds;
    blinkHoldTime = holdSeconds;
    blinkOutTime = fadeOutSeconds;
    intensity = 0.4f;
    Apply();
}

void ActorRenderBlinkEffect::Apply() {
    if (!isPlaying) return;
    actor.ForEachClonedMaterial([this](Material& material) {
        material.SetKeyword(enableRim, true);
        material.properties.SetFloat(rimIntensity, intensity);
        material.properties.SetFloat(rimFresnel, 4);
    });
}

void ActorRenderBlinkEffect::UpdateEffect() {
    if (!isPlaying) return;
    const float seconds = Clock::FrameTime();
    float strength = 0;
    if (blinkTime > 0) {
        // With frames of 0.016 seconds, the first update gives 0 and the second 1 - 0.004 / 0.02 =
        // 0.8, thus intensity 8.
        strength = 1 - blinkTime / fadeInSeconds;
        blinkTime -= seconds;
    } else if (blinkHoldTime > 0) {
        strength = 1;
        blinkHoldTime -= seconds;
    } else if (blinkOutTime > 0) {
        strength = blinkOutTime / fadeOutSeconds;
        blinkOutTime -= seconds;
        if (blinkOutTime <= 0) return StopEffect();
    }
    intensity = strength * 10;
    Apply();
}

void ActorRenderBlinkEffect::StopEffect() {
    if (!std::exchange(isPlaying, false)) return;
    // Only the keyword is reset; the two numbers stay in the materials.
    actor.ForEachClonedMaterial([](Material& material) { material.SetKeyword(enableRim, false); });
}

}    // namespace client
