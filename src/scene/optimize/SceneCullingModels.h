#pragma once

#include "scene/optimize/SceneMaterialLoader.h"
#include "scene/optimize/SceneMeshLoader.h"
#include "scene/parts/CullingRenderItem.h"

namespace client {

/// Shows those objects of a complete scene that are near, and loads their meshes and materials. Small parts of large objects are
/// hidden at a shorter distance than the rest.
class SceneCullingModels final : public RSceneCullingUtility {
public:
    /// An object with its renderers.
    struct CullingItem {
        Ref<Transform> transform;
        CullingDisType cullingDisType = CullingDisType::CullNone;
        std::vector<CullingRenderItem> cullingRenderers;    // must not be moved in memory, as loaders keep pointers to them
        bool isActive = true;
        Vector3 postion;    // its position when the scene was loaded
    };
    using CompleteCallback = RSceneMeshs::CompleteCallback;

    explicit SceneCullingModels(const SceneOptimize& scene) : RSceneCullingUtility(rendererDistances), scene(scene) {}

    void Initialize();
    /// Releases the loaded assets, and destroys the objects.
    void Release();

    /// To be called first; further calls do nothing. If the data of a loader is wrong, this logs an error, and its `StartLoad...`
    /// reports false.
    void CreateLoaders(const std::string& engineSceneBundleName, const Ref<MaterialAttach>& materialAttach);
    /// The callback gets whether the high-priority meshes nearby were loaded.
    void StartLoadMesh(const CompleteCallback& complete);
    void StartLoadMaterial(bool isUseLod, const CompleteCallback& complete);
    /// The next `UpdateCull` shows near objects again.
    void HideAll();
    void UpdateAssetLoader();

    void SetCullEnable(bool enable, bool immediately);
    void UpdateCull(int maxCheckCount);
    void Update();

    SceneMeshLoader sceneMeshLoader;
    SceneMaterialLoader sceneMaterialLoader;

private:
    enum class LoaderState { None, Failed, Ready };

    /// The loaders identify a renderer by the index of its filter.
    void NumberRenderers(const std::vector<Ref<MeshFilter>>& filters);
    void WaitForMaterials();
    /// With `calcChildRener`, small parts of large objects are culled separately.
    void SetCullingObjActive(CullingItem& item, bool calcChildRener, bool isActive);
    void SetRendererActive(CullingRenderItem& item, bool isActive);

    const SceneOptimize& scene;
    std::vector<CullingItem> cullingList;
    LoaderState meshLoaderState = LoaderState::None, materialLoaderState = LoaderState::None;
    bool isCullEnable = true;
};

}    // namespace client
