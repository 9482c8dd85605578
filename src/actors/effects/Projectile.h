#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Flies at a target, or to a place, and bursts there. Scripts load it as an effect, place it at its start, and call
///     projectile:Play(Vector3(1, 1, 1), villager.transform, layer, function() Hurt(villager) end, function() Release() end)
class Projectile : public Component {
public:
    using Done = Callback<void()>;
    static void Describe();

    /// `scale` applies to the effects. `onHit` is called at the first hit, `onComplete` when all is over. If the target is
    /// destroyed during the flight, the projectile hits its last position.
    virtual void Play(Vector3 scale, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) = 0;
    /// Like `Play`, but flies to `place` if there is no target.
    void Play2(Vector3 scale, Vector3 place, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete);

protected:
    void Aim(Transform* newTarget, const Done& onHit, const Done& onComplete);
    /// Returns the target's current position, or its last one if it is destroyed.
    Vector3 Follow();

    Done hited, complete;    // cleared when called

private:
    Ref<Transform> target;
    Vector3 targetPosition;
};

}    // namespace client
