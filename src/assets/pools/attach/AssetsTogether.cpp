#include "assets/pools/attach/AssetsTogether.h"

#include "assets/delivery/tables/WebGLDatabase.h"

namespace client {

bool AssetsTogether::Add(std::int32_t guidStrId, LoadPriority loadPriority) {
    Item item{.loadPriority = loadPriority};
    if (!WebGLDatabase::GuidToPath(guidStrId, item.abName, item.assetName)) return false;
    items.push_back(std::move(item));
    return true;
}

bool AssetsTogether::TryGetAll() {
    if (loadedCount == items.size()) return true;
    for (Item& item : items) {
        if (item.isLoaded) continue;
        item.asset = pools.TryGetOrLoadAsset(item.abName, item.assetName, item.loadPriority, true);
        item.isLoaded = static_cast<bool>(item.asset);
        loadedCount += item.isLoaded;
    }
    return loadedCount == items.size();
}

void AssetsTogether::Release() {
    for (const Item& item : std::exchange(items, {}))
        if (item.isLoaded) pools.ReleaseAsset(item.abName, item.assetName);
    loadedCount = 0;
}

}    // namespace client
