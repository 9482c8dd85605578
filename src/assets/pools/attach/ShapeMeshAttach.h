#pragma once

#include <vector>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/particles/ParticleSystem.h"

namespace client {

/// Brings particle systems the meshes from which their particles are born, while it is enabled. Until its mesh is there a
/// system gives birth to nothing.
class ShapeMeshAttach final : public Component, public IAssetAttach {
public:
    static void Describe();

    struct ShapeMeshItem {
        Ref<ParticleSystem> particleSystem;
        std::int32_t guidStrId = 0;    // the number of the asset
    };
    std::vector<ShapeMeshItem> meshs;

    void SetLoadPriority(LoadPriority newLoadPriority) override;

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override { loadedMeshAssets.clear(); }

private:
    struct MeshLoadedItem {
        Ref<ParticleSystem> particleSystem;
        AssetLoan<Mesh> mesh;
    };
    void TryGetMesh();

    std::vector<MeshLoadedItem> loadedMeshAssets;    // while it is enabled
    LoadPriority loadPriority = LoadPriority::Normal;
    bool isInitialized = false;
    bool isAskedEveryFrame = false;    // until all meshes are there
};

}    // namespace client
