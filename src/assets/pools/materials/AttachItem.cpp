/*
 * Keeps a state for each material of a list and turns changes of that state into requests to and
 * releases from `MaterialPools`. Calls for one material find their entry through an index by
 * object id, while calls for the whole group walk the list. A request is made when an entry enters
 * `Enable` and a release when it leaves, so repeated calls don't request or release twice.
 */
#include "assets/pools/materials/AttachItem.h"

#include "assets/pools/materials/MaterialPools.h"

namespace client {

void AttachItem::Initialize(const std::vector<MaterialAttach::MaterialItem>& items) {
    Clear();
    for (const MaterialAttach::MaterialItem& item : items) {
        // `try_emplace` keeps the index of the first entry if a material occurs again. Entries
        // without a material are stored but not indexed, so `Find` can't return them.
        if (item.material) matIndexDic.try_emplace(item.material.GetId(), materials.size());
        materials.push_back({.item = item});
    }
}

void AttachItem::Clear() {
    materials.clear();
    matIndexDic.clear();
}

AttachItem::MatState* AttachItem::Find(const Ref<Material>& material) {
    const auto found = matIndexDic.find(material.GetId());
    return found == matIndexDic.end() ? nullptr : &materials[found->second];
}

void AttachItem::Enable(MatState& use, LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag) {
    use.state = MatState::Enable;
    MaterialPools::Instance().TryGetMatAssets(use.item.material, use.item.properties, loadPriority, isUseLod, memoryTag);
}

void AttachItem::Disable(MatState& use) {
    use.state = MatState::Disable;
    MaterialPools::Instance().ReleaseMatAssets(use.item.material);
}

void AttachItem::EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, LoadPriority loadPriority, bool isUseLod,
                                MemoryTag memoryTag) {
    MatState* use = Find(material);
    if (!use) return;
    use->enableTriggerFlags |= enableTriggerFlag;
    if (use->state != MatState::Enable) Enable(*use, loadPriority, isUseLod, memoryTag);
}

void AttachItem::DisableMaterial(const Ref<Material>& material, int enableTriggerFlag) {
    MatState* use = Find(material);
    // The flags are only changed while the entry is enabled. With flags 2 and 8 set (10), removing
    // 2 leaves 8 and the textures stay; removing 8 then gives 0 and releases them. An entry
    // enabled by `isAutoEnable` alone has flags of 0, so a call with any flag releases it.
    if (use && use->state == MatState::Enable && (use->enableTriggerFlags &= ~enableTriggerFlag) == 0) Disable(*use);
}

void AttachItem::TryEnableMatAttach(LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag) {
    // `None` means never enabled, so such an entry without `isAutoEnable` keeps waiting for a
    // trigger.
    for (MatState& use : materials)
        if (use.state == MatState::Disable || (use.state == MatState::None && use.item.isAutoEnable))
            Enable(use, loadPriority, isUseLod, memoryTag);
}

void AttachItem::TryDisableMatAttach() {
    for (MatState& use : materials)
        if (use.state == MatState::Enable) Disable(use);
}

bool AttachItem::IsMaterialCanRendering(const Ref<Material>& material) const {
    const auto found = matIndexDic.find(material.GetId());
    return found == matIndexDic.end() ||
           (materials[found->second].state == MatState::Enable && MaterialPools::Instance().IsMatAssetLoaded(material));
}

void AttachItem::TryChangePriority(LoadPriority loadPriority) {
    for (const MatState& use : materials)
        if (use.state == MatState::Enable) MaterialPools::Instance().TryChangeLoadPriority(use.item.material, loadPriority);
}

}    // namespace client
