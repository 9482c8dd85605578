#pragma once

#include "assets/pools/PooledAsset.h"
#include "scene/RSceneNodeTree.h"

namespace client {

/// Gives the reflection probes of a map their cube maps, all of them at once. No map waits for that.
class RSceneReflectionProbes {
public:
    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    void Update();
    void Release();

private:
    enum class LoadState { None, Loading, Loaded };
    struct LoadItem {
        PooledAsset texture;
        Ref<ReflectionProbe> reflectionProbe;
    };
    void ApplyReflctionProbes();

    std::vector<LoadItem> loadProbeList;
    LoadState allProbeLoadState = LoadState::None;
};

}    // namespace client
