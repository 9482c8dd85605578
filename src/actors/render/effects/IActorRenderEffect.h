#pragma once

namespace client {

enum class ActoRenderEffectType { DissolveEffect, FadeEffect, BlinkEffect };

/// Something that changes the look of a figure for a while. It works on clones of the figure's materials.
class IActorRenderEffect {
public:
    virtual ~IActorRenderEffect() = default;
    virtual ActoRenderEffectType GetEffectType() const = 0;
    virtual void StopEffect() = 0;
    virtual void UpdateEffect() = 0;    // every frame
};

}    // namespace client
