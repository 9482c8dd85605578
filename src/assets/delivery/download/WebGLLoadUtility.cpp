#include "assets/delivery/download/WebGLLoadUtility.h"

#include <algorithm>
#include <array>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/download/Attempts.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {
namespace {

constexpr int groupCount = static_cast<int>(LimitCountGroup::Max);
constexpr std::int32_t maxRetryCount = 15;
constexpr std::int32_t triesBeforeSwitch = maxRetryCount / 2;    // to the other update URL
constexpr int maxDownloadingCount = 20;                          // if scripts don't change the speed ratio
// Several parts of the client share these flags, so a second request with the same flag is no error.
constexpr auto sharedRequesters = static_cast<std::int32_t>(LoadRequester::Unknown) |
                                  static_cast<std::int32_t>(LoadRequester::Dependence) |
                                  static_cast<std::int32_t>(LoadRequester::Scene);
constexpr double highLoadingSeconds = 0.01;    // per frame, for background loading

/// A bundle being downloaded, with all requests for it.
struct LoadItem : QueueLink<LoadItem>, std::enable_shared_from_this<LoadItem> {
    std::string bundleName;
    std::string lzmaName;    // the pack that contains it; empty if the bundle is a file of its own
    std::string md5;         // of the downloaded file, which is the pack if there is one
    std::string extension;
    std::int32_t size = 0;                   // of the downloaded file
    std::int32_t timeout = 0;                // of the first attempt
    std::int32_t lastDownloadedBytes = 0;    // of the last failed attempt
    Attempts attempts;
    bool skipDiskCache = false;     // the host's copy is damaged
    bool isDiskSearched = false;    // since it was queued
    bool isSent = false;            // the bundle itself was requested from a server, not its pack
    LoadPriority loadPriority = LoadPriority::Normal;
    int limitCountGroupIndex = -1;
    std::int32_t loadRequesterFlag = 0;    // all requesters still waiting
    int frameOnAddQueue = 0;
    std::vector<WebGLLoadUtility::LoadCallback> completes;

    std::string FileName() const { return (lzmaName.empty() ? bundleName : lzmaName) + "_" + md5 + extension; }
    std::string Url() const { return WebGLUpdateUrl::GetUpdateUrl() + "/" + WebGLUpdateUrl::EscapeName(FileName()); }
};
using LoadItemRef = std::shared_ptr<LoadItem>;

/// State that ends with the game.
struct DownloadState {
    bool isInitialized = false;
    std::unordered_map<std::string, LoadItemRef> loading;                      // by bundle; queued or being downloaded
    std::unordered_map<std::string, std::vector<LoadItemRef>> loadingPacks;    // requests for bundles of a pack being downloaded
    std::unordered_set<std::string> requestedBundles;
    std::unordered_set<std::string> failing;                // bundles whose last request has failed
    std::array<std::int32_t, groupCount> countByGroup{};    // running downloads
    std::int64_t byteSize = 0;                              // of the running downloads
    std::int32_t syncLoadCountOnce = 0;                     // bundles loaded from the host's cache in this `Update`
    double diskReadingEnd = 0;                              // for this `Update`
    std::string ipAddress;                                  // of this client, as seen by the query server
    float downloadSpeedRatio = 1;                           // set by scripts
    Callback<void(const std::string& fileName)> delDiskCacheFileAction;
    bool isUseUIHighPriority = false;

