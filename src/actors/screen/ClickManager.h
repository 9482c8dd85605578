#pragma once

#include <array>

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/input/TouchGestures.h"
#include "engine/physics/Physics.h"
#include "engine/ui/RectTransform.h"

namespace client {

/// Stands on the camera that looks at the world, and takes each tap to what lies there: a `ClickableObject`, or else the ground.
///     ClickManager.Instance:ListenClickGround(function(hit) GoTo(hit.point) end)
/// What may be clicked lies on the layer "Clickable", and is found through everything else; the ground lies on "Walkable".
class ClickManager final : public Component {
public:
    using ClickGroundDelegate = Callback<void(const RayHit&), struct ClickGroundTag>;

    static void Describe();
    /// The latest that was made, as long as it lives.
    static ClickManager* Instance() { return instance.Get(); }

    /// Gives all listeners there are now.
    ClickGroundDelegate ListenClickGround(const ClickGroundDelegate& clickDelegate);
    void UnlistenClickGround(const ClickGroundDelegate& clickDelegate) { clickGroundEvent -= clickDelegate; }
    /// Taps there are left alone: between the smallest and the largest offset of the rectangle, in pixels of the screen.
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
