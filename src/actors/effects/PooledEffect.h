#pragma once

#include <functional>
#include <memory>

#include "actors/effects/EffectControl.h"
#include "core/util/AssetID.h"

namespace client {

/// An effect of its own in the world, which gives itself back when it is over:
///     effect = PooledEffect::Play(asset, [=](EffectControl& arrived) { arrived.GetTransform().SetPosition(place); return true; });
/// It comes when it has been loaded, maybe never.
class PooledEffect {
public:
    /// `prepare` gets it before it is seen, and may answer that it comes too late. Null when the asset names none.
    static std::shared_ptr<PooledEffect> Play(const AssetID& asset, const std::function<bool(EffectControl&)>& prepare);

    /// Null before it has come and after it is over.
    EffectControl* Get() const { return control.Get(); }
    /// Fades it out, or does without it if it is not there yet.
    void End();

private:
    int id = 0;
    Ref<EffectControl> control;
};

}    // namespace client
