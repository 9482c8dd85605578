#pragma once

#include "actors/render/effects/Fade.h"
#include "actors/render/effects/IActorRenderEffect.h"

namespace client {

/// Fades a figure in or out. Afterwards the figure is drawn normally, so a caller that fades it out has to hide it in the
/// callback.
class ActorRenderFadeEffect final : public ActorRenderEffect<ActoRenderEffectType::FadeEffect> {
public:
    using ActorRenderEffect::ActorRenderEffect;

    /// `complete` is called once: at the end, or when a fade in the other direction replaces this one. `StopEffect` drops it.
    void PlayEffect(bool isFadeIn, float seconds, const Callback<void()>& complete);
    void StopEffect() override;
    void UpdateEffect() override;
    void Apply() override;

private:
    void SetAlpha(float alpha);

    Fade fadeout, fadein;
};

}    // namespace client
