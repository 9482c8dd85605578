#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// Keeps an element of the UI where a thing of the world is seen, such as a name over a head.
///     follow.Target, follow.Canvas = head.transform, screen:GetComponent("Canvas")
/// It moves behind the camera and the thing, so it never lags. What lies behind the camera is for others to hide.
class UIFollowTarget final : public Component {
public:
    static void Describe();

    /// The kinds that rest now: bits of what an element has as its "kind" in content.
    static inline int StopType = 0;
    static void OnGameStop() { StopType = 0; }

    Ref<Transform> target;
    Ref<Camera> gameCamera;    // none: the main camera, as soon as there is one
    Ref<Canvas> canvas;        // that holds the element

    /// Where the element has to be in the world of the UI.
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
    unsigned lastVersion = 0;    // of `ownRect`, when it was put there
};

}    // namespace client
