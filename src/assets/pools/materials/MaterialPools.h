#pragma once

#include "assets/delivery/PriorityQueues.h"
#include "assets/pools/materials/MaterialAttach.h"
#include "core/util/Singleton.h"

namespace client {

/// Loads the textures of shared materials, once for all who show one. They are put on the material and its clones when the
/// last one has arrived, so that none is ever drawn half finished. `AttachItem` asks for those who draw:
///     pools.TryGetMatAssets(material, textures, LoadPriority::Normal, false, MemoryTag::Defualt);
///     ...
///     pools.ReleaseMatAssets(material);    // once for each time
class MaterialPools final : public Singleton<MaterialPools> {
public:
    MaterialPools();
    ~MaterialPools();

    void Initialize() { isInitialized = true; }
    void Update();
    void OnGameStop();

    /// Who comes first decides on priority, size and tag. From `RenderSync` on, textures that are there are set in the call.
    void TryGetMatAssets(const Ref<Material>& material, const MaterialAttach::PropertyItems& textures, LoadPriority loadPriority,
                         bool useLOD, MemoryTag memoryTag);
    void ReleaseMatAssets(const Ref<Material>& material);
    void TryChangeLoadPriority(const Ref<Material>& material, LoadPriority loadPriority);
    /// Also for a material that nobody has asked for.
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
