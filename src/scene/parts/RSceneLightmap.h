#pragma once

#include "scene/data/RSceneData.h"
#include "scene/parts/LowFirstAssets.h"

namespace client {

/// Gives a map its lightmaps. Its renderers name them by their place in the list.
///     lightmap.Initialize(data);
///     lightmap.LoadLightmaps(true, [](bool ok) { ... });    // then `Update` once a frame
class RSceneLightmap final : public LowFirstAssets {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void LoadLightmaps(bool isUseLodPass, const CompleteCallback& complete);

private:
    void Apply(const Assets& assets) override { ApplyLightmaps(assets); }
    void ApplyLightmaps(const Assets& assets);

    std::string sceneName;
};

}    // namespace client
