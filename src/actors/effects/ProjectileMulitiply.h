#pragma once

#include "actors/effects/Flight.h"
#include "actors/effects/PooledEffect.h"
#include "actors/effects/Projectile.h"

namespace client {

/// One of the objects that a `ProjectileMulitiply` launches.
class ProjectileObject : public Flight {
public:
    static void Describe();
    ProjectileObject() { moveXMultiplier = moveYMultiplier = 1; }

    AssetID effectAssetID, hitEffectAssetID;    // the flying effect, and the one shown at the hit
    float delay = 0;                            // seconds
    float speedBase = 5, speedMultiplier = 5;
    Curve speedCurve = Curve::Line(0, 1, 1, 1);    // over the part of the way already flown
    Vector3 targetOffset;

    void Play(Vector3 scale, Vector3 position, int hitLayer);
    void Update(Vector3 targetPosition);
    /// Stops the flight, and fades the flying effect out.
    void End();
    bool IsPlaying() const { return playing; }

private:
    bool playing = false;    // flying, or waiting for its delay
    bool started = false;
    float delayTime = 0;    // remaining
    Vector3 sourceScale;
    int layer = 0;
    std::shared_ptr<PooledEffect> effect;    // may be loaded only after the flight has ended
};

/// A projectile that launches several objects, each with its own effect. It accepts a new target only when all have arrived; a
/// call before that just calls `onComplete`.
class ProjectileMulitiply final : public Projectile {
public:
    static void Describe();

    std::vector<ProjectileObject> projectileObjects;

    void Play(Vector3 scale, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) override;

    void OnFrame() override;
    /// Cancels the flight.
    void OnDisabled() override;

private:
    bool isBusy = false;
};

}    // namespace client
