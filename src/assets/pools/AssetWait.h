#pragma once

#include <memory>
#include <string>
#include <vector>

#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/delivery/resident/WebGLAssetPools.h"

namespace client {

/// A request that waits for an asset and then, if `isPreloadAttach` is set, for all that a template's components will fetch.
///     struct Request : AssetWait<Request> { bool IsRetryWanted() const { return true; } };
/// It stands in a queue until it has come to its end; `UpdateWaits` moves it on.
template <class Request>
struct AssetWait : QueueLink<Request>, std::enable_shared_from_this<Request> {
    enum class Step { Asked, Loading, Failed, PreLoading, Loaded };
    /// One reference of the pool, to be given back.
    bool HasAsset() const { return step > Step::Failed; }

    WebGLAssetPools* pools = nullptr;
    std::string bundleName, assetName;
    Ref<Object> asset;
    LoadPriority loadPriority = LoadPriority::Steal;
    bool isPreloadAttach = false;
    Step step = Step::Asked;
};

/// One pass over a queue. `onEnd` gets each request that is `Loaded` or has `Failed`, and takes it out of the queue.
template <class Request, class Call>
void UpdateWaits(WalkableQueue<Request>& waits, int keepAliveTime, Call onEnd) {
    using Step = typename Request::Step;
    std::vector<std::shared_ptr<Request>> preloads;
    for (Request& waiting : waits) {
        const std::shared_ptr<Request> request = waiting.shared_from_this();
        if (request->step == Step::PreLoading) continue;
        if (request->step == Step::Loading && request->pools->IsLoadAssetFail(request->bundleName, request->assetName))
            request->step = Step::Failed;
        if (request->step < Step::Failed) {
            const bool isRetryDownloadAgain = request->IsRetryWanted();
            request->step = Step::Loading;
            const Ref<Object> asset = request->pools->TryGetOrLoadAsset(request->bundleName, request->assetName,
                                                                        request->loadPriority, isRetryDownloadAgain);
            if (!asset) continue;
            if (!request->IsQueued()) {    // released in that call
                request->pools->ReleaseAsset(request->bundleName, request->assetName);
                continue;
            }
            request->asset = asset;
            request->step = request->isPreloadAttach ? Step::PreLoading : Step::Loaded;
            if (request->isPreloadAttach) {
                preloads.push_back(request);
                continue;
            }
        }
        onEnd(*request);
    }
    for (const std::shared_ptr<Request>& request : preloads) {
        const auto onDone = [weak = std::weak_ptr(request)] {
            const std::shared_ptr<Request> loaded = weak.lock();
            if (loaded && loaded->step == Step::PreLoading) loaded->step = Step::Loaded;    // it ends in the next pass
        };
        WebGLPreLoad::LoadAttachAsset(As<SceneObject>(request->asset.Get()), onDone, request->loadPriority, keepAliveTime);
    }
}

}    // namespace client
