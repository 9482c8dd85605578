#include "assets/pools/meshes/SceneMeshPools.h"

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/schedule/SRPTime.h"

namespace client {

void SceneMeshPools::Initialize() {
    isInitialized = true;
    meshes.clear();
}

void SceneMeshPools::OnGameStop() {
    isInitialized = false;
    meshes.clear();
}

SceneMeshPools::MeshItem* SceneMeshPools::Find(const std::string& abName, const std::string& assetName) {
    const auto found = meshes.find({abName, assetName});
    return found == meshes.end() ? nullptr : &found->second;
}

void SceneMeshPools::OnLoadMesh(const std::string& abName, const std::string& assetName, Mesh* mesh) {
    if (!isInitialized || !mesh) return;
    const auto [place, isNew] = meshes.try_emplace({abName, assetName});
    MeshItem& item = place->second;
    if (isNew) {
        item.name = place->first;
        waitDestroyList.Add(item);
    }
    const std::int32_t size = WebGLMemory::CalcAssetMemSize(mesh);
    ++item.userCount;
    item.memSize += size;
    WebGLMemory::graphicMem += size;
    WebGLMemory::IncMemoryTagSize(MemoryTag::SceneMesh, size, assetName);
}

Ref<Mesh> SceneMeshPools::GetMesh(const std::string& abName, const std::string& assetName) {
    MeshItem* item = Find(abName, assetName);
    if (!item || !item->mesh) return nullptr;
    ++item->userCount;
    return item->mesh;
}

void SceneMeshPools::ReleaseMesh(const std::string& abName, const std::string& assetName, const Ref<Mesh>& mesh) {
    MeshItem* item = Find(abName, assetName);
    if (!item) return;
    item->mesh = mesh;
    item->lastReleaseTime = SRPTime::GetFrameTime();
    if (item->userCount > 0) --item->userCount;
}

/// Unloads a few meshes per frame, and only when memory is short.
void SceneMeshPools::Update() {
    constexpr int budget = 20, costOfUnloading = 6;
    constexpr float shortestRest = 5;    // seconds
    const bool isShort = WebGLMemory::IsMemoryTagWarming(MemoryTag::SceneMesh) || WebGLMemory::memoryState == MemoryState::Crash;
    if (!isInitialized || !isShort) return;
    for (int cost = 0; cost < budget; ++cost) {
        MeshItem* item = destroyIter.Next();
        if (!item) return;
        if (item->userCount > 0 || SRPTime::GetFrameTime() - item->lastReleaseTime < shortestRest) continue;
        Unload(*item);
        cost += costOfUnloading - 1;
    }
}

void SceneMeshPools::Unload(MeshItem& item) {
    WebGLMemory::graphicMem -= item.memSize;
    WebGLMemory::DecMemoryTagSize(MemoryTag::SceneMesh, item.memSize, item.name.second);
    DestroyNow(item.mesh);
    const Name name = item.name;
    meshes.erase(name);
}

}    // namespace client
