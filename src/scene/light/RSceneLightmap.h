#pragma once

#include "scene/data/RSceneData.h"
#include "scene/light/LowFirstAssets.h"

namespace client {

/// Gives a map its lightmaps. Its renderers name them by their place in the list.
///     lightmap.Initialize(data);
///     lightmap.LoadLightmaps(true, [](bool ok) { ... });    // then `Update` once a frame
class RSceneLightmap : public LowFirstAssets {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void LoadLightmaps(bool isUseLodPass, const CompleteCallback& complete);

protected:
    /// By number of their guid's text.
    void AddLightmaps(const std::vector<std::int32_t>& guidStrIds, const std::vector<std::int32_t>& guidStrIdsLod);

    std::string sceneName;

private:
    void Apply(const Assets& assets) override { ApplyLightmaps(assets); }
    void ApplyLightmaps(const Assets& assets);
};

}    // namespace client
