/*
 * Polls a pool for one asset and remembers the outcome in `loadState`. A reference is held only in
 * `LoadSucc`, which is why `Release` gives one back in that state alone.
 */
#include "assets/pools/PooledAsset.h"

#include "assets/delivery/tables/WebGLDatabase.h"
#include "render/kernel/SRPTime.h"

namespace client {

PooledAsset PooledAsset::Find(std::int32_t guidStrId, WebGLAssetPools& assetPools) {
    PooledAsset found;
    found.assetPools = &assetPools;
    WebGLDatabase::GuidToPath(guidStrId, found.abName, found.assetName);
    return found;
}

bool PooledAsset::TryLoad(LoadPriority loadPriority) {
    constexpr float pause = 1;    // seconds: the pool has tried several times by itself
    const float now = SRPTime::GetFrameTime();
    if (loadState == LoadState::LoadSucc || (loadState == LoadState::LoadFail && now < nextTryTime))
        return loadState == LoadState::LoadSucc;
    // The pool tells of a failure until it is asked again.
    const bool hasFailed = loadState == LoadState::Loading && assetPools->IsLoadAssetFail(abName, assetName);
    // A failure found while loading is only recorded in this call, since asking again would clear
    // it before the pause starts.
    if (!hasFailed) {
        loadState = LoadState::Loading;
        asset = assetPools->TryGetOrLoadAsset(abName, assetName, loadPriority, true);
        if (asset) loadState = LoadState::LoadSucc;
    }
    if (!asset && assetPools->IsLoadAssetFail(abName, assetName)) {
        loadState = LoadState::LoadFail;
        // After a failure at 10.0, calls before 11.0 return false without asking the pool; the
        // first one from 11.0 on asks again.
        nextTryTime = now + pause;
    }
    return loadState == LoadState::LoadSucc;
}

void PooledAsset::Release() {
    if (loadState == LoadState::LoadSucc) assetPools->ReleaseAsset(abName, assetName);
    loadState = LoadState::None;
    asset = nullptr;
}

}    // namespace client
