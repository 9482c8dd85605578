#pragma once

#include "actors/render/effects/IActorRenderEffect.h"
#include "core/Client.h"

namespace client {

class ActorRender;

/// Lets the rim of a figure light up for a moment.
class ActorRenderBlinkEffect final : public IActorRenderEffect {
public:
    static constexpr auto type = ActoRenderEffectType::BlinkEffect;
    explicit ActorRenderBlinkEffect(ActorRender& actor) : actor(actor) {}

    void PlayEffect();
    ActoRenderEffectType GetEffectType() const override { return type; }
    void StopEffect() override;
    void UpdateEffect() override;

private:
    ActorRender& actor;
    float blinkTime = -1, blinkHoldTime = -1, blinkOutTime = -1;    // seconds left of its three parts
    bool isPlaying = false;
};

}    // namespace client
