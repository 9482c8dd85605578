#pragma once

#include <deque>
#include <memory>
#include <unordered_map>

#include "assets/delivery/WalkableQueue.h"
#include "core/util/Singleton.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"

namespace client {

/// Still pictures of figures that move: after-images, for example.
///     Ref<Mesh> pose;
///     const int id = BakeMeshPools::Instance().GetBakeMesh(figure, pose);
///     ...
///     BakeMeshPools::Instance().ReleaseBakeMesh(id);
/// What comes back is filled anew for figures with as many vertices, and destroyed when nobody has wanted it for a minute.
class BakeMeshPools final : public Singleton<BakeMeshPools> {
public:
    void Initialize() { isInitialized = true; }
    void Update();
    void OnGameStop();

    /// The id of the mesh. 0 and no mesh without a renderer that has one.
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
    std::unordered_map<int, std::deque<BakeMeshItemRef>> bakeMeshPool;    // free ones by vertex count, the oldest first
    WalkableQueue<BakeMeshItem> waitDestroyList;                          // all
    WalkableQueue<BakeMeshItem>::Cursor destroyIter{waitDestroyList};
};

}    // namespace client
