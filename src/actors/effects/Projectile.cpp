#include "actors/effects/Projectile.h"

#include "engine/object/Describe.h"

namespace client {

void Projectile::Describe() {
    Description<Projectile>("Projectile").Base<Component>().Method("Play", &Projectile::Play).Method("Play2", &Projectile::Play2);
}

void Projectile::Play2(Vector3 scale, Vector3 place, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) {
    targetPosition = place;
    Play(scale, newTarget, layer, onHit, onComplete);
}

void Projectile::Aim(Transform* newTarget, const Done& onHit, const Done& onComplete) {
    target = newTarget;
    hited = onHit;
    complete = onComplete;
    Follow();    // saves the position now, as the target may be destroyed before the first frame
}

Vector3 Projectile::Follow() {
    if (target) targetPosition = target->GetPosition();
    return targetPosition;
}

}    // namespace client