    std::int32_t downloadingCount = 0, totaDownloadCount = 0, downloadedAsstetBundleCount = 0;
    std::int64_t downloadedAssetBundleSize = 0, totalDownloadedAssetBundleSize = 0;
};

/// State that outlives a restart: the host, and settings made by scripts.
struct DownloadSettings {
    IWebGLLoad* iWebglLoad = nullptr;
    std::int64_t maxDownloadingByteSize = 10 * 1024 * 1024;
    std::int32_t busyQueueDownloadingCount = 10;
    std::int32_t maxSyncLoadingCountOnce = 10;
    bool isUseSyncLoadFromWxCache = true;
};

// Never destroyed, because scripts may hold callbacks in them until the program ends.
DownloadState& downloads = *new DownloadState;
PriorityQueues<LoadItem>& waitingDownloads = *new PriorityQueues<LoadItem>;
DownloadSettings downloadSettings;

/// False for requests from before a restart.
bool IsCurrent(const LoadItemRef& item) {
    const auto found = downloads.loading.find(item->bundleName);
    return found != downloads.loading.end() && found->second == item;
}

void TakeSlot(const LoadItem& item) {
    ++WebGLLoadUtility::downloadingCount;
    ++WebGLLoadUtility::totaDownloadCount;
    ++downloads.countByGroup[item.limitCountGroupIndex];
    downloads.byteSize += item.size;
}

void GiveSlotBack(const LoadItem& item) {
    --WebGLLoadUtility::downloadingCount;
    --downloads.countByGroup[item.limitCountGroupIndex];
    downloads.byteSize -= item.size;
}

void NoteDownloadStart(LoadItem& item) {
    item.isSent = true;
    WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadStart(item.bundleName, Clock::FrameCount() - item.frameOnAddQueue,
                                                                      item.loadPriority);
}

/// Ends a request. Each callback gets its own reference to the bundle in the bundle cache.
void OnDownloadComplete(const LoadItemRef& item, const Ref<AssetBundle>& bundle, LoadResult result) {
    const std::string& name = item->bundleName;
    const bool isInPack = !item->lzmaName.empty();
    const std::int32_t size = isInPack ? WebGLAssetBundleManifest::TryGetABSize(name) : item->size;
    if (item->isSent && result == LoadResult::Succ)
        WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadComplete(name, size);
    WebGLLoadUtility::totalDownloadedAssetBundleSize += item->size;
    if (!isInPack && bundle) WebGLBundleCache::CacheAssetBundle(name, bundle, size);
    item->LeaveQueue();
    downloads.loading.erase(name);
    if (bundle && item->attempts.CountFailed() > 0) ContentRequests::OnRetrySucceeded();
    if (result == LoadResult::Succ)
        downloads.failing.erase(name);
    else
        downloads.failing.insert(name);

    std::vector<Ref<AssetBundle>> taken;
    for (std::size_t i = 0; i < item->completes.size(); ++i) taken.push_back(WebGLBundleCache::GetAssetBundle(name));
    // A pack may have delivered the bundle although its own download failed.
    for (std::size_t i = 0; i < item->completes.size(); ++i)
        Guarded("Download callback", [&] { item->completes[i](taken[i].Get(), taken[i] ? LoadResult::Succ : result); });
}

void OnDownloadCancel(const LoadItemRef& item) {
    item->LeaveQueue();
    downloads.loading.erase(item->bundleName);
    for (const auto& complete : item->completes) Guarded("Download callback", [&] { complete(nullptr, LoadResult::Cancel); });
}

WebRequest MakeRequest(const LoadItem& item, const std::string& url) {
    WebRequest request = ContentRequests::ForFile(url, item.attempts, item.timeout, item.size);
    // A server that never answers must not hold up the switch to the other one for minutes.
    if (item.attempts.CountFailed() < triesBeforeSwitch && !WebGLUpdateUrl::UpdateUrl2().empty()) {
        request.stallTimeout = Attempts::shortestStall;
        request.forgetsAddress &= item.attempts.ForgetsAddress(true);
    }
    return request;
}

/// Puts a failed request back into its queue. After half of the attempts, switches to the other update URL.
void OnDownloadFail(const LoadItemRef& item, const std::string& url, WebResult cause) {
    item->isDiskSearched = false;
    item->attempts.Fail(cause);
    if (item->attempts.CountFailed() == triesBeforeSwitch) WebGLUpdateUrl::SwitchUpdateUrl(url);
    waitingDownloads[item->loadPriority].Add(*item);
}

/// Logs only the first failure of a bundle, as a bundle still needed is requested again and again.
template <class... Arguments>
void LogFailure(const LoadItem& item, std::string_view text, const Arguments&... arguments) {
    if (!downloads.failing.contains(item.bundleName)) Log::Error(text, arguments...);
}

// Download with the disk cache: the file is stored, then loaded.

void InternalDownloadAssetBundleInFileSystem(const LoadItemRef& item) {
    const std::string url = item->Url();
    NoteDownloadStart(*item);
    ContentRequests::Send(MakeRequest(*item, url), [item, url](WebAnswer answer) {
        GiveSlotBack(*item);
        const auto endAttempt = [item, url, cause = answer.result](const Ref<AssetBundle>& bundle, LoadResult result) {
            if (!IsCurrent(item)) return;
            if (bundle || item->attempts.CountFailed() >= maxRetryCount)
                OnDownloadComplete(item, bundle, result);
            else
                OnDownloadFail(item, url, cause);
        };
        const std::size_t received = answer.body.size();
        if (answer && received > 0 && (item->size <= 0 || received == static_cast<std::size_t>(item->size))) {
            WebGLLoadCache::TryWriteCache(item->bundleName, item->md5, item->extension, item->size, std::move(answer.body),
                                          endAttempt, item->loadPriority >= LoadPriority::High, item->loadPriority);
            return;
        }
        LogFailure(
            *item,
            "[WebGLLoadUtility] RoutineDownloadInFileSystem 下载失败, 可能网络不好， {0} {1} {2}, 尝试次数：{3}, 错误code:{4}, "
            "clientIP:{5}",
            url, item->size, received, item->attempts.CountFailed(), answer.result, downloads.ipAddress);
        endAttempt(nullptr, LoadResult::BadError);
    });
}

// Download without the disk cache: the bundle is loaded from the received bytes. The host may store files itself.

void OnDownloadedInWeb(const LoadItemRef& item, const std::string& url, const WebAnswer& answer) {
    const auto received = static_cast<std::int32_t>(answer.body.size());
    const bool hasWrongSize = item->size > 0 && item->size != received;
    Ref<AssetBundle> bundle = answer && received > 0 ? AssetBundle::LoadFromMemory(answer.body) : nullptr;
    LoadResult result = LoadResult::Succ;
    if (hasWrongSize || received == 0 || !answer) {
        const bool isSameAsLast = bundle && item->lastDownloadedBytes > 0 && item->lastDownloadedBytes == received;
        if (hasWrongSize && isSameAsLast) {
            result = LoadResult::ErrorFile;
            LogFailure(
                *item,
                "[WebGLLoadUtility] RoutineDownloadInWeb 下载失败, 可能出Bug，文件大小对不上， {0} {1} {2}, 尝试次数：{3}, "
                "错误code:{4}, clientIP: {5}",
                url, item->size, received, item->attempts.CountFailed(), answer.result, downloads.ipAddress);
        } else if (hasWrongSize || answer) {
            result = LoadResult::BadError;
            LogFailure(
                *item,
                "[WebGLLoadUtility] RoutineDownloadInWeb 下载失败, 可能网络不好， {0} {1} {2}, 尝试次数：{3}, 错误code:{4}  "
                "超时时间:{5} bundleName{6}",
                url, item->size, received, item->attempts.CountFailed(), answer.result, item->attempts.Timeout(item->timeout),
                item->bundleName);
        } else {
            result = LoadResult::ExceptionFile;
            LogFailure(
                *item,
                "[WebGLLoadUtility] RoutineDownloadInWeb 文件大小一致，但引擎返回AB下载失败，下次启动跳过缓存重新下载 {0} {1} "
                "{2}, 尝试次数：{3}, 错误code:{4}, clientIP: {5}",
                url, item->size, received, item->attempts.CountFailed(), answer.result, downloads.ipAddress);
        }
        item->lastDownloadedBytes = received;
        if (bundle) bundle->Unload(true);
        bundle = nullptr;
    }

    if (result == LoadResult::ErrorFile || bundle || item->attempts.CountFailed() >= maxRetryCount) {
        OnDownloadComplete(item, bundle, bundle || result != LoadResult::Succ ? result : LoadResult::ExceptionFile);
        return;
    }
    OnDownloadFail(item, url, answer.result);
    if (result != LoadResult::ExceptionFile) return;
    item->skipDiskCache = true;
    if (!WebGLLoadUtility::delDiskCacheFileAction) return;
    LogFailure(*item, "[WebGLLoadUtility] InternalDownloadAssetBundleInWeb 下载异常，调用宿主的删除缓存文件 {0}",
               item->FileName());
    WebGLLoadUtility::DelDiskCacheFile(item->FileName());
}

void InternalDownloadAssetBundleInWeb(const LoadItemRef& item) {
    std::string url = item->Url();
    if (item->skipDiskCache && !WebGLLoadUtility::delDiskCacheFileAction) {
        url += Format("?v={0}", Clock::RealTime());
        LogFailure(*item, "[WebGLLoadUtility] InternalDownloadAssetBundleInWeb 下载异常，跳过缓存开启强制重新下载 {0}", url);
    }
    WebGLLoginLog::LogReqDownload(item->bundleName, item->size);
    NoteDownloadStart(*item);
    ContentRequests::Send(MakeRequest(*item, url), [item, url](WebAnswer answer) {
        WebGLLoginLog::LogDownloadComplete(item->bundleName, item->size);
        GiveSlotBack(*item);
        if (item->loadPriority == LoadPriority::StealLow)    // downloaded only to fill the host's cache
            OnDownloadComplete(item, nullptr, answer ? LoadResult::Succ : LoadResult::ErrorFile);
        else
            OnDownloadedInWeb(item, url, answer);
    });
}

// Bundles in a pack: one download serves all requests for any of them.

void EndPack(const std::string& lzmaName, bool isRead) {
    const auto pack = downloads.loadingPacks.extract(lzmaName);
    if (!pack) return;
    for (const LoadItemRef& item : pack.mapped()) {
        if (!IsCurrent(item)) return;    // a callback has restarted the game
        GiveSlotBack(*item);
        const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle(item->bundleName);    // a damaged pack may have it
        OnDownloadComplete(item, bundle, bundle ? LoadResult::Succ : isRead ? LoadResult::ExceptionFile : LoadResult::BadError);
    }
}

/// Makes two attempts, the second one on the other server.
void RequestPack(const LoadItemRef& item) {
    constexpr int tryCount = 2;
    const std::string url = item->Url();
    const auto onDone = [=](bool ok, const SharedBufferRef& buffer) {
        const std::int32_t received = buffer->length;
        // Reading releases the buffer, and deletes a damaged file from the disk.
        if (ok && WebGLLzmaBundles::ReadLzmaAndLoadAB(item->lzmaName, item->md5, buffer, item->FileName())) {
            EndPack(item->lzmaName, true);
            return;
        }
        if (!ok) WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Immediate);
        item->attempts.Fail(WebResult::BadContent);
        if (item->attempts.CountFailed() < tryCount) {
            WebGLUpdateUrl::SwitchUpdateUrl(url);
            RequestPack(item);
            return;
        }
        if (WebGLLoadCache::IsUseCache())
            LogFailure(
                *item,
                "[WebGLLoadUtility] InternalDownloadLzmaBundleInFileSystem 下载失败, 可能网络不好， {0} {1} {2} timeout:{3}", url,
                item->size, received, item->timeout);
        else
            LogFailure(*item, "[WebGLLoadUtility] InternalDownloadLzmaBundleInWeb 下载失败, 可能网络不好， {0} {1} {2}", url,
                       item->size, received);
        EndPack(item->lzmaName, false);
    };
    ContentRequests::GetPack(url, onDone, 1, item->timeout, true, item->attempts);
}

