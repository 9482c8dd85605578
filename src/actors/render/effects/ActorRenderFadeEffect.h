#pragma once

#include "actors/render/effects/Fade.h"
#include "actors/render/effects/IActorRenderEffect.h"

namespace client {

/// Lets a figure appear or vanish. After a fade it is drawn as ever: whoever lets it vanish takes it away in the callback.
class ActorRenderFadeEffect final : public ActorRenderEffect<ActoRenderEffectType::FadeEffect> {
public:
    using ActorRenderEffect::ActorRenderEffect;

    /// `complete` is called once: at the end, or when a fade the other way cuts this one short. Stopping drops it.
    void PlayEffect(bool isFadeIn, float seconds, const Callback<void()>& complete);
    void StopEffect() override;
    void UpdateEffect() override;

private:
    void SetAlpha(float alpha);

    Fade fadeout, fadein;
};

}    // namespace client
