#pragma once

#include <deque>
#include <memory>
#include <unordered_map>

#include "assets/delivery/WalkableQueue.h"
#include "core/util/Singleton.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

/// Creates static meshes from animated figures in their current pose, for example for after-images.
///     Ref<Mesh> pose;
///     const int id = BakeMeshPools::Instance().GetBakeMesh(figure, pose);
///     ...
///     BakeMeshPools::Instance().ReleaseBakeMesh(id);
/// A released mesh is reused for figures with the same number of vertices, or destroyed after a minute.
class BakeMeshPools final : public Singleton<BakeMeshPools> {
public:
    void Initialize() { isInitialized = true; }
    void Update();
    void OnGameStop();

    /// Returns the id of the mesh, or 0 and no mesh if the renderer is null or has no mesh.
    int GetBakeMesh(SkinnedMeshRenderer* renderer, Ref<Mesh>& bakeMesh);
    void ReleaseBakeMesh(int bakeId);

    int GetMeshCount() const { return waitDestroyList.Count(); }
    int GetMeshSize() const { return totalMeshSize; }    // bytes

private:
    struct BakeMeshItem : QueueLink<BakeMeshItem> {
        Ref<Mesh> mesh;
        int vertCount = 0;    // of the figure
        std::int32_t mem = 0;
        bool isActive = true;
        float releaseTime = 0;
    };
    using BakeMeshItemRef = std::shared_ptr<BakeMeshItem>;
    BakeMeshItemRef TakeFreeItem(int vertCount);

    bool isInitialized = true;
    int bakeIncId = 0;
    std::int32_t totalMeshSize = 0;
    std::unordered_map<int, BakeMeshItemRef> activeDic;                   // by id
    std::unordered_map<int, std::deque<BakeMeshItemRef>> bakeMeshPool;    // free ones by vertex count, oldest first
    WalkableQueue<BakeMeshItem> waitDestroyList;                          // all meshes; `Update` skips those in use
    WalkableQueue<BakeMeshItem>::Cursor destroyIter{waitDestroyList};
};

}    // namespace client
