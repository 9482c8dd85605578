#include "scene/parts/RSceneCulling.h"

#include "render/optimize/RendererVisibles.h"
#include "scene/RGameLayers.h"
#include "scene/parts/RSceneMaterials.h"
#include "scene/parts/RSceneMeshs.h"

namespace client {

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
    if (layer != target && layer != RGameLayers::Walkable) renderer->owner.SetLayer(target);
}

void RSceneCulling::Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree, RSceneMeshs& newSceneMeshs,
                               RSceneMaterials& newSceneMaterials) {
    sceneMeshs = &newSceneMeshs;
    sceneMaterials = &newSceneMaterials;
    const auto& nodes = nodeTree.GetRendererNodes();
    cullingList.resize(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        CullingRenderItem& item = cullingList[i];
        item.renderer = nodes[i]->meshRenderer;
        item.index = static_cast<int>(i);
        item.cullingDisType = static_cast<CullingDisType>(sceneData->renderers[i].cullingDisType);
        item.isCollider = static_cast<bool>(nodes[i]->meshCollider);
        if (nodes[i]->transform) item.postion = nodes[i]->transform->GetPosition();
    }
}

void RSceneCulling::StartCullingForLoad() {
    for (CullingRenderItem& item : cullingList) {
        item.isActive = false;
        item.UpdateRenderVisibility();
    }
    UpdateCull(99999);
}

void RSceneCulling::UpdateCull(int maxCheckCount) {
    const Slice slice = TakeSlice(maxCheckCount, static_cast<int>(cullingList.size()));
    for (int i = slice.first; i <= slice.last; ++i) {
        CullingRenderItem& item = cullingList[i];
        SetRendererActive(item, CalcDistanceVisible(item.cullingDisType, item.postion));
    }
}

void RSceneCulling::SetRendererActive(CullingRenderItem& item, bool isActive) {
    // Whether it still exists is asked last: that is far away in memory.
    if (item.isActive == isActive || !item.renderer) return;
    item.SetIsActive(isActive);
    if (isActive) {
        sceneMeshs->TryLoadMesh(item.index);
        sceneMaterials->TryLoadMaterial(item);
    } else {
        sceneMeshs->TryCancelLoadMesh(item.index);
        sceneMaterials->TryCancelLoadMaterial(item);
    }
}

void RSceneCulling::Release() {
    Reset();
    for (const CullingRenderItem& item : cullingList) RendererVisibles::UnRegister(item.renderer.Get());
    cullingList.clear();
}

}    // namespace client
