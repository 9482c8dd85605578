#pragma once

#include "core/Client.h"
#include "engine/graphics/components/Camera.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {

/// The camera of the screen that an object is on; null if there is none.
inline Camera* FindScreenCamera(const SceneObject& object) {
    for (const SceneObject* place = &object; place; place = place->GetParent())
        if (const Canvas* canvas = place->GetComponent<Canvas>(); canvas && canvas->GetWorldCamera())
            return canvas->GetWorldCamera().Get();
    return nullptr;
}

/// Converts the visible rectangle of a `RectMask2D` for shaders: left, bottom, right and top in pixels.
inline Vector4 ToScreenClip(const Rectangle& rect, const Transform& rootCanvas, const Camera& camera) {
    const Vector3 low = camera.WorldToScreen(rootCanvas.TransformPoint({rect.x, rect.y, 0}));
    const Vector3 high = camera.WorldToScreen(rootCanvas.TransformPoint({rect.Right(), rect.Top(), 0}));
    return {low.x, low.y, high.x, high.y};
}

}    // namespace client
