/*
 * Scales an element by the distance between its target and the main camera. `OnLateFrame` counts
 * down to the turn of the instance. `UpdateDistance` then checks whether anything relevant has
 * changed, and `UpdateScale` chooses the new scale, which is either applied at once or left for
 * `Fade` to approach over the next frames. The setters call `UpdateScale` without waiting for a
 * turn. The scale is written by `SetScale` alone, which also derives the sorting order from it.
 */
#include "ui/widgets/UIFollowDistance.h"

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void UIFollowDistanceAnimationCurve::Describe() {
    Description<UIFollowDistanceAnimationCurve>("UIFollowDistanceAnimationCurve")
        .Base<Object>()
        .Stored("curve", &UIFollowDistanceAnimationCurve::curve)
        .Variable("Curve", &UIFollowDistanceAnimationCurve::curve);
}

void UIFollowDistance::Describe() {
    UIFollowDistanceAnimationCurve::Describe();
    Description<UIFollowDistance>("UIFollowDistance")
        .Base<Component>()
        .FrameOrder(frameOrder::observer)
        .Stored("targetTransform", &UIFollowDistance::targetTransform)
        .Stored("minDistance", &UIFollowDistance::minDistance)
        .Stored("maxDistance", &UIFollowDistance::maxDistance)
        .Stored("animationCurve", &UIFollowDistance::animationCurve)
        .Stored("fadeTime", &UIFollowDistance::fadeTime)
        .Property("TargetTransform", &UIFollowDistance::GetTargetTransform, &UIFollowDistance::SetTargetTransform)
        .Property("MinDistance", &UIFollowDistance::GetMinDistance, &UIFollowDistance::SetMinDistance)
        .Property("MaxDistance", &UIFollowDistance::GetMaxDistance, &UIFollowDistance::SetMaxDistance)
        .Method("UpdateDistance", &UIFollowDistance::UpdateDistance)
        .Method("UpdateScale", &UIFollowDistance::UpdateScale)
        .Method("IsVisible", &UIFollowDistance::IsVisible);
}

void UIFollowDistance::OnCreated() {
    Measure();
    FindCanvas();
}

void UIFollowDistance::OnStart() {
    Measure();
    FindCanvas();
}

// Must run after each change of the distances. For 10 and 45 it gives the squares 100 and 2025 and
// the offset 35; with the squares, `UpdateScale` needs a root only between the two limits.
void UIFollowDistance::Measure() {
    sqrtMinDistance = minDistance * minDistance;
    sqrtMaxDistance = maxDistance * maxDistance;
    offset = maxDistance - minDistance;
    // A time of 0 leaves the multiplier alone, which does no harm because `UpdateScale` then
    // starts no fading.
    if (fadeTime > 0) fadeTimeMultiplier = 1 / fadeTime;
}

void UIFollowDistance::FindCanvas() {
    canvas = owner.GetComponent<Canvas>();
    const SceneObject* parent = owner.GetParent();
    const Canvas* above = parent ? parent->GetComponent<Canvas>() : nullptr;
    if (above) sortingOrderBegin = above->GetSortingOrder();
}

void UIFollowDistance::OnEnabled() {
    // Three instances enabled in the same frame get 1, 2 and 3, so their first turns fall in
    // successive frames. After that each waits for `totalCount` frames, here 3.
    updateNumber = ++totalCount;
    lastTargetPos = lastCameraPos = {0, 0, 0};
}

void UIFollowDistance::OnDisabled() {
    --totalCount;
    timer = -1;
}

void UIFollowDistance::SetTargetTransform(Transform* target) {
    targetTransform = target;
    if (!target) return;
    lastTargetPos = target->GetPosition();
    // At once, because the scale for the former target is no sensible start for a fade.
    UpdateScale(true);
}

void UIFollowDistance::SetMinDistance(float distance) {
    if (minDistance == distance) return;
    minDistance = distance;
    Measure();
    UpdateScale(false);
}

