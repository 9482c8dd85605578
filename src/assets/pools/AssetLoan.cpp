/*
 * Keeps a loan at one pool reference at most, however often it is polled. `TryGet` takes the state
 * from `New` through `Waiting` to `Held`, and `Return` ends it by releasing what is held or
 * cancelling what is awaited. Pool calls go through the virtual functions at the end, so that
 * other pools can replace them.
 */
#include "assets/pools/AssetLoan.h"

#include "assets/delivery/resident/WebGLAssetPools.h"

namespace client {

AssetLoanRequest::AssetLoanRequest(WebGLAssetPools& pools, std::string bundleName, std::string assetName,
                                   LoadPriority loadPriority, MemoryTag memoryTag)
    : bundleName(std::move(bundleName)),
      assetName(std::move(assetName)),
      pools(pools),
      loadPriority(loadPriority),
      memoryTag(memoryTag) {}

Ref<Object> AssetLoanRequest::TryGet() {
    // After `Return` the asset is null, so a returned request answers null and asks the pool for
    // nothing.
    if (asset || state == State::Returned) return asset;
    if (state == State::Held && IsOfThisRun()) Release();    // other code has destroyed the asset

    const bool isPaused = isPauseShared && pools.IsRetryPaused(bundleName);
    // The state stays `New` here, so a later `Return` has nothing to cancel.
    if (isPaused && state == State::New && !pools.IsExistsAsset(bundleName, assetName)) return nullptr;
    const bool isRetry = state != State::Waiting || (hasFailed && !isPaused && !retryPause.IsRunning());
    // Set before the call, because `Return` may run inside it. The state is then `Returned`, and
    // the reference that arrives is given back below.
    state = State::Waiting;
    stopCount = pools.GetStopCount();
    const Ref<Object> arrived = Ask(isRetry);
    if (arrived && state == State::Waiting) {
        state = State::Held;
        asset = arrived;
        retryPause = {};
    } else if (arrived) {    // the loan was returned during the call
        Release();
    }
    const bool isFailing = state == State::Waiting && IsLoadFail();
    // Only a new failure or a failed retry starts a pause. Polling an old failure must not, or the
    // pause would never end.
    if (isFailing && (isRetry || !hasFailed)) retryPause.Start();
    hasFailed = isFailing;
    return asset;
}

void AssetLoanRequest::Return() {
    const State old = std::exchange(state, State::Returned);
    asset = nullptr;
    if (!IsOfThisRun()) return;
    if (old == State::Held) Release();
    if (old == State::Waiting && !isLoadKept) Cancel();
}

void AssetLoanRequest::RaisePriority(LoadPriority newLoadPriority) {
    if (newLoadPriority <= loadPriority) return;
    loadPriority = newLoadPriority;
    if (state == State::Waiting) ChangePriority();
}

/// False if the pool has stopped since the request. It has then dropped all requests and references.
bool AssetLoanRequest::IsOfThisRun() const { return stopCount == pools.GetStopCount(); }

Ref<Object> AssetLoanRequest::Ask(bool isRetryDownloadAgain) {
    return pools.TryGetOrLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag);
}
bool AssetLoanRequest::IsLoadFail() const { return pools.IsLoadAssetFail(bundleName, assetName); }
void AssetLoanRequest::ChangePriority() { pools.TryChangeLoadPriority(bundleName, assetName, loadPriority); }
void AssetLoanRequest::Release() { pools.ReleaseAsset(bundleName, assetName); }
void AssetLoanRequest::Cancel() { pools.TryCancleLoadAsset(bundleName, assetName); }

}    // namespace client
