#include "assets/delivery/resident/WebGLAssetPools.h"

#include <algorithm>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/images/UIMinLods.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Clock.h"
#include "engine/ui/graphics/Sprite.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLAssetProfile.h"
#include "profiling/assets/WebGLLoadProfile.h"

namespace client {

/// State that ends with the game.
struct WebGLAssetPools::Run {
    bool isUseBudgetLimit = true;
    std::int32_t totalPoolLoadAssetTimes = 0;
    std::int64_t totalPoolLoadAssetSize = 0;
    int curTotalPoolsLoadCountInFrame = 0;
};

/// State that outlives a restart.
struct WebGLAssetPools::Lasting {
    std::vector<WebGLAssetPools*> allPools;
};

WebGLAssetPools::Run WebGLAssetPools::run;
WebGLAssetPools::Lasting WebGLAssetPools::lasting;
bool& WebGLAssetPools::isUseBudgetLimit = run.isUseBudgetLimit;
const std::int32_t& WebGLAssetPools::totalPoolLoadAssetTimes = run.totalPoolLoadAssetTimes;
const std::int64_t& WebGLAssetPools::totalPoolLoadAssetSize = run.totalPoolLoadAssetSize;

/// A bundle that must be loaded before another one can be used.
struct WebGLAssetPools::DepAbItem {
    explicit DepAbItem(std::string name) : bundleName(std::move(name)) {}
    DepAbItem(const DepAbItem&) = delete;
    ~DepAbItem() {
        if (loadState == LoadState::LoadSucc) WebGLBundleCache::ReleaseAssetBundle(bundleName);
    }

    const std::string bundleName;
    LoadState loadState = LoadState::WaitLoad;    // with `LoadSucc`, it holds a reference in the bundle cache
};

struct WebGLAssetPools::AssetBundleItem : DepAbItem, QueueLink<AssetBundleItem>, std::enable_shared_from_this<AssetBundleItem> {
    using DepAbItem::DepAbItem;

    LoadState UpdateDownloadDepABs();

    Ref<AssetBundle> assetBundle;    // null after the file has been unloaded
    LoadPriority loadPriority = LoadPriority::Steal;
    std::vector<std::shared_ptr<DepAbItem>> depAbItems;
    std::unordered_map<std::string, std::shared_ptr<AssetItem>> assets;
    int loadedAssetCount = 0, failedAssetCount = 0;
    float lastLoadAssetEndTime = 0;
    int downloadRetryCount = 0;
    int reqSuccFrame = 0;
};

struct WebGLAssetPools::AssetItem : QueueLink<AssetItem>, std::enable_shared_from_this<AssetItem> {
    bool IsWaiting() const { return loadState == LoadState::WaitLoad || loadState == LoadState::Loading; }