void DownloadLzmaBundle(const LoadItemRef& item) {
    if (const Ref<AssetBundle> bundle = WebGLBundleCache::PeekAssetBundle(item->bundleName)) {
        GiveSlotBack(*item);
        OnDownloadComplete(item, bundle, LoadResult::Succ);
        return;
    }
    const auto [pack, isNew] = downloads.loadingPacks.try_emplace(item->lzmaName);
    pack->second.push_back(item);
    if (isNew) RequestPack(item);
}

// The download queues.

/// For downloads, `RenderSync` already belongs to the urgent group; for loading from a bundle, it does not.
LimitCountGroup GroupOf(LoadPriority priority) {
    return priority == LoadPriority::RenderSync ? LimitCountGroup::Sync : WebGLAssetPools::GroupOf(priority);
}

/// The result of a search for a bundle on this device. `Later`: the limits of this `Update` are used up.
enum class LocalCopy { None, Loaded, Later };

LocalCopy LoadFromDisk(const LoadItemRef& item) {
    if (item->isDiskSearched) return LocalCopy::None;
    if (item->loadPriority < LoadPriority::High && Clock::Seconds() >= downloads.diskReadingEnd) return LocalCopy::Later;
    item->isDiskSearched = true;
    const Ref<AssetBundle> bundle = WebGLLoadCache::TryReadCache(item->bundleName, item->md5, item->extension, item->size);
    if (!bundle) return LocalCopy::None;
    OnDownloadComplete(item, bundle, LoadResult::Succ);    // may unload the bundle again
    return LocalCopy::Loaded;
}

