#include "scene/light/RSceneReflectionProbes.h"

#include "assets/pools/typed/TypedPools.h"

namespace client {

void RSceneReflectionProbes::Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree) {
    const auto& nodes = nodeTree.GetRefelctionProbeNodes();
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        PooledAsset texture = PooledAsset::Find(sceneData->reflectionProbes[i].guidStrId, TexturePools::Instance().pools);
        if (!texture.assetName.empty()) loadProbeList.push_back({std::move(texture), nodes[i]->reflectionProbe});
    }
}

void RSceneReflectionProbes::Update() {
    if (allProbeLoadState == LoadState::Loaded) return;
    allProbeLoadState = LoadState::Loading;
    bool isComplete = true;
    for (LoadItem& item : loadProbeList) isComplete &= item.texture.TryLoad(LoadPriority::Sync);
    if (!isComplete) return;
    allProbeLoadState = LoadState::Loaded;
    ApplyReflctionProbes();
}

void RSceneReflectionProbes::ApplyReflctionProbes() {
    for (const LoadItem& item : loadProbeList)
        if (item.reflectionProbe) item.reflectionProbe->cubeMap = As<Texture>(item.texture.asset.Get());
}

void RSceneReflectionProbes::Release() {
    for (LoadItem& item : loadProbeList) item.texture.Release();
    loadProbeList.clear();
    allProbeLoadState = LoadState::None;
}

}    // namespace client