    std::weak_ptr<AssetBundleItem> ownABItem;
    std::string bundleName, assetName;
    Ref<Object> asset;
    std::shared_ptr<AssetRequest> assetBundleRequest;
    LoadState loadState = LoadState::WaitLoad;
    LoadPriority loadPriority = LoadPriority::Steal;
    MemoryTag memoryTag = MemoryTag::Defualt;
    AssetUnloadPolicy unloadPolicy = AssetUnloadPolicy::Normal;
    bool isAsyncLoad = false;
    bool isLoadTemplateLod = false;    // waits for its low-resolution images
    int refCount = 0;
    LifeTime lifeTime;
    std::int32_t mem = 0;
    int reqFrame = 0;
};

WebGLAssetPools::WebGLAssetPools() { lasting.allPools.push_back(this); }
WebGLAssetPools::~WebGLAssetPools() { std::erase(lasting.allPools, this); }

void WebGLAssetPools::Initialize(const TypeInfo& type, const Setting& newSetting) {
    constexpr LifeTime::Seconds seconds[] = {{180, 320, 640, 1000}, {120, 180, 240, 300}, {60, 120, 180, 240}};
    assetType = &type;
    setting = newSetting;
    lifeTimes = seconds[static_cast<std::size_t>(WebGLMemory::memoryCapacity)];
    WebGLBaseRes::SetAssetPolicyChangeAction(
        [this](const std::string& bundleName, const std::string& assetName, AssetUnloadPolicy policy) {
            if (AssetItem* item = Find(bundleName, assetName)) item->unloadPolicy = policy;
        });
}

void WebGLAssetPools::Destroy() {
    assetType = nullptr;
    ++stopCount;
    assetCount = assetSize = curTotalLoadCount = 0;
    retryPauses.clear();
    const auto dropped = std::exchange(abDic, {});
    // Remove the records from their queues: an iteration in progress may keep one of them alive.
    for (const auto& [name, bundle] : dropped) {
        bundle->LeaveQueue();
        for (const auto& [assetName, item] : bundle->assets) item->LeaveQueue();
    }
}

void WebGLAssetPools::ClearInEveryFrame() { run.curTotalPoolsLoadCountInFrame = 0; }
void WebGLAssetPools::DestroyGlobalPoolData() { run = {}; }

LimitCountGroup WebGLAssetPools::GroupOf(LoadPriority loadPriority) {
    if (loadPriority <= LoadPriority::Steal) return LimitCountGroup::Steal;
    if (loadPriority <= LoadPriority::Low) return LimitCountGroup::Low;
    if (WebGLGameEngineEvent::isInFullScreenView)
        return loadPriority <= LoadPriority::SceneActorHigh ? LimitCountGroup::Low
               : loadPriority <= LoadPriority::High         ? LimitCountGroup::High
                                                            : LimitCountGroup::Sync;
    return loadPriority <= LoadPriority::ActorAnimationClip ? LimitCountGroup::Middle
           : loadPriority <= LoadPriority::RenderSync       ? LimitCountGroup::High
                                                            : LimitCountGroup::Sync;
}

void WebGLAssetPools::Update() {
    if (!assetType) return;
    UpdateUnloadAssets();
    UpdateUnloadABs();
    for (const LoadPriority priority : mostUrgentFirst) UpdateDownload(priority);
    curTotalLoadCount = 0;
    for (const LoadPriority priority : mostUrgentFirst) UpdateLoadAsset(priority);
    UpdateRetryReqDownload();
}

// Requests.

WebGLAssetPools::AssetItem* WebGLAssetPools::Find(const std::string& bundleName, const std::string& assetName) const {
    const auto bundle = abDic.find(bundleName);
    if (bundle == abDic.end()) return nullptr;
    const auto item = bundle->second->assets.find(assetName);
    return item == bundle->second->assets.end() ? nullptr : item->second.get();
}

Ref<Object> WebGLAssetPools::DetectionAsset(const std::string& bundleName, const std::string& assetName) const {
    const AssetItem* item = Find(bundleName, assetName);
    return item ? item->asset : nullptr;
}

bool WebGLAssetPools::IsLoadAssetFail(const std::string& bundleName, const std::string& assetName) const {
    const AssetItem* item = Find(bundleName, assetName);
    return item && (item->loadState == LoadState::LoadFail || item->ownABItem.lock()->loadState == LoadState::LoadFail);
}

bool WebGLAssetPools::IsRetryPaused(const std::string& bundleName) const {
    const auto pause = retryPauses.find(bundleName);
    return pause != retryPauses.end() && pause->second.IsRunning();
}

Ref<Object> WebGLAssetPools::TryGetAsset(const std::string& bundleName, const std::string& assetName) {
    AssetItem* item = Find(bundleName, assetName);
    return item && item->asset ? Take(*item) : nullptr;
}

Ref<Object> WebGLAssetPools::Take(AssetItem& item) {
    ++item.refCount;
    item.LeaveQueue();
    item.lifeTime.OnUse(lifeTimes);
    WebGLProfiles::GetProfile<WebGLAssetProfile>().OnUseAsset(item.bundleName, item.assetName);
    return item.asset;
}

void WebGLAssetPools::ReleaseAsset(const std::string& bundleName, const std::string& assetName) {
    AssetItem* item = Find(bundleName, assetName);
    if (!item || (!item->asset && item->refCount == 0)) return;
    if (item->refCount == 0) {
        Log::Error("[WebGLAssetPools] BigBug!!! {0} {1}，引用小于0", bundleName, assetName);
        return;
    }
    if (--item->refCount > 0 || item->IsWaiting()) return;
    item->lifeTime.OnUnused();
    waitUnloadAssetList.Add(*item);
}

Ref<Object> WebGLAssetPools::TryGetOrLoadAsset(const std::string& bundleName, const std::string& assetName,
                                               LoadPriority loadPriority, bool isRetryDownloadAgain, MemoryTag memoryTag) {
    AssetItem* item = Find(bundleName, assetName);
    if (!item || !item->asset)
        return TryLoadAsset(bundleName, assetName, loadPriority, isRetryDownloadAgain, memoryTag)
                   ? TryGetAsset(bundleName, assetName)
                   : nullptr;
    if (item->memoryTag != memoryTag) {
        WebGLMemory::DecMemoryTagSize(item->memoryTag, item->mem, assetName);
        WebGLMemory::IncMemoryTagSize(memoryTag, item->mem, assetName);
        item->memoryTag = memoryTag;
    }
    return Take(*item);
}

/// The record of an asset that is requested for the first time.
std::shared_ptr<WebGLAssetPools::AssetItem> WebGLAssetPools::CreateItem(const std::shared_ptr<AssetBundleItem>& bundle,
                                                                        const std::string& assetName, LoadPriority loadPriority,
                                                                        MemoryTag memoryTag) const {
    const std::string& bundleName = bundle->bundleName;
    const bool isTemplate = assetType->Is(TypeOf<SceneObject>()), isKept = WebGLBundleCache::IsBundleDontDestory(bundleName);
    const auto item = std::make_shared<AssetItem>();
    item->ownABItem = bundle;
    item->bundleName = bundleName;
    item->assetName = assetName;
    item->memoryTag = memoryTag;
    item->unloadPolicy = WebGLBaseRes::GetAssetUnloadPolicy(bundleName, assetName);
    item->isAsyncLoad = !isKept && (loadPriority == LoadPriority::Steal || (isTemplate && loadPriority <= LoadPriority::Normal));
    item->isLoadTemplateLod =
        !isKept && isTemplate && loadPriority != LoadPriority::LogicSync && UILods::IsNeedLoadTemplateLod(bundleName, assetName);
    item->reqFrame = Clock::FrameCount();
    WebGLProfiles::GetProfile<WebGLLoadProfile>().OnLoadStart(bundleName, assetName, loadPriority, item->isAsyncLoad);
    return item;
}

bool WebGLAssetPools::TryLoadAsset(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                                   bool isRetryDownloadAgain, MemoryTag memoryTag) {
    if (!assetType || bundleName.empty() || assetName.empty() || IsExistsAsset(bundleName, assetName)) return false;

    std::shared_ptr<AssetBundleItem>& place = abDic[bundleName];
    const bool isNewBundle = !place;
    if (isNewBundle) place = std::make_shared<AssetBundleItem>(bundleName);
    const std::shared_ptr<AssetBundleItem> bundle = place;

    std::shared_ptr<AssetItem>& item = bundle->assets[assetName];
    const bool isNewAsset = !item;
    if (isNewAsset) item = CreateItem(bundle, assetName, loadPriority, memoryTag);
    const bool isLost = item->loadState == LoadState::LoadSucc;    // other code has destroyed the asset
    if (isLost) Count(*item, -1);
    if (isNewAsset || isLost) {
        item->loadState = LoadState::WaitLoad;
        item->loadPriority = loadPriority;
        if (bundle->loadState != LoadState::LoadFail) waitLoadLists[loadPriority].Add(*item);    // else queued by the retry
    }
    const bool isBundleNeeded = isNewBundle || (bundle->loadState == LoadState::LoadSuccButUnloadFlase && item->IsWaiting()) ||
                                (bundle->loadState == LoadState::LoadFail && isRetryDownloadAgain);
    if (isBundleNeeded) {
        const bool isRetry = bundle->loadState == LoadState::LoadFail;    // with other requests waiting for it
        WaitForDownload(*bundle, isRetry ? std::max(loadPriority, bundle->loadPriority) : loadPriority);
    }
    TryChangeLoadPriority(bundleName, assetName, loadPriority);

    const bool isQueued = isNewAsset || isLost || isBundleNeeded;
    if (isQueued && item->isLoadTemplateLod) UILods::TryLoadTemplateLod(bundleName, assetName, loadPriority);
    if (loadPriority < LoadPriority::RenderSync) return isQueued;
    UpdateDownload(loadPriority);
    UpdateLoadAsset(loadPriority);
    return true;
}

void WebGLAssetPools::TryChangeLoadPriority(const std::string& bundleName, const std::string& assetName,
                                            LoadPriority newLoadPriority) {
    AssetItem* item = Find(bundleName, assetName);
    if (!item) return;
    AssetBundleItem& bundle = *item->ownABItem.lock();
    if (bundle.loadPriority < newLoadPriority && bundle.depAbItems.empty()) {
        if (bundle.loadState == LoadState::Loading) WebGLLoadUtility::TryChangeDownloadPriority(bundleName, newLoadPriority);
        if (bundle.loadState == LoadState::WaitLoad) {
            bundle.loadPriority = newLoadPriority;
            waitDownloadList[newLoadPriority].Add(bundle);
        }
    }
    if (item->loadPriority >= newLoadPriority || !item->IsWaiting()) return;
    item->loadPriority = newLoadPriority;
    if (newLoadPriority > LoadPriority::High) item->isAsyncLoad = false;
    if (item->IsQueued()) waitLoadLists[newLoadPriority].Add(*item);
    WebGLProfiles::GetProfile<WebGLLoadProfile>().ChangeLoadPriority(bundleName, assetName, newLoadPriority);
}

void WebGLAssetPools::TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName) {
    AssetItem* item = Find(bundleName, assetName);
    if (item && item->IsWaiting() && !item->isAsyncLoad) Remove(*item);
}

