#pragma once

#include <unordered_map>

#include "assets/pools/materials/AttachItem.h"

namespace client {

/// Loads the textures of a map's materials, in small or full versions.
class RSceneMaterialAttach {
public:
    /// The materials are keyed by their ids in the material database.
    void Initialize(const std::unordered_map<int, Ref<Material>>& sharedMaterials);
    void Release();

    const std::vector<MaterialAttach::MaterialItem>& GetMaterials() const { return materials; }
    void SetLoadPriority(LoadPriority newLoadPriority);
    void SetMemoryTag(MemoryTag newMemoryTag) { memoryTag = newMemoryTag; }
    bool IsMaterialCanRendering(const Ref<Material>& material) const;
    void EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, bool isUseLod);
    void DisableMaterial(const Ref<Material>& material, int enableTriggerFlag);

private:
    std::vector<MaterialAttach::MaterialItem> materials;
    AttachItem attachItem;
    LoadPriority loadPriority = LoadPriority::Normal;
    MemoryTag memoryTag = MemoryTag::Defualt;
};

}    // namespace client
