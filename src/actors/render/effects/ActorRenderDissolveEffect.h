#pragma once

#include "actors/render/effects/IActorRenderEffect.h"
#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// Dissolves a figure, starting where a texture is dark.
class ActorRenderDissolveEffect final : public ActorRenderEffect<ActoRenderEffectType::DissolveEffect> {
public:
    using ActorRenderEffect::ActorRenderEffect;

    void SetTexture(const Ref<Texture>& texture);    // also stops the effect
    void PlayEffect();
    void StopEffect() override;
    void UpdateEffect() override;
    void Apply() override;

private:
    Ref<Texture> dissolveTexture;
    float dissolved = 0;    // 1: the figure is gone
};

}    // namespace client
