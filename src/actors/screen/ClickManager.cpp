/*
 * Turns a tap on the screen into a ray from the camera and looks for what it hits. Clickable
 * objects are tried first, and only if none takes the tap do the ground listeners get the nearest
 * walkable hit. The newest component is the shared instance, yet each one handles taps from its
 * creation to its destruction.
 */
#include "actors/screen/ClickManager.h"

#include "actors/screen/Clickable.h"
#include "actors/screen/ClickableObject.h"
#include "core/util/GameLayers.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ClickManager::Describe() {
    lua::DescribeCallback<ClickGroundDelegate>("ClickManager.ClickGroundDelegate");
    Description<ClickManager>("ClickManager")
        .Base<Component>()
        .Stored("reserve_rect", &ClickManager::reserve_rect)
        .StaticProperty("Instance", &ClickManager::Instance)
        .Method("ListenClickGround", &ClickManager::ListenClickGround)
        .Method("UnlistenClickGround", &ClickManager::UnlistenClickGround)
        .Method("SetResearveArea", &ClickManager::SetResearveArea);
}

void ClickManager::OnCreated() {
    instance = this;
    lookCamera = owner.GetComponent<Camera>();
    // Kept in a member, because OnDestroyed has to remove the same handler.
    tapHandler = [this](const TouchGesture& gesture) { OnTap(gesture.position); };
    TouchGestures::on.simpleTap += tapHandler;
}

void ClickManager::OnDestroyed() {
    TouchGestures::on.simpleTap -= tapHandler;
    // The next map's camera is created before this one is destroyed.
    if (instance == this) instance = nullptr;
    clickGroundEvent = {};
}

ClickManager::ClickGroundDelegate ClickManager::ListenClickGround(const ClickGroundDelegate& clickDelegate) {
    return clickGroundEvent += clickDelegate;
}

void ClickManager::SetResearveArea(const RectTransform& rectangle_transform) {
    const Vector2 min = rectangle_transform.GetOffsetMin(), max = rectangle_transform.GetOffsetMax();
    // Offsets of (10, 20) and (110, 70) give a rectangle at (10, 20) that is 100 wide and 50 high.
    reserve_rect = {min.x, min.y, max.x - min.x, max.y - min.y};
}

void ClickManager::OnTap(Vector2 position) const {
    if (!lookCamera || reserve_rect.Contains(position)) return;
    // Brings the colliders up to date with objects moved since the last physics step, so that the
    // ray meets them where they are now.
    Physics::SyncTransforms();
    const Ray ray = lookCamera->ScreenToRay(position);
    if (Click(ray)) return;
    const int count = Physics::RaycastAll(ray, sceneHits, Physics::unlimited, GameLayers::MaskOf({GameLayers::Walkable}));
    // The hits aren't assumed to be sorted. Entries from `count` on may be left over from earlier
    // taps, so they are excluded.
    const auto nearest = std::min_element(sceneHits.begin(), sceneHits.begin() + count,
                                          [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
    if (count == 0) return;
    // A copy, as a listener may cause another tap or destroy this component.
    const RayHit hit = *nearest;
    clickGroundEvent.GetList().CallEach([&](const CallbackTarget& listener) { listener.Call<void, const RayHit&>(hit); });
}

bool ClickManager::Click(const Ray& ray) {
    const int count = Physics::RaycastAll(ray, clickableHits, Physics::unlimited, GameLayers::MaskOf({GameLayers::Clickable}));
    Ref<ClickableObject> clicked;
    float distance = Physics::unlimited;
    for (const RayHit& hit : std::span(clickableHits).first(count)) {
        if (hit.distance >= distance) continue;
        const Clickable* clickable = hit.collider->owner.GetComponent<Clickable>();
        // A collider without an owner is skipped before its distance counts, so it can't block a
        // clickable object behind it.
        if (!clickable || !clickable->GetOwner()) continue;
        clicked = clickable->GetOwner();
        distance = hit.distance;
    }
    if (!clicked) return false;
    clicked->TriggerClick();
    return true;
}

}    // namespace client