/// Loads a bundle from the host's disk cache, which returns it at once.
LocalCopy LoadFromHost(const LoadItemRef& item) {
    const bool isBusy = WebGLGameEngineEvent::isInFullScreenView &&
                        WebGLLoadUtility::downloadingCount > downloadSettings.busyQueueDownloadingCount;
    const bool isUrgent =
        item->loadPriority == LoadPriority::WxSync || (item->loadPriority == LoadPriority::UIRenderSync && isBusy);
    IWebGLLoad* host = WebGLLoadUtility::iWebglLoad;
    if (!host || !isUrgent || !downloadSettings.isUseSyncLoadFromWxCache) return LocalCopy::None;
    if (downloads.syncLoadCountOnce >= downloadSettings.maxSyncLoadingCountOnce)
        return host->IsExistABInWxCache(item->bundleName, item->md5) ? LocalCopy::Later : LocalCopy::None;
    const Ref<AssetBundle> bundle = host->TryLoadABInWxCache(item->bundleName, item->md5, item->extension, false, item->size);
    if (!bundle) return LocalCopy::None;
    ++downloads.syncLoadCountOnce;
    OnDownloadComplete(item, bundle, LoadResult::Succ);
    return LocalCopy::Loaded;
}

bool HasFreeSlot(LoadPriority priority) {
    constexpr std::int32_t maxDownloadingCountInFrames[groupCount] = {1, 4, 6, 8, 12};
    const int group = static_cast<int>(GroupOf(priority));
    return downloads.countByGroup[group] < maxDownloadingCountInFrames[group] &&
           WebGLLoadUtility::downloadingCount < WebGLLoadUtility::GetLimitMaxDownloadCount() &&
           downloads.byteSize < WebGLLoadUtility::GetLimitMaxDownloadByteSize();
}