void UIFollowDistance::SetMaxDistance(float distance) {
    if (maxDistance == distance) return;
    maxDistance = distance;
    Measure();
    UpdateScale(false);
}

void UIFollowDistance::OnLateFrame() {
    if (--updateNumber <= 0) {
        UpdateDistance();
        updateNumber = totalCount;
    }
    if (timer > 0) Fade();
}

void UIFollowDistance::Fade() {
    timer -= Clock::FrameTime();
    // The start is the current scale, not the one from the beginning, so the steps add up. With a
    // `fadeTime` of 0.5 and frames of 0.1 seconds the factors are 0.2 and 0.4, which leave 0.8 *
    // 0.6 = 0.48 of the way. Once the timer reaches 0 the factor is 1 and the target is met
    // exactly.
    SetScale(Slerp(GetTransform().GetLocalScale(), localScale, Clamp01(fadeTimeMultiplier * (fadeTime - timer))));
}

void UIFollowDistance::UpdateDistance() {
    const Camera* camera = Camera::Main();
    if (!targetTransform || !camera) {
        localScale = {1, 1, 1};
        timer = -1;
        return SetScale(localScale);
    }
    const Vector3 target = targetTransform->GetPosition(), eye = camera->GetTransform().GetPosition();
    // A camera that only turns can change the visibility, too.
    if (IsSame(target, lastTargetPos) && IsSame(eye, lastCameraPos) && IsVisible() == wasVisible) return;
    lastTargetPos = target;
    lastCameraPos = eye;
    UpdateScale(false);
}

bool UIFollowDistance::IsVisible() const {
    const Camera* camera = Camera::Main();
    if (!targetTransform || !camera) return false;
    const Transform& eye = camera->GetTransform();
    // With the camera at the origin looking along +z and the target at z = 5, the product is -5:
    // visible. Only the side of the camera counts, not its field of view.
    return glm::dot(eye.GetPosition() - targetTransform->GetPosition(), eye.GetForward()) <= 0;
}

void UIFollowDistance::UpdateScale(bool imminently) {
    const Camera* camera = Camera::Main();
    if (!targetTransform || !camera) return;
    const Vector3 way = targetTransform->GetPosition() - camera->GetTransform().GetPosition();
    const float squared = glm::dot(way, way);
    bool fades = false;
    float scale = 0;
    wasVisible = IsVisible();
    // Written as a negation so that a distance that is not a number hides the element.
    if (!wasVisible || !(squared <= sqrtMaxDistance)) {
        scale = 0;
    } else if (squared <= sqrtMinDistance) {
        scale = 1;
    } else {
        static const Curve usual = UIFollowDistanceAnimationCurve::Usual();
        const Curve& curve = animationCurve ? animationCurve->curve : usual;
        // At a distance of 27.5 between limits of 10 and 45 the curve is read at 17.5 / 35 = 0.5.
        scale = Clamp01(curve.At((std::sqrt(squared) - minDistance) / offset));
        // `localScale` still holds the previous result here. If that was 0 the element was hidden,
        // and it appears without a fade.
        fades = localScale != Vector3(0.0f) && !imminently && fadeTime > 0;
    }
    localScale = Vector3(scale);
    if (fades) {
        // A running fade keeps its remaining time and only gets a new target, so steady movement
        // doesn't prolong it.
        if (timer <= 0) timer = fadeTime;
        return;
    }
    timer = -1;
    SetScale(localScale);
}

void UIFollowDistance::SetScale(Vector3 scale) {
    Transform& transform = GetTransform();
    if (transform.GetLocalScale() != scale) transform.SetLocalScale(scale);
    if (!canvas) return;
    canvas->SetOverrideSorting(true);
    // A scale of 0.5 adds 500 to the order of the canvas above, so larger elements cover smaller
    // ones.
    canvas->SetSortingOrder(sortingOrderBegin + static_cast<int>(scale.x * 1000));
}

}    // namespace client
