#pragma once

#include "scene/parts/RSceneMeshs.h"

namespace client {

class SceneOptimize;

/// Loads the meshes of a complete scene, which is stored without them.
class SceneMeshLoader final : public RSceneMeshs {
public:
    /// Removes existing meshes from the filters. Returns false and logs an error if the scene's lists do not match its filters.
    bool InitializeMeshRenderers(const SceneOptimize& scene, const std::vector<Ref<MeshFilter>>& filters,
                                 const std::string& bundleDirName);
};

}    // namespace client
