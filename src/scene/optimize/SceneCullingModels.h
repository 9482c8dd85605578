#pragma once

#include "scene/optimize/SceneMaterialLoader.h"
#include "scene/optimize/SceneMeshLoader.h"
#include "scene/parts/CullingRenderItem.h"

namespace client {

/// Shows those objects of a whole scene that are near, and has their meshes and materials fetched. Small parts of large objects
/// go sooner than the rest.
class SceneCullingModels final : public RSceneCullingUtility {
public:
    /// An object with its renderers.
    struct CullingItem {
        Ref<Transform> transform;
        CullingDisType cullingDisType = CullingDisType::CullNone;
        std::vector<CullingRenderItem> cullingRenderers;    // they stay where they are
        bool isActive = true;
        Vector3 postion;    // where it stood when the scene came
    };
    using CompleteCallback = RSceneMeshs::CompleteCallback;

    explicit SceneCullingModels(const SceneOptimize& scene) : RSceneCullingUtility(rendererDistances), scene(scene) {}

    void Initialize();
    /// Gives back what was fetched, and destroys the objects.
    void Release();

    /// First of all, and once. What can't be loaded is said then, and answered with false from then on.
    void CreateLoaders(const std::string& engineSceneBundleName, const Ref<MaterialAttach>& materialAttach);
    /// The callback gets whether the high-priority ones that are near have come.
    void StartLoadMesh(const CompleteCallback& complete);
    void StartLoadMaterial(bool isUseLod, const CompleteCallback& complete);
    /// What is near shows again with the next `UpdateCull`.
    void HideAll();
    void UpdateAssetLoader();

    void SetCullEnable(bool enable, bool immediately);
    void UpdateCull(int maxCheckCount);
    void Update();

    SceneMeshLoader sceneMeshLoader;
    SceneMaterialLoader sceneMaterialLoader;

private:
    enum class LoaderState { None, Failed, Ready };

    /// The loaders know renderers by the places of their filters.
    void NumberRenderers(const std::vector<Ref<MeshFilter>>& filters);
    void WaitForMaterials();
    /// With `calcChildRener` small parts of large objects are looked at by themselves.
    void SetCullingObjActive(CullingItem& item, bool calcChildRener, bool isActive);
    void SetRendererActive(CullingRenderItem& item, bool isActive);

    const SceneOptimize& scene;
    std::vector<CullingItem> cullingList;
    LoaderState meshLoaderState = LoaderState::None, materialLoaderState = LoaderState::None;
    bool isCullEnable = true;
};

}    // namespace client
