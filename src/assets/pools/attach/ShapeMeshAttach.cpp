/*
 * Borrows a mesh for each listed particle system on enabling, and puts it into the system's shape
 * as soon as it arrives. Meshes that are already there are set at once; `OnFrame` asks for the
 * others until none is missing. Disabling gives up all loans.
 */
#include "assets/pools/attach/ShapeMeshAttach.h"

#include "assets/pools/typed/TypedPools.h"
#include "core/host/SystemInfos.h"
#include "engine/object/Describe.h"

namespace client {

void ShapeMeshAttach::Describe() {
    Description<ShapeMeshItem>("ShapeMeshAttach.ShapeMeshItem")
        .Stored("particleSystem", &ShapeMeshItem::particleSystem)
        .Stored("guidStrId", &ShapeMeshItem::guidStrId);
    Description<ShapeMeshAttach>("SrpEngine.WebGL.ShapeMeshAttach").Base<Component>().Stored("meshs", &ShapeMeshAttach::meshs);
}

void ShapeMeshAttach::OnEnabled() {
    if (!SystemInfos::s_isAssetBundle) return;
    const bool isFirst = !std::exchange(isInitialized, true);
    for (const ShapeMeshItem& item : meshs) {
        if (!item.particleSystem) continue;
        // Only the first enabling clears the mesh. Outside asset bundle mode this is not reached,
        // and the shapes keep their meshes.
        if (isFirst) item.particleSystem->shape.mesh = nullptr;
        AssetLoan<Mesh> mesh = MeshPools::Instance().Borrow(item.guidStrId, loadPriority);
        if (mesh) loadedMeshAssets.push_back({item.particleSystem, std::move(mesh)});
    }
    TryGetMesh();
}

void ShapeMeshAttach::OnFrame() {
    if (isAskedEveryFrame) TryGetMesh();
}

void ShapeMeshAttach::TryGetMesh() {
    isAskedEveryFrame = false;
    for (MeshLoadedItem& item : loadedMeshAssets) {
        // Skips meshes that were handed over before. With three meshes of which two arrive at
        // once, only the third is asked for in later frames.
        if (item.mesh.Get()) continue;
        const Ref<Mesh> mesh = item.mesh.TryGet();
        if (!mesh) isAskedEveryFrame = true;
        if (!mesh || !item.particleSystem) continue;
        item.particleSystem->shape.mesh = mesh;
        item.particleSystem->shape.isOn = true;
    }
}

void ShapeMeshAttach::SetLoadPriority(LoadPriority newLoadPriority) {
    for (MeshLoadedItem& item : loadedMeshAssets) item.mesh.RaisePriority(newLoadPriority);
    loadPriority = newLoadPriority;
}

}    // namespace client
