#pragma once

#include "actors/render/effects/Fade.h"
#include "actors/render/effects/IActorRenderEffect.h"

namespace client {

class ActorRender;

/// Lets a figure appear or vanish. After a fade it is drawn as ever: whoever lets it vanish takes it away in the callback.
class ActorRenderFadeEffect final : public IActorRenderEffect {
public:
    static constexpr auto type = ActoRenderEffectType::FadeEffect;
    explicit ActorRenderFadeEffect(ActorRender& actor) : actor(actor) {}

    /// `complete` is called once: at the end, or when a fade the other way cuts this one short. Stopping drops it.
    void PlayEffect(bool isFadeIn, float seconds, const Callback<void()>& complete);
    ActoRenderEffectType GetEffectType() const override { return type; }
    void StopEffect() override;
    void UpdateEffect() override;

private:
    void SetAlpha(float alpha);

    ActorRender& actor;
    Fade fadeout, fadein;
    bool isPlaying = false;
};

}    // namespace client