/// Removes the bundle, too, if this was its last asset. But while dependencies of the bundle are being downloaded, it stays until
/// they have arrived.
void WebGLAssetPools::Remove(AssetItem& item) {
    const std::shared_ptr<AssetItem> removed = item.shared_from_this();
    const std::shared_ptr<AssetBundleItem> bundle = item.ownABItem.lock();
    item.LeaveQueue();
    if (item.loadState == LoadState::LoadFail) --bundle->failedAssetCount;
    bundle->assets.erase(removed->assetName);
    const bool isOnItsWay = bundle->loadState == LoadState::WaitLoad || bundle->loadState == LoadState::Loading;
    if (!bundle->assets.empty() || (isOnItsWay && !bundle->depAbItems.empty())) return;
    // `Unknown` is shared by several requesters, and cancelling would end their downloads, too.
    if (bundle->loadState == LoadState::Loading && setting.loadRequester != LoadRequester::Unknown)
        WebGLLoadUtility::CancleDownload(bundle->bundleName, setting.loadRequester);
    bundle->LeaveQueue();
    abDic.erase(bundle->bundleName);
}

// Bundles.

void WebGLAssetPools::WaitForDownload(AssetBundleItem& bundle, LoadPriority loadPriority) {
    if (bundle.depAbItems.empty())
        for (const std::string& name : WebGLAssetBundleManifest::GetABDepList(bundle.bundleName))
            bundle.depAbItems.push_back(std::make_shared<DepAbItem>(name));
    bundle.loadState = LoadState::WaitLoad;
    bundle.loadPriority = loadPriority;
    waitDownloadList[loadPriority].Add(bundle);
    for (const auto& [name, item] : bundle.assets)
        if (item->IsWaiting() && !item->IsQueued()) waitLoadLists[item->loadPriority].Add(*item);
}

