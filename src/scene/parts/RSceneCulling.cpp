#include "scene/parts/RSceneCulling.h"

#include "render/optimize/RendererVisibles.h"

namespace client {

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
        item.SetRendererActive(CalcDistanceVisible(item.cullingDisType, item.postion), sceneMeshs, sceneMaterials);
    }
}

void RSceneCulling::Release() {
    Reset();
    for (const CullingRenderItem& item : cullingList) RendererVisibles::UnRegister(item.renderer.Get());
    cullingList.clear();
}

}    // namespace client
