#pragma once

#include <vector>

#include "assets/pools/AssetLoan.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "engine/particles/ParticleSystem.h"

namespace client {

/// Loads the meshes from which particle systems emit, while it is enabled. A system emits nothing until its mesh is loaded.
class ShapeMeshAttach final : public Component, public IAssetAttach {
public:
    static void Describe();

    struct ShapeMeshItem {
        Ref<ParticleSystem> particleSystem;
        std::int32_t guidStrId = 0;    // string id of the mesh's GUID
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

    std::vector<MeshLoadedItem> loadedMeshAssets;    // empty while the component is disabled
    LoadPriority loadPriority = LoadPriority::Normal;
    bool isInitialized = false;
    bool isAskedEveryFrame = false;    // until all meshes are loaded
};

}    // namespace client
