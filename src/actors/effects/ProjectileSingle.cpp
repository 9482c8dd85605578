#include "actors/effects/ProjectileSingle.h"

#include "actors/effects/PooledEffect.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ProjectileSingle::Describe() {
    Description<ProjectileSingle>("ProjectileSingle")
        .Base<Projectile>()
        .Stored("speed", &ProjectileSingle::speed)
        .Stored("acceleration", &ProjectileSingle::acceleration)
        .Stored("moveXCurve", &ProjectileSingle::moveXCurve)
        .Stored("moveXMultiplier", &ProjectileSingle::moveXMultiplier)
        .Stored("moveYCurve", &ProjectileSingle::moveYCurve)
        .Stored("moveYMultiplier", &ProjectileSingle::moveYMultiplier)
        .Stored("hitEffectAsset", &ProjectileSingle::hitEffectAsset)
        .Stored("hitEffectWithRotation", &ProjectileSingle::hitEffectWithRotation)
        .Method("Update", &ProjectileSingle::OnFrame);
}

void ProjectileSingle::OnCreated() { effect = owner.GetComponent<EffectControl>(); }

void ProjectileSingle::Play(Vector3 scale, Transform* newTarget, int /*layer*/, const Done& onHit, const Done& onComplete) {
    Aim(newTarget, onHit, onComplete);
    sourceScale = scale;
    StartAt(GetTransform().GetPosition());
    currentSpeed = speed;
    if (!effect) return;
    effect->Reset();
    effect->Play();
}

void ProjectileSingle::OnFrame() {
    if (!hited && !complete) return;
    currentSpeed += acceleration * Clock::FrameTime();
    if (Move(Follow(), currentSpeed, &GetTransform())) return;
    PlayHitEffect();
    // Both are taken before either is called, so that a new flight started by the first one keeps its own callbacks.
    (std::exchange(hited, nullptr) + std::exchange(complete, nullptr))();
}

void ProjectileSingle::PlayHitEffect() const {
    // When the hit effect has been loaded, the projectile may be destroyed or in another flight, so all values are copied.
    const auto place = [scale = sourceScale, position = GetTransform().GetPosition(), rotation = GetTransform().GetRotation(),
                        isTurned = hitEffectWithRotation](EffectControl& hit) {
        Transform& transform = hit.GetTransform();
        transform.SetLocalScale(scale);
        transform.SetPosition(position);
        if (isTurned) transform.SetRotation(rotation);
        return true;
    };
    PooledEffect::Play(hitEffectAsset, place);
}

}    // namespace client
