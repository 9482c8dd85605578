/*
 * Connects the materials of a template with their textures. Loading the template takes shared
 * materials from `MaterialDatas` and assigns them; enabling the component builds an `AttachItem`
 * group from `materials` and lets it request the textures. Further groups can be added under their
 * own ids, and calls for a material go to every group. Requests that arrive while the component is
 * disabled wait in `waitEnableDic` until `OnEnabled` passes them on.
 */
#include "assets/pools/materials/MaterialAttach.h"

#include <algorithm>

#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/materials/AttachItem.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "engine/object/Describe.h"

namespace client {

void MaterialAttach::Describe() {
    Description<RendererItem>("MaterialAttach.RendererItem")
        .Stored("renderer", &RendererItem::renderer)
        .Stored("materialId", &RendererItem::materialId);
    Description<GraphicItem>("MaterialAttach.GraphicItem")
        .Stored("graphic", &GraphicItem::graphic)
        .Stored("materialId", &GraphicItem::materialId);
    Description<MaterialItem>("MaterialAttach.MaterialItem")
        .Stored("material", &MaterialItem::material)
        .Stored("materialId", &MaterialItem::materialId)
        .Stored("isAutoEnable", &MaterialItem::isAutoEnable);
    Description<MaterialAttach>("MaterialAttach")
        .Base<Component>()
        .Stored("renderers", &MaterialAttach::renderers)
        .Stored("materials", &MaterialAttach::materials)
        .Stored("graphics", &MaterialAttach::graphics);
}

// The constructor and destructor are defined here because the header only declares `AttachItem`,
// and `std::unique_ptr` needs the complete type to delete it.
MaterialAttach::MaterialAttach() = default;
MaterialAttach::~MaterialAttach() = default;

void MaterialAttach::CreateSharedMaterials() {
    TryDestroy();    // releases the textures of the old materials
    for (const RendererItem& item : renderers) {
        // The reference is taken even if the renderer is missing, because `ReleaseMaterials` gives
        // one back for each item without looking at the renderer.
        const Ref<Material> material = MaterialDatas::GetSharedMaterial(item.materialId);
        if (item.renderer) item.renderer->SetMaterial(material);
    }
    for (const GraphicItem& item : graphics) {
        const Ref<Material> material = MaterialDatas::GetSharedMaterial(item.materialId);
        if (item.graphic) item.graphic->SetMaterial(material);
    }
    for (MaterialItem& item : materials) {
        item.material = MaterialDatas::GetSharedMaterial(item.materialId);
        item.properties = MaterialDatas::GetSharedMaterialAttachTextures(item.materialId);
    }
    // `TryDestroy` has dropped the groups, so an enabled component must build its own group again
    // and request the textures of the new materials.
    if (isActive) OnEnabled();
}

void MaterialAttach::ReleaseMaterials() {
    for (const RendererItem& item : renderers) MaterialDatas::ReleaseSharedMaterial(item.materialId);
    for (const GraphicItem& item : graphics) MaterialDatas::ReleaseSharedMaterial(item.materialId);
    for (const MaterialItem& item : materials) MaterialDatas::ReleaseSharedMaterial(item.materialId);
}

void MaterialAttach::TryInitialize() {
    if (std::exchange(isInitialized, true)) return;
    // The textures must be known before the group is built, since `AttachItem` stores copies of
    // the items.
    for (MaterialItem& item : materials) item.properties = MaterialDatas::GetSharedMaterialAttachTextures(item.materialId);
    (attachGroupDic[ownGroup] = std::make_unique<AttachItem>())->Initialize(materials);
}

void MaterialAttach::TryDestroy() {
    isInitialized = false;
    // This covers the groups from `AddAttachItem` too. They must be disabled before they are
    // destroyed, because an `AttachItem` releases nothing by itself when it goes.
    for (const auto& [id, group] : std::exchange(attachGroupDic, {})) group->TryDisableMatAttach();
}

void MaterialAttach::OnEnabled() {
    TryInitialize();
    isActive = true;
    // The groups must exist by now, hence `TryInitialize` above. Waiting requests go first so that
    // their trigger flags are recorded; the loop below then skips these materials, as they are
    // already enabled, and starts the remaining ones.
    for (const auto& [id, wait] : std::exchange(waitEnableDic, {}))
        for (const auto& [key, group] : attachGroupDic)
            group->EnableMaterial(wait.material, wait.triggers, loadPriority, isUseLod, memoryTag);
    for (const auto& [id, group] : attachGroupDic) group->TryEnableMatAttach(loadPriority, isUseLod, memoryTag);
}

void MaterialAttach::OnDisabled() {
    isActive = false;
    waitEnableDic.clear();
    // The groups stay, with their entries in the state `Disable` and their trigger flags kept. The
    // next `OnEnabled` therefore requests the same textures again without new triggers.
    for (const auto& [id, group] : attachGroupDic) group->TryDisableMatAttach();
}

void MaterialAttach::EnableMaterial(const Ref<Material>& material, int enableTriggerFlag, bool isLodUsed) {
    if (!material) return;
    // The setting belongs to the component, not to the material, so it also applies to textures
    // requested later for other materials.
    isUseLod = isLodUsed;
    if (!isActive) {
        // Requests for the same material are merged: triggers 2 and 8 wait as 10, and
        // `DisableMaterial` can take each of them back separately.
        Wait& wait = waitEnableDic[material.GetId()];
        wait.material = material;
        wait.triggers |= enableTriggerFlag;
        return;
    }
    for (const auto& [id, group] : attachGroupDic)
        group->EnableMaterial(material, enableTriggerFlag, loadPriority, isUseLod, memoryTag);
}

void MaterialAttach::DisableMaterial(const Ref<Material>& material, int enableTriggerFlag) {
    // Requests made before the component was first enabled are kept.
    if (!material || !isInitialized) return;
    if (const auto wait = waitEnableDic.find(material.GetId()); wait != waitEnableDic.end())
        if ((wait->second.triggers &= ~enableTriggerFlag) == 0) waitEnableDic.erase(wait);
    for (const auto& [id, group] : attachGroupDic) group->DisableMaterial(material, enableTriggerFlag);
}

void MaterialAttach::EnableAllMaterials(int enableTriggerFlag, bool isLodUsed) {
    for (const MaterialItem& item : materials) EnableMaterial(item.material, enableTriggerFlag, isLodUsed);
}

bool MaterialAttach::IsMaterialCanRendering(const Ref<Material>& material) const {
    // Before the groups are built the answer is false, even for an unknown material. Afterwards a
    // group that doesn't know the material answers true, so only the groups that contain it
    // decide.
    return material && isInitialized && std::all_of(attachGroupDic.begin(), attachGroupDic.end(), [&](const auto& group) {
               return group.second->IsMaterialCanRendering(material);
           });
}

bool MaterialAttach::IsAllMaterialCanRendering() const {
    return std::all_of(materials.begin(), materials.end(), [this](const MaterialItem& item) {
        // Materials without textures are passed over, because `IsMaterialCanRendering` would
        // report them as not ready until the component is initialized.
        return !item.properties || item.properties->empty() || IsMaterialCanRendering(item.material);
    });
}

void MaterialAttach::AddAttachItem(int id, const std::vector<MaterialItem>& items) {
    if (id < 0) return;
    TryInitialize();
    // A group already stored under this id must release its textures first; replacing the pointer
    // alone would leave them held.
    RemoveAttachItem(id);
    AttachItem& group = *(attachGroupDic[id] = std::make_unique<AttachItem>());
    group.Initialize(items);
    group.TryEnableMatAttach(loadPriority, isUseLod, memoryTag);
}

void MaterialAttach::RemoveAttachItem(int id) {
    const auto group = attachGroupDic.find(id);
    // Negative ids are refused so that callers can't remove the component's own group, which has
    // the id -1.
    if (id < 0 || group == attachGroupDic.end()) return;
    group->second->TryDisableMatAttach();
    attachGroupDic.erase(group);
}

void MaterialAttach::SetLoadPriority(LoadPriority newLoadPriority) {
    // Only a raised priority is passed on to requests already made. A lower one applies to later
    // requests.
    if (newLoadPriority > loadPriority)
        for (const auto& [id, group] : attachGroupDic) group->TryChangePriority(newLoadPriority);
    loadPriority = newLoadPriority;
}

void MaterialAttach::ListAssets(std::vector<AssetToFetch>& assets) const {
    // Lists the full textures only, not the small versions in `assetGuidStrIdLod1`.
    for (const MaterialItem& item : materials)
        if (item.properties)
            for (const PropertyItem& texture : *item.properties) assets.push_back({texture.assetGuidStrId, &TypeOf<Texture>()});
}

void MaterialAttach::GetAttachABNames(std::set<std::string>& bundleNames) const {
    std::vector<AssetToFetch> textures;
    ListAssets(textures);
    std::string bundle, asset;
    for (const AssetToFetch& texture : textures)
        if (WebGLDatabase::GuidToPath(texture.guidStrId, bundle, asset)) bundleNames.insert(bundle);
}

}    // namespace client
