#pragma once

#include <functional>
#include <memory>

#include "actors/effects/EffectControl.h"
#include "core/util/AssetID.h"

namespace client {

/// A free-standing effect in the world, which returns to the pool when it is over:
///     effect = PooledEffect::Play(asset, [=](EffectControl& arrived) { arrived.GetTransform().SetPosition(place); return true; });
/// It appears once it is loaded; if loading fails, it never does.
class PooledEffect {
public:
    /// `prepare` gets the effect before it is visible, and returns false if it is no longer wanted. Returns null if `asset` is
    /// empty.
    static std::shared_ptr<PooledEffect> Play(const AssetID& asset, const std::function<bool(EffectControl&)>& prepare);

    /// Null before the effect is loaded and after it is over.
    EffectControl* Get() const { return control.Get(); }
    /// Fades the effect out, or cancels its loading.
    void End();

private:
    int id = 0;
    Ref<EffectControl> control;
};

}    // namespace client
