#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "scene/RSceneNodeTree.h"

namespace client {

/// Loads the cube maps of a map's reflection probes, and applies them together. Those that fail to load follow later, and the map
/// is shown without waiting for any of them.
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
