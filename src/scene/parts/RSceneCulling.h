#pragma once

#include "scene/RSceneNodeTree.h"
#include "scene/parts/CullingRenderItem.h"

namespace client {

class RSceneMaterials;
class RSceneMeshs;

/// Shows the renderers of a map that are near, and requests their meshes and materials.
class RSceneCulling final : public RSceneCullingUtility {
public:
    RSceneCulling() : RSceneCullingUtility(rendererDistances) {}

    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree, RSceneMeshs& newSceneMeshs,
                    RSceneMaterials& newSceneMaterials);
    void Release();

    /// Hides the whole map, then shows what is near.
    void StartCullingForLoad();
    void UpdateCull(int maxCheckCount);
    void Update() { UpdateCull(200); }

private:
    RSceneMeshs* sceneMeshs = nullptr;
    RSceneMaterials* sceneMaterials = nullptr;
    std::vector<CullingRenderItem> cullingList;    // in the order of the records; must not be moved in memory before `Release`
};

}    // namespace client
