#pragma once

#include "actors/effects/EffectControl.h"
#include "actors/effects/Flight.h"
#include "actors/effects/Projectile.h"
#include "core/util/AssetID.h"

namespace client {

/// A projectile that flies itself, with the effect on its own object.
class ProjectileSingle final : public Projectile, public Flight {
public:
    static void Describe();

    float speed = 5, acceleration = 10;
    AssetID hitEffectAsset;
    bool hitEffectWithRotation = true;    // the hit effect faces in the direction of the flight

    void Play(Vector3 scale, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) override;

    void OnCreated() override;
    void OnFrame() override;

private:
    void PlayHitEffect() const;

    Ref<EffectControl> effect;
    Vector3 sourceScale;
    float currentSpeed = 0;
};

}    // namespace client
