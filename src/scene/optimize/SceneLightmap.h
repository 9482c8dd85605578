#pragma once

#include "scene/light/RSceneLightmap.h"

namespace client {

/// Gives a whole scene its lightmaps. Each takes the place in the scene's list that it has in its own.
class SceneLightmap final : public RSceneLightmap {
public:
    /// By number of their guids' texts: full ones and small ones.
    void Initialize(const std::vector<std::int32_t>& lightmapGuidStrIds, const std::vector<std::int32_t>& lightmapGuidStrIdsLod);
    void OnDestroy();
    void LoadLightmaps(const std::string& engineSceneBundleName, bool isUseLodPass, const CompleteCallback& complete);

private:
    void Apply(const Assets& assets) override;

    bool isInitialized = false;
};

}    // namespace client