void TryStart(const LoadItemRef& item) {
    const LocalCopy copy = WebGLLoadCache::IsUseCache() ? LoadFromDisk(item) : LoadFromHost(item);
    if (copy != LocalCopy::None) return;

    if (!HasFreeSlot(item->loadPriority)) return;
    item->limitCountGroupIndex = static_cast<int>(GroupOf(item->loadPriority));
    item->LeaveQueue();
    TakeSlot(*item);
    if (!item->lzmaName.empty())
        DownloadLzmaBundle(item);
    else if (WebGLLoadCache::IsUseCache())
        InternalDownloadAssetBundleInFileSystem(item);
    else
        InternalDownloadAssetBundleInWeb(item);
}

/// Starts what it can. A request that can't start yet keeps its place, and those behind it are tried as well.
void ServeQueue(LoadPriority priority) {
    for (LoadItem& waiting : waitingDownloads[priority]) {
        // Skip quickly: in a long queue, most requests only wait for a free slot, or for their next attempt.
        const bool isWaiting = !waiting.attempts.IsDue() || (waiting.isDiskSearched && !HasFreeSlot(priority));
        if (isWaiting && waiting.loadRequesterFlag != 0) continue;
        const LoadItemRef item = waiting.shared_from_this();
        if (item->loadRequesterFlag == 0)
            OnDownloadCancel(item);
        else
            TryStart(item);
    }
}

}    // namespace

IWebGLLoad*& WebGLLoadUtility::iWebglLoad = downloadSettings.iWebglLoad;
Callback<void(const std::string& fileName)>& WebGLLoadUtility::delDiskCacheFileAction = downloads.delDiskCacheFileAction;
bool& WebGLLoadUtility::isUseUIHighPriority = downloads.isUseUIHighPriority;
std::int32_t& WebGLLoadUtility::downloadingCount = downloads.downloadingCount;
std::int32_t& WebGLLoadUtility::totaDownloadCount = downloads.totaDownloadCount;
std::int32_t& WebGLLoadUtility::downloadedAsstetBundleCount = downloads.downloadedAsstetBundleCount;
std::int64_t& WebGLLoadUtility::downloadedAssetBundleSize = downloads.downloadedAssetBundleSize;
std::int64_t& WebGLLoadUtility::totalDownloadedAssetBundleSize = downloads.totalDownloadedAssetBundleSize;

