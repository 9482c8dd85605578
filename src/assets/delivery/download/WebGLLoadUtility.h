#pragma once

#include <cstdint>
#include <string>

#include "assets/delivery/IWebGLLoad.h"
#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/download/ContentRequests.h"

namespace client {

/// Downloads and loads all bundles of the client.
///     WebGLLoadUtility::DownloadAssetBundle("ui/bag", [](AssetBundle* bundle, LoadResult result) { ... },
///                                           LoadPriority::UISprite, LoadRequester::SpritePool);
/// The receiver of a bundle holds one reference in the bundle cache and must release it there. Each callback is called exactly
/// once, maybe inside the call, but never after a restart. Requests for the same bundle share one download. The most urgent
/// requests are served first, as many at a time as the limits allow. Files in the disk cache or the app package are not
/// downloaded. Main thread only.
class WebGLLoadUtility {
public:
    using LoadCallback = Callback<void(AssetBundle* bundle, LoadResult result)>;
    using TextCallback = ContentRequests::TextCallback;
    using BufferCallback = ContentRequests::BufferCallback;
    using StealCallback = Callback<void(const std::string& name, bool ok)>;

    static void Describe();

    /// Before this call, and after `Clear`, requests are dropped without calling back.
    static void Initialize(const std::string& clientIp);
    static bool IsInitialized();
    /// Starts as many downloads as the limits allow.
    static void Update();
    /// Cancels everything without calling back. For a restart of the game.
    static void Clear();

    static void DownloadAssetBundle(const std::string& bundleName, const LoadCallback& callback, LoadPriority loadPriority,
                                    LoadRequester loadRequester = LoadRequester::Unknown);
    /// For callers that already have the bundle's manifest data.
    static void ReqDownloadAssetBundle(const std::string& bundleName, const std::string& md5, const std::string& extension,
                                       std::int32_t size, const std::string& lzmaName, const LoadCallback& callback,
                                       LoadPriority loadPriority, LoadRequester loadRequester);
    /// Raises the priority; never lowers it.
    static void TryChangeDownloadPriority(const std::string& bundleName, LoadPriority loadPriority);
    /// Withdraws one requester. Its callback is still called: with `Cancel` if no requester is left before the download starts,
    /// otherwise with the result, and then the bundle must be released as usual.
    static void CancleDownload(const std::string& bundleName, LoadRequester loadRequester);
    /// Whether the bundle was ever requested.
    static bool IsDownloaded(const std::string& bundleName);
    /// Downloads a bundle and its dependencies ahead of need, and keeps them for `cacheTime` seconds. Returns false if there is
    /// nothing to download; the callback has then already been called.
    static bool StealDownload(const std::string& bundleName, bool includeDeps, const StealCallback& callback,
                              std::int32_t cacheTime);
    static void FlushWxSyncReqDownload();

    /// Downloads a text, with up to `tryCount` attempts, at least one.
    static void RequestGet(const std::string& url, const TextCallback& callback, std::int32_t tryCount, std::int32_t timeout);
    /// Downloads a pack. The callback always gets a buffer, and must release it or pass it on to the pack's reader.
    static void RequestGetLzma(const std::string& url, const BufferCallback& callback, std::int32_t tryCount,
                               std::int32_t timeout, bool isTryUseSyncLoadFromWxCache);

    /// Sets how much of a frame background loading may take. Call it when the player's state has changed.
    static void CalcBackgroundLoadingPriority();
    static std::int32_t CalTimeoutBySize(std::int32_t size);    // seconds
    static std::int32_t GetLimitMaxDownloadCount();
    static std::int32_t GetLimitMaxDownloadByteSize();
    static void DelDiskCacheFile(const std::string& fileName) { delDiskCacheFileAction(fileName); }

    static void SetDoloadSpeedRatio(float ratio);    // scales the limits on the number and bytes of running downloads
    static void SetMaxDownloadKbSize(std::int32_t kb);
    static void SetBusyQueueDownloadingCount(std::int32_t count);
    static void SetMaxSynLoadCountOnce(std::int32_t count);
    static void SetIsUseSyncLoadFromWxCache(bool value);    // whether bundles may come from the host's own cache
    static bool IsUseSyncLoadFromWxCache();
    static void SetIsUseUIHighPriority(bool value) { isUseUIHighPriority = value; }

    /// The host that the client runs in. Set by the root.
    static IWebGLLoad*& iWebglLoad;
    static Callback<void(const std::string& fileName)>& delDiskCacheFileAction;
    /// If true, the root calls `Update` more than once a frame.
    static bool& isUseUIHighPriority;

    // Statistics.
    static std::int32_t& downloadingCount;               // running now
    static std::int32_t& totaDownloadCount;              // started so far
    static std::int32_t& downloadedAsstetBundleCount;    // different bundles requested, and their bytes
    static std::int64_t& downloadedAssetBundleSize;
    static std::int64_t& totalDownloadedAssetBundleSize;    // bytes of all files that were loaded, also from the disk
};

}    // namespace client
