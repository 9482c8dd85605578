#include "assets/pools/attach/ShapeMeshAttach.h"

#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/object/Describe.h"
#include "render/kernel/SystemInfos.h"

namespace client {

void ShapeMeshAttach::Describe() {
    Description<ShapeMeshItem>("ShapeMeshAttach.ShapeMeshItem")
        .Stored("particleSystem", &ShapeMeshItem::particleSystem)
        .Stored("guidStrId", &ShapeMeshItem::guidStrId);
    Description<ShapeMeshAttach>("SrpEngine.WebGL.ShapeMeshAttach").Base<Component>().Stored("meshs", &ShapeMeshAttach::meshs);
}

void ShapeMeshAttach::TryInitialize() {
    if (std::exchange(isInitialized, true) || !SystemInfos::s_isAssetBundle) return;
    for (const ShapeMeshItem& item : meshs) {
        if (!item.particleSystem) continue;
        item.particleSystem->shape.mesh = nullptr;
        MeshLoadedItem loaded{item.particleSystem};
        if (WebGLDatabase::GuidToPath(item.guidStrId, loaded.abName, loaded.assetName)) loadedMeshAssets.push_back(loaded);
    }
}

void ShapeMeshAttach::OnEnabled() {
    TryInitialize();
    TryGetMesh(true);
}

void ShapeMeshAttach::OnFrame() {
    if (isAskedEveryFrame) TryGetMesh(false);
}

/// Somebody else may have withdrawn the load of the same mesh, so it asks until it has it.
void ShapeMeshAttach::TryGetMesh(bool isRetryDownloadAgain) {
    isAskedEveryFrame = false;
    for (MeshLoadedItem& item : loadedMeshAssets) {
        if (item.loadState == LoadState::Loaded) continue;
        const Ref<Mesh> mesh =
            MeshPools::Instance().TryGetOrLoadMesh(item.abName, item.assetName, loadPriority, isRetryDownloadAgain);
        item.loadState = mesh ? LoadState::Loaded : LoadState::Loading;
        if (!mesh) isAskedEveryFrame = true;
        if (!mesh || !item.particleSystem) continue;
        item.particleSystem->shape.mesh = mesh;
        item.particleSystem->shape.isOn = true;
    }
}

void ShapeMeshAttach::OnDisabled() {
    for (MeshLoadedItem& item : loadedMeshAssets) {
        const LoadState state = std::exchange(item.loadState, LoadState::None);
        if (state == LoadState::Loading) MeshPools::Instance().TryCancleLoadAsset(item.abName, item.assetName);
        if (state == LoadState::Loaded) MeshPools::Instance().ReleaseMesh(item.abName, item.assetName);
    }
}

void ShapeMeshAttach::SetLoadPriority(LoadPriority newLoadPriority) {
    if (newLoadPriority > loadPriority)
        for (const MeshLoadedItem& item : loadedMeshAssets)
            if (item.loadState == LoadState::Loading)
                MeshPools::Instance().TryChangeLoadPriority(item.abName, item.assetName, newLoadPriority);
    loadPriority = newLoadPriority;
}

}    // namespace client