void WebGLLoadUtility::Describe() {
    DescribeEnum<LoadPriority>("WebGLLoadUtility.LoadPriority", {{"StealLow", LoadPriority::StealLow},
                                                                 {"Steal", LoadPriority::Steal},
                                                                 {"AttachEffect", LoadPriority::AttachEffect},
                                                                 {"SceneLow", LoadPriority::SceneLow},
                                                                 {"Low", LoadPriority::Low},
                                                                 {"SceneActorLow", LoadPriority::SceneActorLow},
                                                                 {"SceneActorNormal", LoadPriority::SceneActorNormal},
                                                                 {"Normal", LoadPriority::Normal},
                                                                 {"ActorAnimationClip", LoadPriority::ActorAnimationClip},
                                                                 {"SceneActorHigh", LoadPriority::SceneActorHigh},
                                                                 {"UISprite", LoadPriority::UISprite},
                                                                 {"UIRawImage", LoadPriority::UIRawImage},
                                                                 {"High", LoadPriority::High},
                                                                 {"RenderSync", LoadPriority::RenderSync},
                                                                 {"UIRenderSync", LoadPriority::UIRenderSync},
                                                                 {"Sync", LoadPriority::Sync},
                                                                 {"LogicSync", LoadPriority::LogicSync},
                                                                 {"WxSync", LoadPriority::WxSync},
                                                                 {"MaxPriorityCount", LoadPriority::MaxPriorityCount}});
    DescribeEnum<LoadResult>("WebGLLoadUtility.LoadResult", {{"Succ", LoadResult::Succ},
                                                             {"NotExists", LoadResult::NotExists},
                                                             {"ErrorFile", LoadResult::ErrorFile},
                                                             {"BadError", LoadResult::BadError},
                                                             {"ExceptionFile", LoadResult::ExceptionFile},
                                                             {"Cancel", LoadResult::Cancel}});
    DescribeEnum<LoadRequester>("WebGLLoadUtility.LoadRequester", {{"Unknown", LoadRequester::Unknown},
                                                                   {"SpritePool", LoadRequester::SpritePool},
                                                                   {"SpriteAtlasPool", LoadRequester::SpriteAtlasPool},
                                                                   {"TexturePool", LoadRequester::TexturePool},
                                                                   {"MaterialPool", LoadRequester::MaterialPool},
                                                                   {"MeshPool", LoadRequester::MeshPool},
                                                                   {"AvatarPool", LoadRequester::AvatarPool},
                                                                   {"AnimationPool", LoadRequester::AnimationPool},
                                                                   {"SkeletonPool", LoadRequester::SkeletonPool},
                                                                   {"TemplatePool", LoadRequester::TemplatePool},
                                                                   {"Scene", LoadRequester::Scene},
                                                                   {"Steal", LoadRequester::Steal},
                                                                   {"SceneMeshLoader", LoadRequester::SceneMeshLoader},
                                                                   {"SceneMeshHighLoader", LoadRequester::SceneMeshHighLoader},
                                                                   {"Dependence", LoadRequester::Dependence},
                                                                   {"SceneMeshPools", LoadRequester::SceneMeshPools},
                                                                   {"AssetCheckProfile", LoadRequester::AssetCheckProfile}});
    Description<WebGLLoadUtility>("WebGLLoadUtility")
        .StaticOnly()
        .Static("Initialize", Initialize)
        .Static("Clear", Clear)
        .Static("Update", Update)
        .Static("IsDownloaded", IsDownloaded)
        .Static("RequestGet", RequestGet)
        .Static("SetDoloadSpeedRatio", SetDoloadSpeedRatio)
        .Static("SetMaxDownloadKbSize", SetMaxDownloadKbSize)
        .Static("SetBusyQueueDownloadingCount", SetBusyQueueDownloadingCount)
        .Static("SetMaxSynLoadCountOnce", SetMaxSynLoadCountOnce)
        .Static("SetIsUseSyncLoadFromWxCache", SetIsUseSyncLoadFromWxCache);
}

void WebGLLoadUtility::Initialize(const std::string& clientIp) {
    downloads.ipAddress = clientIp;
    downloads.isInitialized = true;
    AssetBundle::secondsPerFrame = highLoadingSeconds;
}

bool WebGLLoadUtility::IsInitialized() { return downloads.isInitialized; }

void WebGLLoadUtility::Clear() {
    ContentRequests::CancelAll();
    if (!downloads.isInitialized) return;
    waitingDownloads.Clear();
    std::exchange(downloads, {});
}

void WebGLLoadUtility::DownloadAssetBundle(const std::string& bundleName, const LoadCallback& callback, LoadPriority loadPriority,
                                           LoadRequester loadRequester) {
    if (!downloads.isInitialized) return;
    WebGLAssetBundleManifest::DownloadInfo info;
    if (WebGLAssetBundleManifest::TryGetInfo(bundleName, info))
        ReqDownloadAssetBundle(bundleName, info.md5, {}, info.size, info.lzmaName, callback, loadPriority, loadRequester);
    else
        callback(nullptr, LoadResult::NotExists);
}