/// Returns `LoadSucc` when all dependencies are loaded, and `LoadFail` when all have ended but some have failed.
WebGLAssetPools::LoadState WebGLAssetPools::AssetBundleItem::UpdateDownloadDepABs() {
    for (std::size_t i = 0; i < depAbItems.size(); ++i) {
        const std::shared_ptr<DepAbItem> dependency = depAbItems[i];
        if (dependency->loadState != LoadState::WaitLoad) continue;
        dependency->loadState = LoadState::Loading;
        const auto onDone = [name = dependency->bundleName, weak = std::weak_ptr(dependency)](AssetBundle* file, LoadResult) {
            if (const auto waiting = weak.lock())
                waiting->loadState = file ? LoadState::LoadSucc : LoadState::LoadFail;
            else if (file)
                WebGLBundleCache::ReleaseAssetBundle(name);
        };
        WebGLLoadUtility::DownloadAssetBundle(dependency->bundleName, onDone, loadPriority, LoadRequester::Dependence);
    }
    LoadState all = LoadState::LoadSucc;
    for (const auto& dependency : depAbItems) {
        if (dependency->loadState == LoadState::Loading) return LoadState::Loading;
        if (dependency->loadState == LoadState::LoadFail) all = LoadState::LoadFail;
    }
    return all;
}

