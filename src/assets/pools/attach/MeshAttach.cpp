#include "assets/pools/attach/MeshAttach.h"

#include <algorithm>

#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/object/Describe.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/physics/MeshCollider.h"

namespace client {

void MeshAttach::MeshItem::Describe() {
    Description<MeshItem>("MeshAttach.MeshItem")
        .Field("renderer", &MeshItem::renderer)
        .Field("guidStrId", &MeshItem::guidStrId)
        .Field("guidStrIdLod1", &MeshItem::guidStrIdLod1)
        .Field("guidStrIdLod2", &MeshItem::guidStrIdLod2);
}

void MeshAttach::Describe() {
    DescribeEnum<LodEnableMethod>("MeshAttach.LodEnableMethod", {{"AutoEnableLevel0", LodEnableMethod::AutoEnableLevel0},
                                                                 {"AutoEnableLevel1", LodEnableMethod::AutoEnableLevel1},
                                                                 {"DynamicEnable", LodEnableMethod::DynamicEnable},
                                                                 {"AutoEnableLevel2", LodEnableMethod::AutoEnableLevel2}});
    MeshItem::Describe();
    Description<MeshAttach>("SrpEngine.WebGL.MeshAttach")
        .Base<Component>()
        .Stored("meshs", &MeshAttach::meshs)
        .Stored("lodEnableMethod", &MeshAttach::lodEnableMethod);
}

void MeshAttach::OnEnabled() {
    // With `DynamicEnable`, the level may still change in this frame, so load a frame later.
    isAskedEveryFrame = lodEnableMethod == LodEnableMethod::DynamicEnable && isHadDynamicEnable;
    if (lodEnableMethod != LodEnableMethod::DynamicEnable) TryGetMesh();
}

void MeshAttach::OnFrame() {
    if (isAskedEveryFrame) TryGetMesh();
}

void MeshAttach::TryDynamicEnable(int lodLevel) {
    if (lodEnableMethod != LodEnableMethod::DynamicEnable) return;
    if (lodLevel != dynamicUseLodLevel) TryReleaseMesh();
    dynamicUseLodLevel = lodLevel;
    isHadDynamicEnable = true;
    TryGetMesh();
}

bool MeshAttach::IsCanRendering() const {
    const auto isReady = [](const MeshLoadedItem& item) { return item.loadState >= LoadState::Loaded; };
    return loadedMeshAssets.size() == meshs.size() && IsActiveAndEnabled() &&
           std::all_of(loadedMeshAssets.begin(), loadedMeshAssets.end(), isReady);
}

std::int32_t MeshAttach::ChooseMesh(const MeshItem& item) const {
    const int level = dynamicUseLodLevel;
    if (item.guidStrIdLod2 > 0 && (level == 2 || lodEnableMethod == LodEnableMethod::AutoEnableLevel2)) return item.guidStrIdLod2;
    if (item.guidStrIdLod1 > 0 && (level >= 1 || lodEnableMethod == LodEnableMethod::AutoEnableLevel1)) return item.guidStrIdLod1;
    return item.guidStrId;
}

/// Requests the missing meshes.
void MeshAttach::TryGetMesh() {
    constexpr int hiddenLodLevel = 3;
    // Don't load meshes for a disabled component, because nothing would release them.
    if (!SystemInfos::s_isAssetBundle || !IsActiveAndEnabled()) return;
    loadedMeshAssets.resize(meshs.size());
    isAskedEveryFrame = false;
    for (std::size_t i = 0; i < meshs.size(); ++i) {
        const MeshItem& item = meshs[i];
        MeshLoadedItem& loaded = loadedMeshAssets[i];
        if (loaded.loadState >= LoadState::Loaded) continue;
        if (!item.renderer || dynamicUseLodLevel >= hiddenLodLevel) {
            loaded.loadState = LoadState::UnNeedLoad;
            if (item.renderer) Show(*item.renderer, nullptr);
            continue;
        }
        if (loaded.loadState == LoadState::None) {
            const std::int32_t chosen = ChooseMesh(item);
            loaded.loadState = chosen > 0 ? LoadState::Loading : LoadState::UnNeedLoad;
            if (chosen <= 0) {
                // The renderer may still show a released mesh, which can be unloaded at any time. A mesh of the template itself
                // stays.
                if (std::exchange(loaded.wasFetched, false)) Show(*item.renderer, nullptr);
                continue;
            }
            loaded.mesh = MeshPools::Instance().Borrow(chosen, loadPriority, memoryTag);
            loaded.mesh.SharePause();
            loaded.wasFetched = static_cast<bool>(loaded.mesh);
        }
        if (const Ref<Mesh> mesh = loaded.mesh.TryGet()) {
            loaded.loadState = LoadState::Loaded;
            Show(*item.renderer, mesh);
        } else {
            isAskedEveryFrame = true;
        }
    }
}

void MeshAttach::Show(Renderer& renderer, const Ref<Mesh>& mesh) const {
    if (auto* skinned = As<SkinnedMeshRenderer>(&renderer)) {
        skinned->mesh = mesh;
    } else if (As<MeshRenderer>(&renderer)) {
        if (auto* filter = renderer.owner.GetComponent<MeshFilter>()) filter->mesh = mesh;
        if (auto* collider = renderer.owner.GetComponent<MeshCollider>()) collider->SetMesh(mesh);
    } else if (auto* particles = As<ParticleSystemRenderer>(&renderer)) {
        particles->mesh = mesh;
    } else {
        Log::Error("[MeshAttach] TryGetMesh, 不支持的Renderer类似应该在脚本生成时剔除, {0}, {1}", owner.name,
                   renderer.owner.name);
    }
}

void MeshAttach::TryReleaseMesh() {
    for (MeshLoadedItem& item : loadedMeshAssets) {
        item.mesh.Return();
        item.loadState = LoadState::None;
    }
    isAskedEveryFrame = false;
}

void MeshAttach::SetLoadPriority(LoadPriority newLoadPriority) {
    for (MeshLoadedItem& item : loadedMeshAssets) item.mesh.RaisePriority(newLoadPriority);
    loadPriority = newLoadPriority;
}

const MeshAttach::MeshItem* MeshAttach::GetMeshItem(const Renderer* renderer) const {
    const auto found = std::find_if(meshs.begin(), meshs.end(), [&](const MeshItem& item) { return item.renderer == renderer; });
    return found == meshs.end() ? nullptr : &*found;
}

void MeshAttach::ChangeRendererUseMeshData(const Renderer* renderer, std::int32_t guidStrId, std::int32_t guidStrIdLod1,
                                           std::int32_t guidStrIdLod2) {
    bool isChanged = false;
    for (MeshItem& item : meshs) {
        if (item.renderer != renderer) continue;
        const MeshItem old = std::exchange(item, {item.renderer, guidStrId, guidStrIdLod1, guidStrIdLod2});
        isChanged |= old.guidStrId != guidStrId || old.guidStrIdLod1 != guidStrIdLod1 || old.guidStrIdLod2 != guidStrIdLod2;
    }
    if (!isChanged) return;
    TryReleaseMesh();
    if (lodEnableMethod != LodEnableMethod::DynamicEnable || isHadDynamicEnable) TryGetMesh();
}

void MeshAttach::GetAttachABNames(std::set<std::string>& attachAbNameSet) const {
    std::string abName, assetName;
    for (const MeshItem& item : meshs)
        if (item.guidStrId > 0 && WebGLDatabase::GuidToPath(item.guidStrId, abName, assetName)) attachAbNameSet.insert(abName);
}

void MeshAttach::ListAssets(std::vector<AssetToFetch>& assets) const {
    for (const MeshItem& item : meshs)
        if (item.guidStrId > 0) assets.push_back({item.guidStrId, &TypeOf<Mesh>()});
}

}    // namespace client
