#include "scene/light/LowFirstAssets.h"

#include <algorithm>

namespace client {

PooledAsset* LowFirstAssets::Add(Assets& assets, std::int32_t guidStrId, WebGLAssetPools& assetPools) {
    PooledAsset found = PooledAsset::Find(guidStrId, assetPools);
    return found.assetName.empty() ? nullptr : &assets.emplace_back(std::move(found));
}

void LowFirstAssets::Skip(const CompleteCallback& complete, bool ok) {
    isUseLod = true;
    loadState = LoadState::LoadSucc;
    complete(ok);
}

void LowFirstAssets::Start(bool isUseLodPass, const CompleteCallback& complete) {
    isUseLod = isUseLodPass;
    loadCompleteCallback = complete;
    loadState = LoadState::WaitLoad;
    Update();
}

void LowFirstAssets::Update() {
    if (loadState != LoadState::WaitLoad && loadState != LoadState::Loading) return;
    loadState = LoadState::Loading;
    bool isComplete = true, isOnItsWay = false;
    for (PooledAsset& item : CurrentList()) {
        // A map waits for its small assets, but not for one that fails.
        const bool hadFailed = item.loadState == PooledAsset::LoadState::LoadFail;
        isComplete &= !(isUseLod && hadFailed) && item.TryLoad(isUseLod ? LoadPriority::WxSync : LoadPriority::High);
        if (!hadFailed && item.loadState == PooledAsset::LoadState::LoadFail) OnFail(item);
        isOnItsWay |= item.loadState == PooledAsset::LoadState::Loading;
    }
    // Full ones replace them together or not at all.
    if (isComplete || (isUseLod && !isOnItsWay)) Finish(isComplete);
}

void LowFirstAssets::EndWait() {
    if (isUseLod && (loadState == LoadState::WaitLoad || loadState == LoadState::Loading)) Finish(false);
}

void LowFirstAssets::Finish(bool ok) {
    loadState = LoadState::LoadSucc;
    isApplied = true;
    Apply(CurrentList());
    std::exchange(loadCompleteCallback, nullptr)(ok);
}

void LowFirstAssets::Reapply() {
    if (!isApplied) return;
    // While the full ones are on their way, the small ones show.
    Apply(loadState == LoadState::LoadSucc ? CurrentList() : loadLodAssetList);
}

void LowFirstAssets::Release() {
    loadCompleteCallback = nullptr;
    isUseLod = isApplied = false;
    loadState = LoadState::None;
    for (Assets* assets : {&loadAssetList, &loadLodAssetList}) {
        for (PooledAsset& item : *assets) item.Release();
        assets->clear();
    }
}

}    // namespace client
