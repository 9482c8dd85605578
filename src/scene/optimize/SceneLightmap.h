#pragma once

#include "scene/light/RSceneLightmap.h"

namespace client {

/// Loads the lightmaps of a complete scene. They replace the entries with the same index in the scene's list.
class SceneLightmap final : public RSceneLightmap {
public:
    /// Takes the string pool numbers of the textures' guids: full and small versions.
    void Initialize(const std::vector<std::int32_t>& lightmapGuidStrIds, const std::vector<std::int32_t>& lightmapGuidStrIdsLod);
    void OnDestroy();
    void LoadLightmaps(const std::string& engineSceneBundleName, bool isUseLodPass, const CompleteCallback& complete);

private:
    void Apply(const Assets& assets) override;

    bool isInitialized = false;
};

}    // namespace client
