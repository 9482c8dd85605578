#pragma once

#include "scene/parts/RSceneMaterials.h"

namespace client {

class SceneOptimize;

/// Loads the materials of a complete scene's renderers, and the textures of those.
class SceneMaterialLoader final : public RSceneMaterials {
public:
    SceneMaterialLoader() : RSceneMaterials("SceneMaterialLoader") {}

    /// Returns false and logs an error if the scene's list does not match its filters, or if there is no `MaterialAttach` at its
    /// root.
    bool InitializeMeshRenderers(const SceneOptimize& scene, const std::vector<Ref<MeshFilter>>& filters,
                                 const std::string& bundleDirName, const Ref<MaterialAttach>& attach);
};

}    // namespace client
