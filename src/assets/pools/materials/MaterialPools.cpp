/*
 * Borrows the textures of a material from `TexturePools`, waits for them and sets them all in one
 * step. `TryGetMatAssets` makes one `MaterialItem` per material id and queues its textures by
 * priority. `Update` polls the queues, and `LoadTexture` takes out what has arrived; the last
 * texture triggers `SetTextures` for the material and its clones. Repeated requests only raise the
 * reference count, and `ReleaseMatAssets` returns the loans when it falls to zero. The queues link
 * to elements inside the items, so textures must leave them before their item is freed.
 */
#include "assets/pools/materials/MaterialPools.h"

#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/ListPool.h"

namespace client {

/// A texture of a material. It is in a queue until it is loaded.
struct MaterialPools::PropertyItem : QueueLink<PropertyItem> {
    // Plain pointer to the item whose vector holds this element. `LoadTexture` makes a shared
    // pointer from it, so items must be created with `make_shared`.
    MaterialItem* ownMatItem = nullptr;
    PropertyId name;
    AssetLoan<Texture> loan;
    Ref<Texture> texture;    // null until it is loaded
};

struct MaterialPools::MaterialItem : std::enable_shared_from_this<MaterialItem> {
    explicit MaterialItem(std::size_t count) : properties(count) {}
    // With three textures this turns true at the third arrival. An empty list counts as loaded
    // from the start.
    bool IsAssetAllLoaded() const { return loadedAssetCount == properties.size(); }
    void SetTextures() const;

    Ref<Material> orignalMat;
    std::vector<PropertyItem> properties;    // never resized, because its elements are in queues
    // Goes up once per texture, because a loaded texture leaves its queue and `LoadTexture`
    // ignores those outside a queue.
    std::size_t loadedAssetCount = 0;
    int refCount = 1;
};

MaterialPools::MaterialPools() { Initialize(); }
MaterialPools::~MaterialPools() = default;

void MaterialPools::Update() {
    for (const LoadPriority priority : mostUrgentFirst)
        for (PropertyItem& property : waitLoadLists[priority]) LoadTexture(property);
}

void MaterialPools::OnGameStop() {
    isInitialized = false;
    // Emptied before the items are destroyed, because the queues link to their elements.
    waitLoadLists.Clear();
    materialDic.clear();
}

void MaterialPools::TryGetMatAssets(const Ref<Material>& material, const MaterialAttach::PropertyItems& textures,
                                    LoadPriority loadPriority, bool useLOD, MemoryTag memoryTag) {
    if (!textures || !material || !isInitialized || !SystemInfos::s_isAssetBundle) return;
    std::shared_ptr<MaterialItem>& known = materialDic[material.GetId()];
    if (known) {
        ++known->refCount;
        return;
    }
    // The local pointer keeps the item alive to the end of the method, even if loading a texture
    // below releases the material and erases `known` from the dictionary.
    const std::shared_ptr<MaterialItem> item = known = std::make_shared<MaterialItem>(textures->size());
    item->orignalMat = material;
    for (std::size_t i = 0; i < textures->size(); ++i) {
        const MaterialAttach::PropertyItem& texture = (*textures)[i];
        PropertyItem& property = item->properties[i];
        property.ownMatItem = item.get();
        property.name = StringPool::GetString(texture.nameId);
        // The smaller texture is optional. With `useLOD`, ids 5 and 7 for normal and LOD1 give 7;
        // if the LOD1 id is 0, the normal 5 is used.
        const std::int32_t guid = useLOD && texture.assetGuidStrIdLod1 > 0 ? texture.assetGuidStrIdLod1 : texture.assetGuidStrId;
        property.loan = TexturePools::Instance().Borrow(guid, loadPriority, memoryTag);
        if (property.loan)
            waitLoadLists[loadPriority].Add(property);
        else
            WebGLLogs::LogError(WebGLLogType::Error_One, Format("[MaterialPools] GuidToPath Fail! Material Name:{0} {1} {2}, {3}",
                                                                material->name, useLOD, guid, StringPool::GetString(guid)));
    }
    // Load only these textures, not the whole queue, because a map requests hundreds of materials in a row.
    if (loadPriority < LoadPriority::RenderSync) return;
    for (PropertyItem& property : item->properties)
        if (property.IsQueued()) LoadTexture(property);
}

void MaterialPools::LoadTexture(PropertyItem& property) {
    const std::shared_ptr<MaterialItem> item = property.ownMatItem->shared_from_this();    // `TryGet` may release it
    const Ref<Texture> texture = property.loan.TryGet();
    // Tested after `TryGet`, because a release during that call takes the texture out of its
    // queue. It must then not be counted or stored.
    if (!texture || !property.IsQueued()) return;
    property.LeaveQueue();
    property.texture = texture;
    ++item->loadedAssetCount;
    if (item->IsAssetAllLoaded()) item->SetTextures();
}

void MaterialPools::MaterialItem::SetTextures() const {
    auto materials = ListPool<Ref<Material>>::Get();
    if (orignalMat) materials.push_back(orignalMat);
    // Clones made while the textures were loading have none of them yet, so they are updated
    // together with the original.
    MaterialDatas::TryGetClonedMaterials(orignalMat, materials);
    for (const Ref<Material>& material : materials)
        for (const PropertyItem& property : properties) material->properties.SetTexture(property.name, property.texture);
}

void MaterialPools::ReleaseMatAssets(const Ref<Material>& material) {
    // Tests the id rather than the material, so that the entry of a destroyed material can still
    // be found and its loans returned.
    if (material.GetId() == 0 || !isInitialized || !SystemInfos::s_isAssetBundle) return;
    const auto found = materialDic.find(material.GetId());
    if (found == materialDic.end()) {
        Log::Error("[MaterialPool] ReleaseMatAssets!!! {0} {1}，引于小于0", material ? material->name : "null", "");
        return;
    }
    // After two requests the count is 2: the first release leaves 1 and returns here, the second
    // reaches 0 and frees the textures.
    if (--found->second->refCount > 0) return;
    const std::shared_ptr<MaterialItem> item = found->second;
    materialDic.erase(found);
    for (PropertyItem& property : item->properties) {
        property.loan.Return();
        property.LeaveQueue();    // an iteration may be in progress
    }
}

void MaterialPools::TryChangeLoadPriority(const Ref<Material>& material, LoadPriority loadPriority) {
    const auto found = materialDic.find(material.GetId());
    if (found == materialDic.end()) return;
    for (PropertyItem& property : found->second->properties) {
        property.loan.RaisePriority(loadPriority);
        // Textures that have already arrived are in no queue and must stay out, or they would be
        // loaded and counted a second time.
        if (property.IsQueued()) waitLoadLists[loadPriority].Add(property);
    }
}

bool MaterialPools::IsMatAssetLoaded(const Ref<Material>& material) const {
    const auto found = materialDic.find(material.GetId());
    return found == materialDic.end() || found->second->IsAssetAllLoaded();
}

}    // namespace client