/// Serves the queue in order: a bundle holds up the ones behind it until its dependencies have been loaded.
void WebGLAssetPools::UpdateDownload(LoadPriority loadPriority) {
    WalkableQueue<AssetBundleItem>& queue = waitDownloadList[loadPriority];
    while (queue.First()) {
        const std::shared_ptr<AssetBundleItem> bundle = queue.First()->shared_from_this();
        const LoadState dependencies = bundle->UpdateDownloadDepABs();
        if (dependencies == LoadState::Loading) return;
        bundle->LeaveQueue();
        if (dependencies == LoadState::LoadFail)
            OnDownloadAssetBundleFail(*bundle, false);
        else if (const Ref<AssetBundle> file = WebGLBundleCache::GetAssetBundle(bundle->bundleName))
            OnDownloadAssetBundleSucc(*bundle, file);
        else
            InternalDownload(bundle);
    }
}

void WebGLAssetPools::InternalDownload(const std::shared_ptr<AssetBundleItem>& bundle) {
    bundle->loadState = LoadState::Loading;
    const auto onDone = [this, name = bundle->bundleName, weak = std::weak_ptr(bundle)](AssetBundle* file, LoadResult result) {
        const std::shared_ptr<AssetBundleItem> waiting = weak.lock();
        if (!waiting) {    // cancelled, or the game has stopped
            if (file) WebGLBundleCache::ReleaseAssetBundle(name);
        } else if (file) {
            OnDownloadAssetBundleSucc(*waiting, file);
        } else {
            if (result == LoadResult::NotExists)
                WebGLLogs::LogError(WebGLLogType::Error_One,
                                    Format("[WebGLAssetPools] InternalDownload, 资源不在manifest中 {0}", name));
            OnDownloadAssetBundleFail(*waiting, result == LoadResult::BadError);
        }
    };
    WebGLLoadUtility::DownloadAssetBundle(bundle->bundleName, onDone, bundle->loadPriority, setting.loadRequester);
}

