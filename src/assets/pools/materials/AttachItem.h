#pragma once

#include "assets/pools/materials/MaterialAttach.h"

namespace client {

/// Holds the textures of some materials, each as long as somebody wants it drawn. `MaterialAttach` has one for its own; who
/// has others uses one by itself:
///     AttachItem textures;
///     textures.Initialize(items);
///     textures.EnableMaterial(material, MaterialAttach::Scene, LoadPriority::Normal, false, MemoryTag::SceneTexture);
///     if (textures.IsMaterialCanRendering(material)) ...
///     textures.TryDisableMatAttach();    // gives all back
class AttachItem {
public:
    void Initialize(const std::vector<MaterialAttach::MaterialItem>& items);
    /// Only forgets: `TryDisableMatAttach` comes first.
    void Clear();

    /// However many want it, its textures are asked for once.
    void EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, LoadPriority loadPriority, bool isUseLod,
                        MemoryTag memoryTag);
    void DisableMaterial(const Ref<Material>& material, int enableTriggerFlag);
    /// Those that wait for no trigger, and those that have been on before.
    void TryEnableMatAttach(LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag);
    void TryDisableMatAttach();

    /// Yes for one that it does not know.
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
    std::unordered_map<ObjectId, std::size_t> matIndexDic;    // where a material stands; the first place counts
};

}    // namespace client
