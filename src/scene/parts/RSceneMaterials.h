#pragma once

#include "scene/RSceneNodeTree.h"
#include "scene/parts/CullingRenderItem.h"
#include "scene/parts/RSceneMaterialAttach.h"

namespace client {

/// Gives the renderers of a map their materials, and loads the textures: first small versions for all materials that have them,
/// then the full ones of visible materials. Until the small ones are loaded, only ground and walls are drawn.
///     materials.Initialize(data, nodeTree);
///     materials.StartLoadMaterial(true, [](bool ok) { ... });    // then `Update` once a frame
///     materials.StartLoadMaterial(false, nullptr);
class RSceneMaterials {
public:
    enum class LoadState { None, WaitLoad, Loading, LoadBeCancel, LoadFail, LoadSucc };
    using CompleteCallback = Callback<void(bool ok)>;

    RSceneMaterials() : RSceneMaterials("RSceneMaterials") {}

    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    /// For scenes without map records: call `AddRenderer` for all renderers in order, then `FinishRenderers`.
    void AddRenderer(int materialId, const Ref<MeshRenderer>& renderer);
    void FinishRenderers(const std::string& newSceneName);
    void Release();
    /// The callback may release the map and start another one.
    void StartLoadMaterial(bool isUseLodPass, const CompleteCallback& complete);
    void Update();
    /// Stops waiting for the small textures.
    void EndWait();

    /// To be called when the renderer has come near, or is no longer near.
    void TryLoadMaterial(CullingRenderItem& renderer);
    void TryCancelLoadMaterial(CullingRenderItem& renderer);

protected:
    /// `label` names the loader in the log.
    explicit RSceneMaterials(const char* label) : label(label) {}

    struct MaterialItem {
        Ref<Material> material;
        LoadState loadState = LoadState::None;
        bool highPriority = false;
        bool isListed = false;    // in `waitLoadMaterialList`
        int waitCount = 0;        // renderers nearby
    };
    /// Adds a material that no renderer has to use. It gets its small textures, but no full ones.
    MaterialItem& AddMaterial(int materialId);

private:
    /// A material whose small textures are loading.
    struct LodMaterial {
        Ref<Material> material;
        std::vector<std::pair<std::string, std::string>> textures;    // names of bundle and asset
        bool HasFailed() const;
    };

    bool IsKnownToDatabase() const;
    void StartLod();
    void UpdateLod();
    void FinishLod(bool ok);
    void UpdateFull(bool isOnlyHighPriority);
    static std::vector<std::pair<std::string, std::string>> FindLodTextures(const MaterialAttach::MaterialItem& item);

    const char* const label;
    std::string sceneName;
    std::unordered_map<int, Ref<Material>> sharedMaterialDic;    // by id in the material database; holds a reference to each
    std::unordered_map<int, MaterialItem> materialItems;         // by the same id
    std::vector<MaterialItem*> rendererMaterials;                // indexed by renderer; null if it has no material
    std::vector<MaterialItem*> waitLoadMaterialList;
    std::vector<CullingRenderItem*> waitingRenderers;    // came near before the small textures were loaded
    std::vector<LodMaterial> wailLoadLodMaterialList;
    RSceneMaterialAttach materialAttach;
    CompleteCallback loadCompleteCallback;
    LoadState lodLoadState = LoadState::None;
    bool isStartLoad = false, isUseLod = false;
};

}    // namespace client
