#pragma once

#include "scene/parts/RSceneMaterials.h"

namespace client {

class SceneOptimize;

/// Gives the renderers of a whole scene their materials, and those their textures.
class SceneMaterialLoader final : public RSceneMaterials {
public:
    SceneMaterialLoader() : RSceneMaterials("SceneMaterialLoader") {}

    /// False, with a line in the log, when the scene's list does not fit its filters, or no `MaterialAttach` stands at its root.
    bool InitializeMeshRenderers(const SceneOptimize& scene, const std::vector<Ref<MeshFilter>>& filters,
                                 const std::string& bundleDirName, const Ref<MaterialAttach>& attach);
};

}    // namespace client
