#pragma once

#include "scene/RSceneNodeTree.h"
#include "scene/parts/CullingRenderItem.h"
#include "scene/parts/RSceneMaterialAttach.h"

namespace client {

/// Gives the renderers of a map their materials, and those their textures: first small ones for all that have them, and after
/// that the full ones of the materials that are seen. Until the small ones are there, nothing but ground and walls is drawn.
///     materials.Initialize(data, nodeTree);
///     materials.StartLoadMaterial(true, [](bool ok) { ... });    // then `Update` once a frame
///     materials.StartLoadMaterial(false, nullptr);
class RSceneMaterials {
public:
    enum class LoadState { None, WaitLoad, Loading, LoadBeCancel, LoadFail, LoadSucc };
    using CompleteCallback = Callback<void(bool ok)>;

    RSceneMaterials() : RSceneMaterials("RSceneMaterials") {}

    void Initialize(const Ref<RSceneData>& sceneData, const RSceneNodeTree& nodeTree);
    /// The same for things that no map has as records: all renderers in their order, and then the name.
    void AddRenderer(int materialId, const Ref<MeshRenderer>& renderer);
    void FinishRenderers(const std::string& newSceneName);
    void Release();
    /// The callback may release the map, and give it another one.
    void StartLoadMaterial(bool isUseLodPass, const CompleteCallback& complete);
    void Update();
    /// Somebody waits no longer for the small textures.
    void EndWait();

    /// The renderer has come near, or is near no more.
    void TryLoadMaterial(CullingRenderItem& renderer);
    void TryCancelLoadMaterial(CullingRenderItem& renderer);

protected:
    /// The log names it like that.
    explicit RSceneMaterials(const char* label) : label(label) {}

    struct MaterialItem {
        Ref<Material> material;
        LoadState loadState = LoadState::None;
        bool highPriority = false;
        bool isListed = false;    // in `waitLoadMaterialList`
        int waitCount = 0;        // renderers that are near
    };
    /// None of the renderers needs to have it. It gets its small textures then, and no full ones.
    MaterialItem& AddMaterial(int materialId);

private:
    /// A material that waits for its small textures.
    struct LodMaterial {
        Ref<Material> material;
        std::vector<std::pair<std::string, std::string>> textures;    // bundle and asset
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
    std::unordered_map<int, Ref<Material>> sharedMaterialDic;    // by number of the database; holds one reference each
    std::unordered_map<int, MaterialItem> materialItems;         // likewise
    std::vector<MaterialItem*> rendererMaterials;                // by number of the renderer; null: it has none
    std::vector<MaterialItem*> waitLoadMaterialList;
    std::vector<CullingRenderItem*> waitingRenderers;    // have come near before the small textures were there
    std::vector<LodMaterial> wailLoadLodMaterialList;
    RSceneMaterialAttach materialAttach;
    CompleteCallback loadCompleteCallback;
    LoadState lodLoadState = LoadState::None;
    bool isStartLoad = false, isUseLod = false;
};

}    // namespace client
