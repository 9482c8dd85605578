#pragma once

#include "actors/render/effects/IActorRenderEffect.h"
#include "core/Client.h"

namespace client {

/// Makes the rim of a figure light up for a moment.
class ActorRenderBlinkEffect final : public ActorRenderEffect<ActoRenderEffectType::BlinkEffect> {
public:
    using ActorRenderEffect::ActorRenderEffect;

    void PlayEffect();
    void StopEffect() override;
    void UpdateEffect() override;
    void Apply() override;

private:
    float blinkTime = -1, blinkHoldTime = -1, blinkOutTime = -1;    // seconds left of the three phases
    float intensity = 0;                                            // of the rim light
};

}    // namespace client
