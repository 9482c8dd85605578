#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "scene/RSceneNodeTree.h"

namespace client {

/// Loads the cube maps of a map's reflection probes, and applies them when all are loaded. The map is shown without waiting for
/// them.
class RSceneReflectionProbes {
public:
    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    void Update();
    void ApplyReflctionProbes();
    void Release();

private:
    AssetsTogether<Texture> textures;
    std::vector<Ref<ReflectionProbe>> probes;    // in the order of `textures`
    bool isAllLoaded = false;
};

}    // namespace client
