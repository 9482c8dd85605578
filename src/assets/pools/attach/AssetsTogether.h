#pragma once

#include "assets/pools/PooledAsset.h"

namespace client {

/// Some assets of one pool that are of use only together.
///     clips.Add(guidStrId, LoadPriority::Normal);
///     if (clips.TryGetAll()) Play(clips.Get(0));    // each frame until it says yes
///     clips.Release();
class AssetsTogether {
public:
    explicit AssetsTogether(WebGLAssetPools& pools) : pools(pools) {}

    /// False for a number that no asset has.
    bool Add(std::int32_t guidStrId, LoadPriority loadPriority);
    /// Asks for those that are still missing, and after a while once more for those that have failed.
    bool TryGetAll();
    /// By the order in which they were added; nothing before it has arrived.
    const Ref<Object>& Get(std::size_t index) const { return items[index].pooled.asset; }
    std::size_t Count() const { return items.size(); }
    void Release();

private:
    struct Item {
        PooledAsset pooled;
        LoadPriority loadPriority;
    };
    WebGLAssetPools& pools;
    std::vector<Item> items;
    bool isComplete = false;
};

}    // namespace client
