#pragma once

#include "actors/render/effects/IActorRenderEffect.h"
#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

/// Eats a figure away, first where a texture is dark.
class ActorRenderDissolveEffect final : public ActorRenderEffect<ActoRenderEffectType::DissolveEffect> {
public:
    using ActorRenderEffect::ActorRenderEffect;

    void SetTexture(const Ref<Texture>& texture);    // stops it
    void PlayEffect();
    void StopEffect() override;
    void UpdateEffect() override;

private:
    Ref<Texture> dissolveTexture;
};

}    // namespace client
