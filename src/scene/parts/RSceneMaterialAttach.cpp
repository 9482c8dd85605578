#include "scene/parts/RSceneMaterialAttach.h"

#include "assets/pools/materials/MaterialDatas.h"

namespace client {

void RSceneMaterialAttach::Initialize(const std::unordered_map<int, Ref<Material>>& sharedMaterials) {
    for (const auto& [id, material] : sharedMaterials)
        materials.push_back({material, id, MaterialDatas::GetSharedMaterialAttachTextures(id), false});
    attachItem.Initialize(materials);
}

void RSceneMaterialAttach::Release() {
    materials.clear();
    attachItem.TryDisableMatAttach();
    attachItem.Clear();
    loadPriority = LoadPriority::Normal;
    memoryTag = MemoryTag::Defualt;
}

void RSceneMaterialAttach::SetLoadPriority(LoadPriority newLoadPriority) {
    if (newLoadPriority > loadPriority) attachItem.TryChangePriority(newLoadPriority);
    loadPriority = newLoadPriority;
}

bool RSceneMaterialAttach::IsMaterialCanRendering(const Ref<Material>& material) const {
    return material && attachItem.IsMaterialCanRendering(material);
}

void RSceneMaterialAttach::EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, bool isUseLod) {
    if (material) attachItem.EnableMaterial(material, enableTriggerFlag, loadPriority, isUseLod, memoryTag);
}

void RSceneMaterialAttach::DisableMaterial(const Ref<Material>& material, int enableTriggerFlag) {
    if (material) attachItem.DisableMaterial(material, enableTriggerFlag);
}

}    // namespace client
