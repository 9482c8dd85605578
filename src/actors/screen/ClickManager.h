#pragma once

#include <array>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/input/TouchGestures.h"
#include "engine/physics/Physics.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// A component of the world's camera that sends each tap to the object below it: a `ClickableObject`, or otherwise the ground.
///     ClickManager.Instance:ListenClickGround(function(hit) GoTo(hit.point) end)
/// Clickable objects are on the layer "Clickable", and other objects don't hide them from taps. The ground is on "Walkable".
class ClickManager final : public Component {
public:
    using ClickGroundDelegate = Callback<void(const RayHit&), struct ClickGroundTag>;

    static void Describe();
    /// The instance created last; null once it is destroyed.
    static ClickManager* Instance() { return instance.Get(); }

    /// Returns all current listeners.
    ClickGroundDelegate ListenClickGround(const ClickGroundDelegate& clickDelegate);
    void UnlistenClickGround(const ClickGroundDelegate& clickDelegate) { clickGroundEvent -= clickDelegate; }
    /// Taps inside this rectangle are ignored. It reaches from its smallest to its largest offset, in pixels of the screen.
    void SetResearveArea(const RectTransform& rectangle_transform);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    using Hits = std::array<RayHit, 20>;
    using TapHandler = TouchGestures::Handler<TouchGestures::EventType::SimpleTap>;

    void OnTap(Vector2 position) const;
    static bool Click(const Ray& ray);

    static inline Ref<ClickManager> instance;
    static inline Hits clickableHits, sceneHits;

    Rectangle reserve_rect;
    Ref<Camera> lookCamera;
    ClickGroundDelegate clickGroundEvent;
    TapHandler tapHandler;
};

}    // namespace client
