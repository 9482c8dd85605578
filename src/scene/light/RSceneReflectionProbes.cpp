/*
 * Borrows the textures of a map's reflection probes, polls them in Update, and sets them on the
 * probes together.
 */
#include "scene/light/RSceneReflectionProbes.h"

#include "assets/pools/typed/TypedPools.h"

namespace client {

void RSceneReflectionProbes::Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetRefelctionProbeNodes();
    // Node i belongs to entry i of the scene data. A probe is stored just when its texture was
    // added, which keeps both lists in step.
    for (std::size_t i = 0; i < nodes.size(); ++i)
        if (textures.Add(TexturePools::Instance().Borrow(sceneData->reflectionProbes[i].guidStrId, LoadPriority::Sync)))
            probes.push_back(nodes[i]->reflectionProbe);
}

void RSceneReflectionProbes::Update() {
    if (isAllLoaded) return;
    isAllLoaded = textures.TryGetAll();
    // If the rest has failed, the loaded ones are applied now, and later calls go on trying.
    if (isAllLoaded || textures.HasRestFailed()) ApplyReflctionProbes();
}

void RSceneReflectionProbes::ApplyReflctionProbes() {
    for (std::size_t i = 0; i < probes.size(); ++i)
        if (probes[i]) probes[i]->cubeMap = textures.Get(i);
}

void RSceneReflectionProbes::Release() {
    textures.Return();
    probes.clear();
    isAllLoaded = false;
}

}    // namespace client
