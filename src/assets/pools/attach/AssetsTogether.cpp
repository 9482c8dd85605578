#include "assets/pools/attach/AssetsTogether.h"

namespace client {

bool AssetsTogether::Add(std::int32_t guidStrId, LoadPriority loadPriority) {
    PooledAsset asset = PooledAsset::Find(guidStrId, pools);
    if (asset.abName.empty()) return false;
    items.push_back({std::move(asset), loadPriority});
    isComplete = false;
    return true;
}

bool AssetsTogether::TryGetAll() {
    if (isComplete) return true;
    isComplete = true;
    for (Item& item : items) isComplete &= item.pooled.TryLoad(item.loadPriority);
    return isComplete;
}

void AssetsTogether::Release() {
    for (Item& item : std::exchange(items, {})) item.pooled.Release();
    isComplete = false;
}

}    // namespace client