void WebGLLoadUtility::ReqDownloadAssetBundle(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                              std::int32_t size, const std::string& lzmaName, const LoadCallback& callback,
                                              LoadPriority loadPriority, LoadRequester loadRequester) {
    if (!downloads.isInitialized) return;
    if (bundleName.empty() || md5.empty()) {
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            Format("[WebGLLoadUtility] DownloadAssetBundle失败，加载的bundle不在manifest中 bundleName={0}, md5={1}", bundleName,
                   md5));
        callback(nullptr, LoadResult::NotExists);
        return;
    }
    if (loadPriority != LoadPriority::StealLow || WebGLLoadCache::IsUseCache()) {
        if (const Ref<AssetBundle> bundle = WebGLBundleCache::GetAssetBundle(bundleName)) {
            callback(bundle.Get(), LoadResult::Succ);
            return;
        }
    }

    const auto requester = static_cast<std::int32_t>(loadRequester);
    if (const auto found = downloads.loading.find(bundleName); found != downloads.loading.end()) {
        LoadItem& item = *found->second;
        TryChangeDownloadPriority(bundleName, loadPriority);
        if (item.loadRequesterFlag & requester & ~sharedRequesters)
            Log::Error("[WebGLLoadUtility] BigBug!!!, 同个模块在请求相同的资源加载 {0}, {1}, {2}", bundleName,
                       item.loadRequesterFlag, loadRequester);
        item.loadRequesterFlag |= requester;
        item.completes.push_back(callback);
        return;
    }

    if (downloads.requestedBundles.insert(bundleName).second) {
        ++downloadedAsstetBundleCount;
        downloadedAssetBundleSize += size;
    }
    const auto item = std::make_shared<LoadItem>();
    item->bundleName = bundleName;
    item->lzmaName = lzmaName;
    item->md5 = md5;
    item->extension = extension;
    item->size = size;
    // Allows for all the downloads that may share the line. One that stands still fails much earlier.
    item->timeout = maxDownloadingCount * CalTimeoutBySize(size);
    item->loadPriority = loadPriority;
    item->loadRequesterFlag = requester;
    item->frameOnAddQueue = Clock::FrameCount();
    item->completes.push_back(callback);
    downloads.loading.emplace(bundleName, item);
    waitingDownloads[loadPriority].Add(*item);
}

void WebGLLoadUtility::TryChangeDownloadPriority(const std::string& bundleName, LoadPriority loadPriority) {
    const auto found = downloads.loading.find(bundleName);
    if (found == downloads.loading.end() || loadPriority <= found->second->loadPriority) return;
    found->second->loadPriority = loadPriority;
    if (found->second->IsQueued()) waitingDownloads[loadPriority].Add(*found->second);
}

void WebGLLoadUtility::CancleDownload(const std::string& bundleName, LoadRequester loadRequester) {
    const auto found = downloads.loading.find(bundleName);
    if (found != downloads.loading.end()) found->second->loadRequesterFlag &= ~static_cast<std::int32_t>(loadRequester);
}

bool WebGLLoadUtility::IsDownloaded(const std::string& bundleName) { return downloads.requestedBundles.contains(bundleName); }

void WebGLLoadUtility::Update() {
    constexpr double diskSeconds = 0.008;
    ContentRequests::SendDelayed();
    downloads.syncLoadCountOnce = 0;
    downloads.diskReadingEnd = Clock::Seconds() + diskSeconds;
    for (const LoadPriority priority : mostUrgentFirst) {
        if (!downloads.isInitialized || downloads.syncLoadCountOnce + downloadingCount - GetLimitMaxDownloadCount() >=
                                            downloadSettings.maxSyncLoadingCountOnce)
            return;
        ServeQueue(priority);
    }
}

void WebGLLoadUtility::FlushWxSyncReqDownload() { ServeQueue(LoadPriority::WxSync); }

