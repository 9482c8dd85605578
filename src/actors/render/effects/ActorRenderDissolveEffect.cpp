/*
 * Advances a dissolve amount from 0 to 1 on the figure's cloned materials, by a step per update
 * rather than by time. Apply writes the whole setup, as new materials need it, while updates
 * change only the amount. At 1 the effect still counts as playing, so the figure stays dissolved
 * until StopEffect restores the shared materials.
 */
#include "actors/render/effects/ActorRenderDissolveEffect.h"

#include <algorithm>

#include "actors/render/ActorRender.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"

namespace client {
namespace {

const PropertyId dissolveParam = "_PostEffectParam", postEffectTexture = "_PostEffectTex";

/// The step of a frame, whatever its duration.
float DissolveStep(float dissolved) {
    // Slow at first and fastest between 0.6 and 0.8; the whole way takes about 60 updates.
    return dissolved <= 0.2f ? 0.01f : dissolved <= 0.4f ? 0.015f : dissolved <= 0.6f ? 0.02f : dissolved <= 0.8f ? 0.04f : 0.02f;
}

}    // namespace

void ActorRenderDissolveEffect::SetTexture(const Ref<Texture>& texture) {
    // Ends a running dissolve, so PlayEffect must be called again to use the new texture.
    StopEffect();
    dissolveTexture = texture;
}

void ActorRenderDissolveEffect::PlayEffect() {
    if (isPlaying || !dissolveTexture) return;
    isPlaying = true;
    dissolved = 0;
    Apply();
}

void ActorRenderDissolveEffect::Apply() {
    if (!isPlaying) return;
    actor.ForEachClonedMaterial([this](Material& material) {
        OptimizeShaderKeywordAsset::EnableKeyword(&material, "Dissolve", true);
        material.properties.SetVector(dissolveParam, {dissolved, 0, 0, 0});
        material.properties.SetTexture(postEffectTexture, dissolveTexture);
        material.SetTextureScale(postEffectTexture, {1, 1});
    });
}

void ActorRenderDissolveEffect::UpdateEffect() {
    if (!isPlaying || dissolved >= 1) return;
    dissolved = std::min(dissolved + DissolveStep(dissolved), 1.0f);
    actor.ForEachClonedMaterial([this](Material& material) {
        material.properties.SetVector(dissolveParam, {dissolved, 0, 0, 0});
    });
}

void ActorRenderDissolveEffect::StopEffect() {
    if (std::exchange(isPlaying, false)) actor.ResumeSharedMaterials();    // the colours that it has replaced return
}

}    // namespace client
