/*
 * Fades a figure by switching its cloned materials to alpha blending and rewriting the alpha of
 * their diffuse colour with each update. Two timers hold the directions, and a running fade-out
 * goes first. If neither runs after a callback, the shared materials come back and the figure is
 * drawn normally again.
 */
#include "actors/render/effects/ActorRenderFadeEffect.h"

#include "actors/render/ActorRender.h"

namespace client {
namespace {

const PropertyId diffuseColor = "_Diffuse_color", sourceBlend = "_SrcBlend", targetBlend = "_DstBlend", depthWrite = "_ZWrite",
                 cullMode = "_CullMode";
constexpr int sourceAlpha = 5, oneMinusSourceAlpha = 10, backFaces = 2;
constexpr int lastOpaqueQueue = 2500, transparentQueue = 3000;
const std::vector<Keyword> keywordsOfFades = {"ENABLE_MAIN_TEX_USE_CHANNEL_RGB", "ENABLE_ALPHA_BLEND"};

}    // namespace

void ActorRenderFadeEffect::PlayEffect(bool isFadeIn, float seconds, const Callback<void()>& complete) {
    isPlaying = true;
    Fade &started = isFadeIn ? fadein : fadeout, &other = isFadeIn ? fadeout : fadein;
    started.Start(seconds, complete);
    if (isFadeIn) SetAlpha(0);    // now, as the figure may be drawn before the first update
    // Comes last, since the callback of the replaced fade may start another one or stop the
    // effect. If the other fade isn't running, there is no callback to call.
    other.End();
}

void ActorRenderFadeEffect::UpdateEffect() {
    if (!isPlaying) return;
    const bool isFadeIn = !fadeout.IsRunning();
    Fade& fade = isFadeIn ? fadein : fadeout;
    if (!fade.IsRunning()) return;
    // Uses the time left before this frame is subtracted, so the first update of a fade-out with a
    // positive time still shows alpha 1.
    Apply();
    if (fade.Advance()) return;
    fade.End();
    // The callback may have started the next fade, which still needs the cloned materials.
    if (!fadeout.IsRunning() && !fadein.IsRunning()) StopEffect();
}

void ActorRenderFadeEffect::Apply() {
    if (fadeout.IsRunning())
        SetAlpha(fadeout.GetLeft());
    else if (fadein.IsRunning())
        SetAlpha(1 - fadein.GetLeft());
}

void ActorRenderFadeEffect::SetAlpha(float alpha) {
    actor.ForEachClonedMaterial([&](Material& material) {
        if (!material.HasProperty(diffuseColor)) return;
        material.properties.SetInt(sourceBlend, sourceAlpha);
        material.properties.SetInt(targetBlend, oneMinusSourceAlpha);
        material.properties.SetInt(depthWrite, 1);
        material.properties.SetInt(cullMode, backFaces);
        if (material.GetKeywords() != keywordsOfFades) material.SetKeywords(keywordsOfFades);
        // Transparent materials must be drawn after the opaque ones behind them.
        if (material.GetRenderQueue() <= lastOpaqueQueue) material.SetRenderQueue(transparentQueue);
        // The colour is read from the material each time, so that red, green and blue are kept.
        Color color = material.GetColor(diffuseColor);
        color.a = alpha;
        material.properties.SetColor(diffuseColor, color);
    });
}

/// `isPlaying` stays true, so another call restores the shared materials again.
void ActorRenderFadeEffect::StopEffect() {
    if (!isPlaying) return;
    fadeout = fadein = {};
    actor.ResumeSharedMaterials();
}

}    // namespace client
