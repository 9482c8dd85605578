#include "scene/light/LowFirstAssets.h"

#include <algorithm>

namespace client {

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
    for (Asset& item : CurrentList()) {
        // A map waits for its small assets, but not for those that fail.
        const bool hadFailed = item.loan.HasFailed();
        isComplete &= !(isUseLod && hadFailed) && item.loan.TryGet();
        if (!hadFailed && item.loan.HasFailed()) OnFail(item);
        isOnItsWay |= !item.loan.Get() && !item.loan.HasFailed();
    }
    // The full assets replace the small ones only when all are loaded.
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
    // While the full assets are loading, the small ones are in use.
    Apply(loadState == LoadState::LoadSucc ? CurrentList() : loadLodAssetList);
}

void LowFirstAssets::Release() {
    loadCompleteCallback = nullptr;
    isUseLod = isApplied = false;
    loadState = LoadState::None;
    loadAssetList.clear();
    loadLodAssetList.clear();
}

}    // namespace client
