#include "assets/pools/meshes/BakeMeshPools.h"

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Log.h"

namespace client {

void BakeMeshPools::OnGameStop() {
    isInitialized = false;
    waitDestroyList.Clear();
    activeDic.clear();
    bakeMeshPool.clear();
    bakeIncId = totalMeshSize = 0;
}

BakeMeshPools::BakeMeshItemRef BakeMeshPools::TakeFreeItem(int vertCount) {
    const auto pool = bakeMeshPool.find(vertCount);
    if (pool == bakeMeshPool.end() || pool->second.empty()) return nullptr;
    const BakeMeshItemRef item = pool->second.front();
    pool->second.pop_front();
    return item;
}

int BakeMeshPools::GetBakeMesh(SkinnedMeshRenderer* renderer, Ref<Mesh>& bakeMesh) {
    bakeMesh = nullptr;
    if (!isInitialized || !renderer || !renderer->mesh) return 0;
    const int vertCount = renderer->mesh->GetVertexCount();
    BakeMeshItemRef item = TakeFreeItem(vertCount);
    const bool isNew = !item;
    if (isNew) {
        item = std::make_shared<BakeMeshItem>();
        item->vertCount = vertCount;
        waitDestroyList.Add(*item);
    }
    if (!item->mesh) item->mesh = MakeAsset<Mesh>();
    item->isActive = true;
    item->releaseTime = 0;

    Mesh& mesh = *item->mesh;
    renderer->Bake(mesh);
    mesh.tangents.clear();
    mesh.MarkChanged(false);
    mesh.GetGpu();
    if (isNew) {
        item->mem = WebGLMemory::CalcAssetMemSize(&mesh);
        totalMeshSize += item->mem;
        WebGLMemory::graphicMem += item->mem;
    }
    bakeMesh = item->mesh;
    activeDic[++bakeIncId] = item;
    return bakeIncId;
}

void BakeMeshPools::ReleaseBakeMesh(int bakeId) {
    if (!isInitialized) return;
    const auto active = activeDic.extract(bakeId);
    if (!active) return Log::Error("[BakeMeshPools] ReleaseBakeMesh BigBug!!, 不存在对应的id, {0}", bakeId);
    const BakeMeshItemRef& item = active.mapped();
    item->isActive = false;
    item->releaseTime = SRPTime::GetFrameTime();
    bakeMeshPool[item->vertCount].push_back(item);
}

/// Checks only a few meshes per frame.
void BakeMeshPools::Update() {
    constexpr int budget = 20, costOfLooking = 10, costOfDestroying = 20;
    constexpr float longestRest = 60;    // seconds
    if (!isInitialized) return;
    for (int cost = 0; cost < budget;) {
        BakeMeshItem* item = destroyIter.Next();
        if (!item) return;
        cost += costOfLooking;
        if (item->isActive || SRPTime::GetFrameTime() - item->releaseTime <= longestRest) continue;
        cost += costOfDestroying - costOfLooking;
        totalMeshSize -= item->mem;
        WebGLMemory::graphicMem -= item->mem;
        DestroyNow(item->mesh);
        std::erase_if(bakeMeshPool[item->vertCount], [&](const BakeMeshItemRef& free) { return free.get() == item; });
    }
}

}    // namespace client
