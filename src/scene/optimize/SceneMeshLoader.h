#pragma once

#include "scene/parts/RSceneMeshs.h"

namespace client {

class SceneOptimize;

/// Fetches the meshes of a whole scene, which is stored without them.
class SceneMeshLoader final : public RSceneMeshs {
public:
    /// Takes the meshes off that there are. False, with a line in the log, when the scene's lists do not fit its filters.
    bool InitializeMeshRenderers(const SceneOptimize& scene, const std::vector<Ref<MeshFilter>>& filters,
                                 const std::string& bundleDirName);
};

}    // namespace client
