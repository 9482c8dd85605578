#pragma once

#include <cstdint>
#include <string>

#include "assets/delivery/IWebGLLoad.h"
#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/download/ContentRequests.h"

namespace client {

/// The one way by which bundles reach the client.
///     WebGLLoadUtility::DownloadAssetBundle("ui/bag", [](AssetBundle* bundle, LoadResult result) { ... },
///                                           LoadPriority::UISprite, LoadRequester::SpritePool);
/// Who gets a bundle holds one reference of the bundle cache and gives it back there. Each callback comes exactly once,
/// unless the game restarts first; it may come inside the call. Requests for one bundle share a download. The most
/// urgent go first, as many at a time as the limits allow. A file that the disk cache or the app package holds is not
/// downloaded. Main thread only.
class WebGLLoadUtility {
public:
    using LoadCallback = Callback<void(AssetBundle* bundle, LoadResult result)>;
    using TextCallback = ContentRequests::TextCallback;
    using BufferCallback = ContentRequests::BufferCallback;
    using StealCallback = Callback<void(const std::string& name, bool ok)>;

    static void Describe();

    /// Until then, and after `Clear`, requests are dropped without a call.
    static void Initialize(const std::string& clientIp);
    static bool IsInitialized();
    /// One pass: starts as many downloads as the limits allow.
    static void Update();
    /// Ends everything without a call. The game restarts.
    static void Clear();

    static void DownloadAssetBundle(const std::string& bundleName, const LoadCallback& callback, LoadPriority loadPriority,
                                    LoadRequester loadRequester = LoadRequester::Unknown);
    /// For a bundle whose manifest data the caller knows.
    static void ReqDownloadAssetBundle(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                       std::int32_t size, const std::string& lzmaName, const LoadCallback& callback,
                                       LoadPriority loadPriority, LoadRequester loadRequester);
    /// Only ever raises it.
    static void TryChangeDownloadPriority(const std::string& bundleName, LoadPriority loadPriority);
    /// Withdraws one requester. His callback still comes: with `Cancel` when nobody is left before the download starts,
    /// else with the outcome, and then he has a bundle to give back.
    static void CancleDownload(const std::string& bundleName, LoadRequester loadRequester);
    /// Whether the bundle was ever asked for.
    static bool IsDownloaded(const std::string& bundleName);
    /// Fetches a bundle ahead of need, with the bundles that it depends on, and keeps them for `cacheTime` seconds. False
    /// when there was nothing to fetch; the callback has come by then.
    static bool StealDownload(const std::string& bundleName, bool includeDeps, const StealCallback& callback,
                              std::int32_t cacheTime);
    static void FlushWxSyncReqDownload();

    /// Fetches a text. Up to `tryCount` attempts, at least one.
    static void RequestGet(const std::string& url, const TextCallback& callback, std::int32_t tryCount, std::int32_t timeout);
    /// Fetches a pack. The callback gets a buffer in any case, and gives it back or hands it to the pack's reader.
    static void RequestGetLzma(const std::string& url, const BufferCallback& callback, std::int32_t tryCount,
                               std::int32_t timeout, bool isTryUseSyncLoadFromWxCache);

    /// How much of a frame loading in the background may take. Call it when the player's state has changed.
    static void CalcBackgroundLoadingPriority();
    static std::int32_t CalTimeoutBySize(std::int32_t size);    // seconds
    static std::int32_t GetLimitMaxDownloadCount();
    static std::int32_t GetLimitMaxDownloadByteSize();
    static void DelDiskCacheFile(const std::string& fileName) { delDiskCacheFileAction(fileName); }

    static void SetDoloadSpeedRatio(float ratio);    // scales the limits on number and bytes in flight
    static void SetMaxDownloadKbSize(std::int32_t kb);
    static void SetBusyQueueDownloadingCount(std::int32_t count);
    static void SetMaxSynLoadCountOnce(std::int32_t count);
    static void SetIsUseSyncLoadFromWxCache(bool value);    // whether the host may answer from its own cache at once
    static bool IsUseSyncLoadFromWxCache();
    static void SetIsUseUIHighPriority(bool value) { isUseUIHighPriority = value; }

    /// The host that the client runs in; the root sets it.
    static IWebGLLoad*& iWebglLoad;
    static Callback<void(const std::string& fileName)>& delDiskCacheFileAction;
    /// The root then runs more than one pass a frame.
    static bool& isUseUIHighPriority;

    // Statistics.
    static std::int32_t& downloadingCount;               // now
    static std::int32_t& totaDownloadCount;              // started
    static std::int32_t& downloadedAsstetBundleCount;    // different bundles asked for, and their bytes
    static std::int64_t& downloadedAssetBundleSize;
    static std::int64_t& totalDownloadedAssetBundleSize;    // bytes that arrived
};

}    // namespace client
