#pragma once

#include "actors/render/effects/IActorRenderEffect.h"
#include "core/Client.h"
#include "engine/graphics/resources/Texture.h"

namespace client {

class ActorRender;

/// Eats a figure away, first where a texture is dark.
class ActorRenderDissolveEffect final : public IActorRenderEffect {
public:
    static constexpr auto type = ActoRenderEffectType::DissolveEffect;
    explicit ActorRenderDissolveEffect(ActorRender& actor) : actor(actor) {}

    void SetTexture(const Ref<Texture>& texture);    // stops it
    void PlayEffect();
    ActoRenderEffectType GetEffectType() const override { return type; }
    void StopEffect() override;
    void UpdateEffect() override;

private:
    ActorRender& actor;
    Ref<Texture> dissolveTexture;
    bool isPlaying = false;
};

}    // namespace client
