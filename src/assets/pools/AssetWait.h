#pragma once

#include <memory>
#include <string>
#include <vector>

#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/delivery/resident/WebGLAssetPools.h"

namespace client {

/// A request that waits for an asset and then, with `isPreloadAttach`, for all assets that a template's components will load.
///     struct Request : AssetWait<Request> { bool IsRetryWanted() const { return true; } };
/// It is in a queue until it has ended; `UpdateWaits` processes it.
template <class Request>
struct AssetWait : QueueLink<Request>, std::enable_shared_from_this<Request> {
    enum class Step { Asked, Loading, Failed, PreLoading, Loaded };
    /// Whether the request holds a reference to the asset, which must be released.
    bool HasAsset() const { return step > Step::Failed; }

    WebGLAssetPools* pools = nullptr;
    std::string bundleName, assetName;
    Ref<Object> asset;
    LoadPriority loadPriority = LoadPriority::Steal;
    bool isPreloadAttach = false;
    Step step = Step::Asked;
};

/// Processes all requests of a queue. `onEnd` is called for each one that is `Loaded` or `Failed`, and must remove it from the
/// queue.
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
            if (!request->IsQueued()) {    // released during the call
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
            if (loaded && loaded->step == Step::PreLoading) loaded->step = Step::Loaded;    // `onEnd` follows in the next pass
        };
        WebGLPreLoad::LoadAttachAsset(As<SceneObject>(request->asset.Get()), onDone, request->loadPriority, keepAliveTime);
    }
}

}    // namespace client
