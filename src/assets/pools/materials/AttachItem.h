#pragma once

#include "assets/pools/materials/MaterialAttach.h"

namespace client {

/// Loads the textures of materials, and holds them while the materials are to be drawn. `MaterialAttach` uses one for its own
/// materials. Other code can use it directly:
///     AttachItem textures;
///     textures.Initialize(items);
///     textures.EnableMaterial(material, MaterialAttach::Scene, LoadPriority::Normal, false, MemoryTag::SceneTexture);
///     if (textures.IsMaterialCanRendering(material)) ...
///     textures.TryDisableMatAttach();    // releases all textures
class AttachItem {
public:
    void Initialize(const std::vector<MaterialAttach::MaterialItem>& items);
    /// Drops all materials without releasing their textures. Call `TryDisableMatAttach` before.
    void Clear();

    /// Requests the textures of a material, only once for all triggers.
    void EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, LoadPriority loadPriority, bool isUseLod,
                        MemoryTag memoryTag);
    void DisableMaterial(const Ref<Material>& material, int enableTriggerFlag);
    /// Enables the materials with `isAutoEnable`, and those that have been enabled before.
    void TryEnableMatAttach(LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag);
    void TryDisableMatAttach();

    /// Whether all textures of the material are loaded. True for an unknown material.
    bool IsMaterialCanRendering(const Ref<Material>& material) const;
    void TryChangePriority(LoadPriority loadPriority);

private:
    struct MatState {
        enum { None, Disable, Enable } state = None;
        int enableTriggerFlags = 0;
        MaterialAttach::MaterialItem item;
    };
    MatState* Find(const Ref<Material>& material);
    static void Enable(MatState& use, LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag);
    static void Disable(MatState& use);

    std::vector<MatState> materials;
    std::unordered_map<ObjectId, std::size_t> matIndexDic;    // index of each material; the first one if it occurs several times
};

}    // namespace client
