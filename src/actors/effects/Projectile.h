#pragma once

#include "core/Client.h"
#include "engine/base/Callback.h"
#include "engine/object/Transform.h"

namespace client {

/// Something that flies at a target, or to a place, and bursts there. Scripts fetch it as an effect, put it where it starts, and
///     projectile:Play(Vector3(1, 1, 1), villager.transform, layer, function() Hurt(villager) end, function() Release() end)
class Projectile : public Component {
public:
    using Done = Callback<void()>;
    static void Describe();

    /// `scale` is that of the effects. `onHit` hears of the first hit, then `onComplete` once all is over. A target that goes away
    /// meanwhile is hit where it was last.
    virtual void Play(Vector3 scale, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) = 0;
    /// The same to a place, if there is no target.
    void Play2(Vector3 scale, Vector3 place, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete);

protected:
    void Aim(Transform* newTarget, const Done& onHit, const Done& onComplete);
    /// Where the target is now.
    Vector3 Follow();

    Done hited, complete;    // still to be called

private:
    Ref<Transform> target;
    Vector3 targetPosition;
};

}    // namespace client
