#include "scene/parts/CullingRenderItem.h"

#include "render/optimize/RendererVisibles.h"
#include "scene/RGameLayers.h"
#include "scene/parts/RSceneMaterials.h"
#include "scene/parts/RSceneMeshs.h"

namespace client {

void CullingRenderItem::SetRendererActive(bool isNowActive, RSceneMeshs* sceneMeshs, RSceneMaterials* sceneMaterials) {
    // `renderer` is tested last, as this reads memory elsewhere and often misses the cache.
    if (isActive == isNowActive || !renderer) return;
    SetIsActive(isNowActive);
    if (index < 0) return;
    if (isActive) {
        if (sceneMeshs) sceneMeshs->TryLoadMesh(index);
        if (sceneMaterials) sceneMaterials->TryLoadMaterial(*this);
    } else {
        if (sceneMeshs) sceneMeshs->TryCancelLoadMesh(index);
        if (sceneMaterials) sceneMaterials->TryCancelLoadMaterial(*this);
    }
}

void CullingRenderItem::SetIsActive(bool isNowActive) {
    if (std::exchange(isActive, isNowActive) != isNowActive) UpdateRenderVisibility();
}

void CullingRenderItem::SetIsMaterialCanRendering(bool canRender) {
    if (std::exchange(isMaterialCanRendering, canRender) != canRender) UpdateRenderVisibility();
}

void CullingRenderItem::UpdateRenderVisibility() {
    if (!renderer) return;
    if (isCollider) isMaterialCanRendering = true;
    const bool isDrawn = isActive && isMaterialCanRendering;
    RendererVisibles::SetForceRenderingOff(renderer.Get(), !isDrawn, RendererVisibles::RenderingReason::Culling);
    const int target = isDrawn ? RGameLayers::Default : RGameLayers::Invisible, layer = renderer->owner.GetLayer();
    // Rays look for ground, water and buildings even when these are not drawn, so they keep their layers.
    const bool isFound = layer == RGameLayers::Walkable || layer == RGameLayers::BigBuilding || layer == RGameLayers::Water;
    if (layer != target && !isFound) renderer->owner.SetLayer(target);
}

}    // namespace client