bool WebGLLoadUtility::StealDownload(const std::string& bundleName, bool includeDeps, const StealCallback& callback,
                                     std::int32_t cacheTime) {
    WebGLAssetBundleManifest::DownloadInfo info;
    if (!WebGLAssetBundleManifest::TryGetInfo(bundleName, info) || !info.lzmaName.empty()) {
        callback(bundleName, false);
        return false;
    }
    std::vector<std::string> names;
    if (!IsDownloaded(bundleName)) names.push_back(bundleName);
    if (includeDeps)
        for (const std::string& name : WebGLAssetBundleManifest::GetABDepList(bundleName))
            if (!IsDownloaded(name)) names.push_back(name);
    if (names.empty()) {
        callback(bundleName, true);
        return false;
    }

    struct Progress {
        std::size_t missing;
        bool isGood = true;
    };
    const auto progress = std::make_shared<Progress>(Progress{names.size()});
    for (const std::string& name : names) {
        const auto onDone = [=](AssetBundle* bundle, LoadResult result) {
            if (result != LoadResult::Succ) progress->isGood = false;
            if (bundle && cacheTime > 0)
                WebGLBundleCache::DelayReleaseAssetBundle(name, static_cast<float>(cacheTime), false);
            else if (bundle)
                WebGLBundleCache::ReleaseAssetBundle(name);
            if (--progress->missing == 0) callback(name, progress->isGood);
        };
        DownloadAssetBundle(name, onDone, LoadPriority::Steal, LoadRequester::Steal);
    }
    return true;
}

void WebGLLoadUtility::RequestGet(const std::string& url, const TextCallback& callback, std::int32_t tryCount,
                                  std::int32_t timeout) {
    ContentRequests::GetText({.url = url, .timeout = timeout}, callback, tryCount);
}

void WebGLLoadUtility::RequestGetLzma(const std::string& url, const BufferCallback& callback, std::int32_t tryCount,
                                      std::int32_t timeout, bool isTryUseSyncLoadFromWxCache) {
    ContentRequests::GetPack(url, callback, tryCount, timeout, isTryUseSyncLoadFromWxCache);
}

void WebGLLoadUtility::CalcBackgroundLoadingPriority() {
    constexpr double normalLoadingSeconds = 0.004, lowLoadingSeconds = 0.002;
    AssetBundle::secondsPerFrame = WebGLGameEngineEvent::roleLevel < 4        ? highLoadingSeconds
                                   : WebGLGameEngineEvent::isInFullScreenView ? normalLoadingSeconds
                                                                              : lowLoadingSeconds;
}

std::int32_t WebGLLoadUtility::CalTimeoutBySize(std::int32_t size) {
    constexpr std::int32_t shortest = 15, slowestBytesPerSecond = 70000;
    return std::max(shortest, size / slowestBytesPerSecond);
}

std::int32_t WebGLLoadUtility::GetLimitMaxDownloadCount() {
    constexpr std::int32_t maxOfBeginners = 10;    // up to role level 9
    const std::int32_t count = TruncateToInt(downloads.downloadSpeedRatio * static_cast<float>(maxDownloadingCount));
    return std::max(1, WebGLGameEngineEvent::roleLevel < 10 ? std::min(count, maxOfBeginners) : count);
}

std::int32_t WebGLLoadUtility::GetLimitMaxDownloadByteSize() {
    constexpr std::int32_t smallest = 100 * 1024;
    const std::int32_t size =
        TruncateToInt(downloads.downloadSpeedRatio * static_cast<float>(downloadSettings.maxDownloadingByteSize));
    return size < 1 ? smallest : size;
}

void WebGLLoadUtility::SetDoloadSpeedRatio(float ratio) {
    // A script that runs on after its request to restart must not slow down the next game.
    if (downloads.isInitialized) downloads.downloadSpeedRatio = ratio;
}
void WebGLLoadUtility::SetMaxDownloadKbSize(std::int32_t kb) {
    downloadSettings.maxDownloadingByteSize = std::int64_t{kb} * 1024;
}
void WebGLLoadUtility::SetBusyQueueDownloadingCount(std::int32_t count) { downloadSettings.busyQueueDownloadingCount = count; }
void WebGLLoadUtility::SetMaxSynLoadCountOnce(std::int32_t count) { downloadSettings.maxSyncLoadingCountOnce = count; }
void WebGLLoadUtility::SetIsUseSyncLoadFromWxCache(bool value) { downloadSettings.isUseSyncLoadFromWxCache = value; }
bool WebGLLoadUtility::IsUseSyncLoadFromWxCache() { return downloadSettings.isUseSyncLoadFromWxCache; }

}    // namespace client
