/*
 * Owns the loaded bundles by name and unloads each when its last reference is released. A bundle
 * enters through `CacheAssetBundle` with no references; `GetAssetBundle` adds one, and
 * `ReleaseAssetBundle` gives it back at once or `DelayReleaseAssetBundle` after a time, which
 * needs regular calls to `Update`. Bundles that the rules in `WebGLBaseRes` hold are exempt from
 * this and stay until `OnGameStop`. The size and count totals change together with the table, so
 * entries must be removed through `InternalUnloadAB` while the game runs.
 */
#include "assets/delivery/resident/WebGLBundleCache.h"

#include <algorithm>

#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLABProfile.h"

namespace client {

/// State that ends with the game.
struct WebGLBundleCache::Run {
    bool isInitialized = false;
    Bundles abDic;
    std::vector<DelayReleaseItem> delayReleaseList;
    std::int32_t totalAbCount = 0;
    std::int64_t totalABMemSize = 0, totalDelayUnloadAbMemSize = 0, totalABSizeInMemPolicy = 0;
};

WebGLBundleCache::Run WebGLBundleCache::run;
// These references point into `run` and survive `OnGameStop`, which assigns a fresh state to the
// same object.
const std::int32_t& WebGLBundleCache::totalAbCount = run.totalAbCount;
const std::int64_t& WebGLBundleCache::totalABMemSize = run.totalABMemSize;
const std::int64_t& WebGLBundleCache::totalDelayUnloadAbMemSize = run.totalDelayUnloadAbMemSize;
const std::int64_t& WebGLBundleCache::totalABSizeInMemPolicy = run.totalABSizeInMemPolicy;

void WebGLBundleCache::Describe() {
    Description<WebGLBundleCache>("WebGLBundleCache")
        .StaticOnly()
        .Static("Initialize", Initialize)
        .Static("Update", Update)
        .Static("OnGameStop", OnGameStop);
}

void WebGLBundleCache::Initialize() { run.isInitialized = true; }

void WebGLBundleCache::CacheAssetBundle(const std::string& bundleName, const Ref<AssetBundle>& assetBundle, std::int32_t size) {
    // Also true after `OnGameStop`, whose fresh state is not initialised.
    if (!run.isInitialized) return;
    const auto [place, isNew] = run.abDic.try_emplace(bundleName);
    AssetBundleItem& item = place->second;
    // The entry was never removed, so its size and count are still in the totals and must not be
    // added again.
    if (!isNew && !item.assetBundle) {    // other code has destroyed the bundle; existing references get the new one
        item.assetBundle = assetBundle;
        return;
    }
    if (!isNew) {
        Log::Error("[WebGLBundleCache] BigBug!!! CacheAssetBundle 重复Cache, {0}", bundleName);
        // The second bundle is not in the cache, so it must be unloaded here.
        if (assetBundle && assetBundle != item.assetBundle) assetBundle->Unload(true);
        return;
    }
    WebGLProfiles::GetProfile<WebGLABProfile>().OnCacheAssetBundle(bundleName, size);
    run.totalABMemSize += size;
    ++run.totalAbCount;
    item = {assetBundle, AssetBundleState::Loaded, size, 0};
    // Has to follow the assignment above, which sets the state to `Loaded` and supplies the size
    // that `Hold` adds up.
    if (IsBundleDontDestory(bundleName)) Hold(item);
}

bool WebGLBundleCache::IsBundleDontDestory(const std::string& bundleName) { return WebGLBaseRes::IsHoldCacheAb(bundleName); }

void WebGLBundleCache::Hold(AssetBundleItem& item) {
    item.bundleState = AssetBundleState::LoadedAndDontDestroy;
    run.totalABSizeInMemPolicy += item.size;
}

void WebGLBundleCache::OnBaseResInitialize() {
    // Catches bundles that were cached before the rules were there. Testing for `Loaded` skips
    // those already held, whose size would otherwise be counted twice.
    for (auto& [name, item] : run.abDic)
        if (item.bundleState == AssetBundleState::Loaded && IsBundleDontDestory(name)) Hold(item);
}

Ref<AssetBundle> WebGLBundleCache::GetAssetBundle(const std::string& bundleName) {
    const auto found = run.abDic.find(bundleName);
    if (found == run.abDic.end()) return nullptr;
    if (!found->second.assetBundle) {
        Log::Error("[WebGLBundleCache] BigBug!!! GetAssetBundle, AssetBundle已被其他地方非法释放, {0}", bundleName);
        return nullptr;
    }
    // Each non-null result is one reference that the caller has to give back. `PeekAssetBundle`
    // returns the bundle without counting.
    ++found->second.refCount;
    WebGLProfiles::GetProfile<WebGLABProfile>().OnUseBundle(bundleName);
    return found->second.assetBundle;
}

Ref<AssetBundle> WebGLBundleCache::PeekAssetBundle(const std::string& bundleName) {
    const auto found = run.abDic.find(bundleName);
    return found == run.abDic.end() ? nullptr : found->second.assetBundle;
}

void WebGLBundleCache::ReleaseAssetBundle(const std::string& bundleName) {
    if (!run.isInitialized) return;
    const auto found = run.abDic.find(bundleName);
    if (found == run.abDic.end()) {
        Log::Error("[WebGLBundleCache] BigBug!!! ReleaseAssetBundle 释放一个不存在的AB, {0}", bundleName);
        return;
    }
    AssetBundleItem& item = found->second;
    // Held bundles ignore releases, so their count does not tell whether they are in use.
    if (item.bundleState == AssetBundleState::LoadedAndDontDestroy) return;
    --item.refCount;
    // With two references, the first release leaves 1 and keeps the bundle; the second reaches 0
    // and unloads it with its objects. If the bundle was destroyed elsewhere, the entry stays, and
    // `CacheAssetBundle` can put a new bundle into it.
    if (item.refCount < 0)
        Log::Error("[WebGLBundleCache] BigBug!!! ReleaseAssetBundle 释放引用小于0， {0}, {1}", bundleName, item.refCount);
    else if (!item.assetBundle)
        Log::Error("[WebGLBundleCache] BigBug!!! ReleaseAssetBundle， AssetBunle被非法释放了 {0}, {1}", bundleName,
                   item.refCount);
    else if (item.refCount == 0)
        InternalUnloadAB(found, true);
}

void WebGLBundleCache::TryDecAssetBundleRef(const std::string& bundleName) {
    const auto found = run.abDic.find(bundleName);
    if (found == run.abDic.end() || !found->second.assetBundle) return;
    // Only lowers the count. Even at 0 the bundle stays loaded and in the table.
    if (--found->second.refCount < 0)
        Log::Error("[WebGLBundleCache] BigBug!!! TryDefAssetBundle 释放引用小于0， {0}, {1}", bundleName, found->second.refCount);
}

bool WebGLBundleCache::TryAssetBundleUnloadFalse(const std::string& bundleName) {
    if (!run.isInitialized) return false;
    const auto found = run.abDic.find(bundleName);
    if (found == run.abDic.end()) {
        Log::Error("[WebGLBundleCache] BigBug!!! ReleaseAssetBundle 释放一个不存在的AB, {0}", bundleName);
        return false;
    }
    const AssetBundleItem& item = found->second;
    // Exactly one reference must be left, the caller's own. On success it ends with the entry, so
    // the caller must not release it again; on false the caller still has it. Objects already
    // loaded from the bundle survive.
    if (item.bundleState == AssetBundleState::LoadedAndDontDestroy || !item.assetBundle || item.refCount != 1) return false;
    InternalUnloadAB(found, false);
    return true;
}

// The bundle must not be null, which the callers check. They also exclude held bundles, so
// `totalABSizeInMemPolicy` needs no correction here.
void WebGLBundleCache::InternalUnloadAB(Bundles::iterator bundle, bool unloadAllLoadedObjects) {
    // Remove it from the table first, because objects being destroyed may request bundles.
    const auto unloaded = run.abDic.extract(bundle);
    WebGLProfiles::GetProfile<WebGLABProfile>().OnUnloadAssetBundle(unloaded.key());
    run.totalABMemSize -= unloaded.mapped().size;
    --run.totalAbCount;
    unloaded.mapped().assetBundle->Unload(unloadAllLoadedObjects);
}

void WebGLBundleCache::DelayReleaseAssetBundle(const std::string& bundleName, float cacheTime, bool isOnlyTryUnloadTrue) {
    const std::int32_t size = WebGLAssetBundleManifest::TryGetABSize(bundleName);
    // The reference stays counted until the time is over, so a bundle requested again meanwhile
    // survives the delayed release. The size is stored so that `Update` subtracts the same amount
    // as is added here.
    run.delayReleaseList.push_back({bundleName, Clock::RealTime() + cacheTime, size, isOnlyTryUnloadTrue});
    run.totalDelayUnloadAbMemSize += size;
}

void WebGLBundleCache::Update() {
    const auto isWaiting = [now = Clock::RealTime()](const DelayReleaseItem& item) { return item.unloadTime > now; };
    // Moves the due items behind the waiting ones. At time 10, items for 12, 9 and 10 split into
    // 12, which waits, and 9 and 10, which are due.
    const auto firstDue = std::stable_partition(run.delayReleaseList.begin(), run.delayReleaseList.end(), isWaiting);
    const std::vector<DelayReleaseItem> due(std::make_move_iterator(firstDue),
                                            std::make_move_iterator(run.delayReleaseList.end()));
    // The due items leave the list before anything is unloaded, because objects being destroyed
    // may add new delayed releases to it. The loop below then handles the last added first.
    run.delayReleaseList.erase(firstDue, run.delayReleaseList.end());
    for (auto item = due.rbegin(); item != due.rend(); ++item) {
        run.totalDelayUnloadAbMemSize -= item->size;
        if (!item->isOnlyTryUnloadTrue) {
            ReleaseAssetBundle(item->bundleName);
            continue;
        }
        // This kind of item unloads the bundle only if a single reference is left. With 2, the
        // bundle and its count stay as they are.
        const auto found = run.abDic.find(item->bundleName);
        if (found != run.abDic.end() && found->second.bundleState != AssetBundleState::LoadedAndDontDestroy &&
            found->second.assetBundle && found->second.refCount == 1)
            InternalUnloadAB(found, true);
    }
}

void WebGLBundleCache::OnGameStop() {
    // Empties the cache first, so releases made by objects during the unloading find it
    // uninitialised and return quietly. Counts, holds and pending delays no longer matter here.
    const Run ended = std::exchange(run, {});
    for (const auto& [name, item] : ended.abDic)
        if (item.assetBundle) item.assetBundle->Unload(true);
}

}    // namespace client
