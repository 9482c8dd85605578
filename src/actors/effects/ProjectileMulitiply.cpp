#include "actors/effects/ProjectileMulitiply.h"

#include <algorithm>

#include "core/util/TransformExtensions.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ProjectileObject::Describe() {
    Description<ProjectileObject>("Zolten.ProjectileObject")
        .Stored("effectAssetID", &ProjectileObject::effectAssetID)
        .Stored("delay", &ProjectileObject::delay)
        .Stored("speedBase", &ProjectileObject::speedBase)
        .Stored("speedCurve", &ProjectileObject::speedCurve)
        .Stored("speedMultiplier", &ProjectileObject::speedMultiplier)
        .Stored("moveXCurve", &ProjectileObject::moveXCurve)
        .Stored("moveXMultiplier", &ProjectileObject::moveXMultiplier)
        .Stored("moveYCurve", &ProjectileObject::moveYCurve)
        .Stored("moveYMultiplier", &ProjectileObject::moveYMultiplier)
        .Stored("targetOffset", &ProjectileObject::targetOffset)
        .Stored("hitEffectAssetID", &ProjectileObject::hitEffectAssetID);
}

void ProjectileObject::Play(Vector3 scale, Vector3 position, int hitLayer) {
    sourceScale = scale;
    layer = hitLayer;
    delayTime = delay;
    StartAt(position);
    playing = true;
    started = false;
}

void ProjectileObject::Update(Vector3 targetPosition) {
    if (!playing) return;
    if (!started) {
        delayTime -= Clock::FrameTime();
        if (delayTime > 0) return;
        started = true;
        effect = PooledEffect::Play(effectAssetID, [scale = sourceScale](EffectControl& flying) {
            flying.GetTransform().SetLocalScale(scale);
            return true;
        });
    }
    const Vector3 target = targetPosition + targetOffset;
    EffectControl* const flying = effect ? effect->Get() : nullptr;
    const float speed = speedBase + speedMultiplier * speedCurve.At(GetProgress(target));
    if (Move(target, speed, flying ? &flying->GetTransform() : nullptr)) return;
    End();
    if (!flying) return;
    PooledEffect::Play(hitEffectAssetID, [flown = effect, scale = sourceScale, hitLayer = layer](EffectControl& hit) {
        if (!flown->Get()) return false;    // the flying effect is already over
        const Transform& place = flown->Get()->GetTransform();
        hit.GetTransform().SetPosition(place.GetPosition());
        hit.GetTransform().SetRotation(place.GetRotation());
        hit.GetTransform().SetLocalScale(scale);
        SceneObjectExtensions::SetLayerRecursively(hit.owner, hitLayer);
        return true;
    });
}

void ProjectileObject::End() {
    playing = false;
    if (started && effect) effect->End();
}

void ProjectileMulitiply::Describe() {
    Description<ProjectileMulitiply>("ProjectileMulitiply")
        .Base<Projectile>()
        .Stored("projectileObjects", &ProjectileMulitiply::projectileObjects);
}

void ProjectileMulitiply::Play(Vector3 scale, Transform* newTarget, int layer, const Done& onHit, const Done& onComplete) {
    if (isBusy) return onComplete();
    Aim(newTarget, onHit, onComplete);
    isBusy = static_cast<bool>(complete);
    for (ProjectileObject& object : projectileObjects) object.Play(scale, GetTransform().GetPosition(), layer);
}

void ProjectileMulitiply::OnFrame() {
    if (!complete) return;
    const Vector3 targetPosition = Follow();
    for (ProjectileObject& object : projectileObjects) {
        object.Update(targetPosition);
        if (!object.IsPlaying()) std::exchange(hited, nullptr)();
    }
    // Checked after that callback, which may have returned this projectile to the pool or started another flight.
    if (std::ranges::any_of(projectileObjects, &ProjectileObject::IsPlaying)) return;
    isBusy = false;
    std::exchange(complete, nullptr)();
}

void ProjectileMulitiply::OnDisabled() {
    // The object may return to the pool and be reused for another flight.
    if (!std::exchange(isBusy, false)) return;
    for (ProjectileObject& object : projectileObjects) object.End();
}

}    // namespace client
