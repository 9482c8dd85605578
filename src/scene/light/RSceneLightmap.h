#pragma once

#include "scene/data/RSceneData.h"
#include "scene/light/LowFirstAssets.h"

namespace client {

/// Loads the lightmaps of a map. Renderers refer to them by their index in the list.
///     lightmap.Initialize(data);
///     lightmap.LoadLightmaps(true, [](bool ok) { ... });    // then `Update` once a frame
class RSceneLightmap : public LowFirstAssets {
public:
    void Initialize(const Ref<RSceneData>& newSceneData);
    void LoadLightmaps(bool isUseLodPass, const CompleteCallback& complete);

protected:
    /// Takes the string pool numbers of the textures' guids.
    void AddLightmaps(const std::vector<std::int32_t>& guidStrIds, const std::vector<std::int32_t>& guidStrIdsLod);

    std::string sceneName;

private:
    void Apply(const Assets& assets) override { ApplyLightmaps(assets); }
    void ApplyLightmaps(const Assets& assets);
};

}    // namespace client