void WebGLAssetPools::OnDownloadAssetBundleSucc(AssetBundleItem& bundle, const Ref<AssetBundle>& file) {
    bundle.assetBundle = file;
    bundle.loadState = LoadState::LoadSucc;
    retryPauses.erase(bundle.bundleName);
    bundle.downloadRetryCount = 0;
    bundle.reqSuccFrame = Clock::FrameCount();
    if (bundle.assets.empty())
        abDic.erase(bundle.bundleName);    // all requests were cancelled
    else if (bundle.loadPriority > LoadPriority::High)
        UpdateLoadAsset(bundle.loadPriority);
}

void WebGLAssetPools::OnDownloadAssetBundleFail(AssetBundleItem& bundle, bool isRetried) {
    constexpr int maxDownloadRetryCount = 30;
    bundle.loadState = LoadState::LoadFail;
    retryPauses[bundle.bundleName].Start();
    if (bundle.assets.empty()) {
        abDic.erase(bundle.bundleName);
        return;
    }
    for (const auto& [name, item] : bundle.assets)
        if (item->IsWaiting()) item->LeaveQueue();    // until the bundle is requested again
    if (isRetried && bundle.downloadRetryCount < maxDownloadRetryCount) {
        ++bundle.downloadRetryCount;
        downloadFailList.Add(bundle);
        return;
    }
    bundle.depAbItems.clear();
    if (!isRetried || bundle.downloadRetryCount > maxDownloadRetryCount) return;    // already logged, or not retried at all
    Log::Error("[WebGLAssetPools] UpdateDownloading 下载失败 {0} {1}", bundle.bundleName, bundle.downloadRetryCount);
    ++bundle.downloadRetryCount;
}

void WebGLAssetPools::UpdateRetryReqDownload() {
    for (AssetBundleItem& bundle : downloadFailList)
        if (!IsRetryPaused(bundle.bundleName)) WaitForDownload(bundle, bundle.loadPriority);
}

// Assets.

void WebGLAssetPools::UpdateLoadAsset(LoadPriority loadPriority) {
    constexpr int maxTotalPoolsLoadCountInFrame = 20;
    const LimitCountGroup group = GroupOf(loadPriority);
    int loadCount = 0;
    for (AssetItem& waiting : waitLoadLists[loadPriority]) {
        const bool isLimited = run.isUseBudgetLimit && loadPriority <= LoadPriority::UIRenderSync;
        if (isLimited && (run.curTotalPoolsLoadCountInFrame >= maxTotalPoolsLoadCountInFrame ||
                          curTotalLoadCount >= setting.maxTotalLoadCountInFrame ||
                          loadCount >= setting.maxLoadCountInFrames[static_cast<std::size_t>(group)]))
            return;
        const std::shared_ptr<AssetItem> item = waiting.shared_from_this();
        const std::shared_ptr<AssetBundleItem> bundle = item->ownABItem.lock();
        if (!bundle->assetBundle) continue;
        if (item->loadState == LoadState::WaitLoad) {
            item->loadState = LoadState::Loading;
            ++loadCount;
            ++curTotalLoadCount;
            ++run.curTotalPoolsLoadCountInFrame;
        }
        // Returning here also holds up the assets behind it, so that screens open in their order.
        if (item->isLoadTemplateLod && !UIMinLods::isUse && !UILods::IsTemplateLodLoadComplete(item->bundleName, item->assetName))
            return;
        if (item->isAsyncLoad) {
            if (!item->assetBundleRequest) item->assetBundleRequest = bundle->assetBundle->LoadLater(item->assetName, *assetType);
            if (!item->assetBundleRequest->isDone) continue;
        }
        FinishLoad(*item, *bundle);
    }
}

