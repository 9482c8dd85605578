#pragma once

namespace client {

class ActorRender;

enum class ActoRenderEffectType { DissolveEffect, FadeEffect, BlinkEffect };

/// Changes the appearance of a figure for a while. It works on clones of the figure's materials.
class IActorRenderEffect {
public:
    virtual ~IActorRenderEffect() = default;
    virtual ActoRenderEffectType GetEffectType() const = 0;
    virtual void StopEffect() = 0;
    virtual void UpdateEffect() = 0;    // called every frame
    /// Changes the materials if the effect is playing. Called again whenever the figure has got other materials.
    virtual void Apply() = 0;
};

/// The base of effects of one type. A figure has at most one effect of each type.
template <ActoRenderEffectType effectType>
class ActorRenderEffect : public IActorRenderEffect {
public:
    static constexpr ActoRenderEffectType type = effectType;
    explicit ActorRenderEffect(ActorRender& actor) : actor(actor) {}
    ActoRenderEffectType GetEffectType() const final { return type; }

protected:
    ActorRender& actor;
    bool isPlaying = false;
};

}    // namespace client
