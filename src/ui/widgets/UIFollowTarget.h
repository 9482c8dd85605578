#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// Keeps an element of the UI where an object of the world appears on the screen, such as a name over a head.
///     follow.Target, follow.Canvas = head.transform, screen:GetComponent("Canvas")
/// It updates after the camera and the target, so it never lags. It doesn't hide an element whose target is behind the camera.
class UIFollowTarget final : public Component {
public:
    static void Describe();

    /// Kinds of elements that are not moved at present, as bits. Content sets the "kind" of an element.
    static inline int StopType = 0;
    static void OnGameStop() { StopType = 0; }

    Ref<Transform> target;
    Ref<Camera> gameCamera;    // null: the main camera, as soon as there is one
    Ref<Canvas> canvas;        // that holds the element

    /// The world position at which the element covers `position` on the screen.
    static Vector3 CalculateScreenPosition(Vector3 position, const Camera& camera, const Canvas& canvas,
                                           const RectTransform& transform);
    void SyncPosition();

    void OnCreated() override;
    void OnStart() override { SyncPosition(); }
    void OnLateFrame() override { SyncPosition(); }

private:
    int type = 0;
    Ref<RectTransform> ownRect;
    Vector3 lastPlace{0.0f};
    unsigned lastVersion = 0;    // of `ownRect`, after it was last moved here
};

}    // namespace client