void WebGLAssetPools::FinishLoad(AssetItem& item, AssetBundleItem& bundle) {
    const Ref<AssetBundle> file = bundle.assetBundle;
    const std::shared_ptr<AssetRequest> request = std::exchange(item.assetBundleRequest, nullptr);
    const Ref<Object> asset = request && request->isDone ? request->asset : file->Load(item.assetName, *assetType);
    // Loading runs callbacks. One of them may have cancelled or finished this request, or stopped the game.
    if (!item.IsWaiting() || !item.IsQueued()) return;
    item.asset = asset;
    item.loadState = asset ? LoadState::LoadSucc : LoadState::LoadFail;
    item.lifeTime.OnUnused();
    if (item.refCount == 0)
        waitUnloadAssetList.Add(item);    // until it is requested
    else
        item.LeaveQueue();
    bundle.lastLoadAssetEndTime = Clock::RealTime();
    if (!asset) {
        ++bundle.failedAssetCount;
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            Format("[WebGLAssetPools] UpdateLoadAsset 加载失败 {0}, {1}, {2}, {3}", item.bundleName,
                                   item.assetName, file ? file->name : "", assetType->name));
        TryUnloadFile(bundle);
        return;
    }

    item.mem = WebGLMemory::CalcAssetMemSize(asset.Get());
    Count(item, 1);
    const int count = WebGLAssetBundleManifest::GetABAssetCount(item.bundleName);
    if (bundle.loadedAssetCount > count)
        Log::Error("[WebGLAssetPools] BigBug!!!, UpdateLoadAsset 加载的Asset数量超出记录的大小 {0}, {1}, {2}, {3}",
                   item.bundleName, item.assetName, bundle.loadedAssetCount, count);
    totalLoadAssetSize += item.mem;
    run.totalPoolLoadAssetSize += item.mem;
    ++run.totalPoolLoadAssetTimes;
    const int downloadFrames = std::max(0, bundle.reqSuccFrame - item.reqFrame);
    WebGLProfiles::GetProfile<WebGLAssetProfile>().OnLoadAsset(item.bundleName, item.assetName, asset.Get(), item.mem);
    WebGLProfiles::GetProfile<WebGLLoadProfile>().OnLoadComplete(item.bundleName, item.assetName, downloadFrames,
                                                                 Clock::FrameCount() - downloadFrames - item.reqFrame);

    if (auto* loadedTemplate = As<SceneObject>(asset.Get()))
        WebGLBaseRes::TryChangeDestroyPolicy(item.assetName, *loadedTemplate);
    if (setting.assetPool) setting.assetPool->OnLoadAsset(item.bundleName, item.assetName, file, *asset);
    TryUnloadFile(bundle);
}

/// Adds a loaded asset to all totals, or subtracts it.
void WebGLAssetPools::Count(const AssetItem& item, int sign) {
    item.ownABItem.lock()->loadedAssetCount += sign;
    assetCount += sign;
    assetSize += sign * item.mem;
    WebGLMemory::graphicMem += sign * item.mem;
    WebGLMemory::IncMemoryTagSize(item.memoryTag, sign * item.mem, item.assetName);
}

// Unloading.

void WebGLAssetPools::UpdateUnloadAssets() {
    constexpr int budget = 20, costOfUnloading = 10;
    constexpr float shortestTime = 30;         // under any memory pressure, as assets used recently are often needed again
    constexpr float timeWhenTagIsFull = 60;    // if the assets with this memory tag take too much memory
    if (!WebGLMemory::IsNeedUnloadAsset(AssetUnloadPolicy::Normal)) return;
    for (int cost = 0; cost <= budget; ++cost) {
        AssetItem* item = unloadAssetIter.Next();
        if (!item) return;
        const float time = item->lifeTime.GetUnusedTime();
        const bool isOver = item->lifeTime.GetRest(lifeTimes) <= WebGLMemory::curKillLessHpPercent ||
                            (time >= timeWhenTagIsFull && WebGLMemory::IsMemoryTagWarming(item->memoryTag));
        if (time < shortestTime || !isOver || !WebGLMemory::IsNeedUnloadAsset(item->unloadPolicy)) continue;
        UnloadAsset(*item->shared_from_this());
        cost += costOfUnloading;
    }
}

