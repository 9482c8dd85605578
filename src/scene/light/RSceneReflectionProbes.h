#pragma once

#include "assets/pools/attach/AssetsTogether.h"
#include "scene/RSceneNodeTree.h"

namespace client {

/// Gives the reflection probes of a map their cube maps, all of them at once. No map waits for that.
class RSceneReflectionProbes {
public:
    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    void Update();
    void Release();

private:
    AssetsTogether<Texture> textures;
    std::vector<Ref<ReflectionProbe>> probes;    // as in `textures`
    bool isAllLoaded = false;
};

}    // namespace client
