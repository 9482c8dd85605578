/*
 * Keeps pairs of listeners and renderers in one shared list and calls the listeners whose renderer
 * a camera is about to see. `Watch` holds at most one pair for a listener, and `TellAll` goes
 * through the pairs.
 */
#include "engine/graphics/components/DrawListener.h"

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Renderer.h"
#include "engine/object/SceneObject.h"

namespace engine {

std::vector<DrawListener::Watched>& DrawListener::All() {
    static auto* const all = new std::vector<Watched>;
    return *all;
}

void DrawListener::Watch(Object& self, const Ref<Renderer>& renderer) {
    // Removing first lets a new renderer replace the old one, and a null renderer simply ends the
    // watch. Pairs whose listener is gone are dropped as well.
    std::erase_if(All(), [this](const Watched& watched) { return !watched.listener || watched.listener == this; });
    if (renderer) All().push_back({{this, self}, renderer});
}

void DrawListener::TellAll(Camera& camera) {
    if (All().empty()) return;
    // A copy, because a listener may call `Watch` and change the list during the loop.
    const auto watchedNow = ListPool<Watched>::CopyOf(All());
    const FrustumPlanes planes = PlanesOf(camera.GetCullingMatrix());
    for (const Watched& watched : watchedNow) {
        const Ref<Renderer>& renderer = watched.renderer;
        if (!watched.listener || !renderer || !renderer->IsActiveAndEnabled() || renderer->isForcedOff) continue;
        if (camera.cullingMask.Has(renderer->owner.GetLayer()) && IsInside(planes, renderer->GetBounds()))
            Guarded("OnWillBeDrawn", [&] { watched.listener->OnWillBeDrawn(camera); });
    }
}

}    // namespace engine