void WebGLAssetPools::UnloadAsset(AssetItem& item) {
    const std::shared_ptr<AssetBundleItem> bundle = item.ownABItem.lock();
    if (item.loadState == LoadState::LoadSucc) {
        if (!item.asset)
            Log::Error("[WebGLAssetPools] BigBug!!!, UpdateUnloadAsset, 资源已被其他地方释放或者加载失败？: {0} {1} {2}",
                       item.bundleName, waitUnloadAssetList.Count(), item.assetName);
        else if (setting.assetPool)
            setting.assetPool->OnUnloadAsset(item.bundleName, item.assetName, *item.asset);
        if (!item.IsQueued()) return;    // the callback has requested it again
        Count(item, -1);
        WebGLProfiles::GetProfile<WebGLAssetProfile>().OnUnloadAsset(item.bundleName, item.assetName);
    }
    // Code that uses the asset without a reference from this pool keeps it alive. Otherwise it is freed, a sprite with its
    // texture.
    Object* const asset = item.asset.Get();
    item.asset = nullptr;
    Remove(item);
    if (!bundle->assetBundle) return;
    bundle->assetBundle->DropUnused();
    auto* sprite = As<Sprite>(asset);
    if (!sprite || sprite->GetLife()->references > 0) return;
    sprite->texture = nullptr;
    bundle->assetBundle->DropUnused();
}

void WebGLAssetPools::UpdateUnloadABs() {
    constexpr int budget = 5;
    for (int i = 0; i < budget; ++i) {
        AssetBundleItem* bundle = unloadABIter.Next();
        if (!bundle) return;
        TryUnloadFile(*bundle->shared_from_this());
    }
}

/// Unloads the bundle's file but keeps its assets, if nothing else will be loaded from it and it has no other holders.
void WebGLAssetPools::TryUnloadFile(AssetBundleItem& bundle) {
    constexpr float longestPause = 60;    // seconds between two loads, on devices with little memory
    const int count = WebGLAssetBundleManifest::GetABAssetCount(bundle.bundleName);
    const bool isComplete = count > 0 && bundle.loadedAssetCount >= count;
    const bool isIdle = bundle.loadedAssetCount + bundle.failedAssetCount == static_cast<int>(bundle.assets.size());
    const bool isMemoryLow = WebGLMemory::memoryCapacity == MemoryCapacity::Low;
    if (bundle.loadState != LoadState::LoadSucc || !bundle.depAbItems.empty() || !isIdle || !(isComplete || isMemoryLow)) {
        bundle.LeaveQueue();
        return;
    }
    if (!bundle.IsQueued()) waitUnloadABList.Add(bundle);
    if (!isComplete && Clock::RealTime() - bundle.lastLoadAssetEndTime < longestPause) return;
    if (!WebGLBundleCache::TryAssetBundleUnloadFalse(bundle.bundleName)) return;
    bundle.LeaveQueue();
    bundle.assetBundle = nullptr;
    bundle.loadState = LoadState::LoadSuccButUnloadFlase;
}

// Statistics.

int WebGLAssetPools::GetTotalPoolWaitDownloadCount() {
    int count = 0;
    for (const WebGLAssetPools* pools : lasting.allPools) count += pools->waitDownloadList.Count();
    return count;
}

int WebGLAssetPools::GetTotalPoolWaitLoadCount() {
    int count = 0;
    for (const WebGLAssetPools* pools : lasting.allPools) count += pools->waitLoadLists.Count();
    return count;
}

int WebGLAssetPools::GetTotalAssetMemPolicyCount() {
    int count = 0;
    for (const WebGLAssetPools* pools : lasting.allPools)
        for (const auto& [name, bundle] : pools->abDic)
            for (const auto& [assetName, item] : bundle->assets)
                if (item->asset && item->unloadPolicy != AssetUnloadPolicy::Normal) ++count;
    return count;
}

}    // namespace client
