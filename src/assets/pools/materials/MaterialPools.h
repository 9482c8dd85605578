#pragma once

#include "assets/delivery/PriorityQueues.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "core/util/Singleton.h"

namespace client {

/// Loads the textures of shared materials, once for all users. Sets them on a material and its clones when all are loaded, so
/// that no material is drawn incomplete. `AttachItem` is the usual caller:
///     pools.TryGetMatAssets(material, textures, LoadPriority::Normal, false, MemoryTag::Defualt);
///     ...
///     pools.ReleaseMatAssets(material);    // once for each call of `TryGetMatAssets`
class MaterialPools final : public Singleton<MaterialPools> {
public:
    MaterialPools();
    ~MaterialPools();

    void Initialize() { isInitialized = true; }
    void Update();
    void OnGameStop();

    /// The first call for a material determines priority, size and tag. From `RenderSync` up, textures already loaded are set at
    /// once.
    void TryGetMatAssets(const Ref<Material>& material, const MaterialAttach::PropertyItems& textures, LoadPriority loadPriority,
                         bool useLOD, MemoryTag memoryTag);
    void ReleaseMatAssets(const Ref<Material>& material);
    void TryChangeLoadPriority(const Ref<Material>& material, LoadPriority loadPriority);
    /// Also true for a material that was not requested.
    bool IsMatAssetLoaded(const Ref<Material>& material) const;

private:
    struct MaterialItem;
    struct PropertyItem;
    void LoadTexture(PropertyItem& property);

    bool isInitialized = false;
    std::unordered_map<ObjectId, std::shared_ptr<MaterialItem>> materialDic;
    PriorityQueues<PropertyItem> waitLoadLists;
};

}    // namespace client
