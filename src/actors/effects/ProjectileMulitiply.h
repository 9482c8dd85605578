#pragma once

#include "actors/effects/Flight.h"
#include "actors/effects/PooledEffect.h"
#include "actors/effects/Projectile.h"

namespace client {

/// One of the things that a `ProjectileMulitiply` sends off.
class ProjectileObject : public Flight {
public:
    static void Describe();
    ProjectileObject() { moveXMultiplier = moveYMultiplier = 1; }

    AssetID effectAssetID, hitEffectAssetID;    // what flies, and what is seen where it hits
    float delay = 0;                            // seconds
    float speedBase = 5, speedMultiplier = 5;
    Curve speedCurve = Curve::Line(0, 1, 1, 1);    // over the part of the way that lies behind
    Vector3 targetOffset;

    void Play(Vector3 scale, Vector3 position, int hitLayer);
    void Update(Vector3 targetPosition);
    /// It goes no further, and what flies fades out.
    void End();
    bool IsPlaying() const { return playing; }

private:
    bool playing = false;    // on its way, or about to start
    bool started = false;
    float delayTime = 0;    // still to wait
    Vector3 sourceScale;
    int layer = 0;
    std::shared_ptr<PooledEffect> effect;    // it may arrive later than the flight ends
};

/// A projectile that sends several things off, each with an effect of its own. It takes a new target when all have arrived; until
/// then it only answers that it is done.
class ProjectileMulitiply final : public Projectile {
public:
    static void Describe();

    std::vector<ProjectileObject> projectileObjects;

    void Play(Vector3 scale, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) override;

    void OnFrame() override;
    /// What is on its way ends here.
    void OnDisabled() override;

private:
    bool isBusy = false;
};

}    // namespace client
