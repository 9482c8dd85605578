#include "assets/delivery/download/ContentRequests.h"

#include <algorithm>
#include <set>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/download/Attempts.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "core/log/WebGLLoginLog.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Log.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLDownloadProfile.h"

namespace client {
namespace {

std::set<Web::Id> openContentRequests;

struct PackDownload {
    std::string url;
    ContentRequests::BufferCallback callback;
    std::int32_t tryCount, timeout;
    Attempts attempts;
};
std::vector<PackDownload>& delayedPacks = *new std::vector<PackDownload>;    // never destroyed, as scripts may hold the callbacks

// Accept some more bytes than expected. An error page or a file of a slightly wrong size then arrives completely: the log shows
// its size, and the connection stays open.
constexpr std::size_t toleratedExcess = 64 * 1024;
constexpr std::size_t longestPack = MemoryStreamUtility::bodySizeLimit + toleratedExcess;

/// Callers don't know the size of every pack, but each pack begins with its own.
bool IsTooLongForItsHead(std::string_view pack) {
    MemoryStreamUtility::LzmaHeader header;
    const bool hasHead = MemoryStreamUtility::TryReadLzmaHeader(pack, header);
    const std::size_t size = hasHead ? std::clamp(header.bytesSize, 0, MemoryStreamUtility::bodySizeLimit) : 0;
    return pack.size() > size + toleratedExcess;
}

bool TryTakeFromHost(const std::string& url, const ContentRequests::BufferCallback& callback) {
    constexpr std::string_view folder = "/PackagedFiles/";
    const std::size_t place = url.find(folder);
    const std::string path = place == std::string::npos ? std::string() : url.substr(place + folder.size());
    IWebGLLoad* host = WebGLLoadUtility::IsUseSyncLoadFromWxCache() ? WebGLLoadUtility::iWebglLoad : nullptr;
    if (!host || path.empty() || path.find(folder) != std::string::npos) return false;
    const SharedBufferRef buffer = WebGLSharedBuffers::Allocate(BufferSizeType::CompressBr, "RequestGet_LoadBytes_" + path);
    buffer->length = host->TryLoadBytesInWxCache(path, *buffer);
    if (!MemoryStreamUtility::CheckVaildLzmaBytes(buffer->Content())) {
        WebGLSharedBuffers::Release(buffer, WebGLSharedBuffers::DestroyType::Delay);
        return false;
    }
    WebGLLoadUtility::totalDownloadedAssetBundleSize += buffer->length;
    callback(true, buffer);
    return true;
}

void DownloadPack(const PackDownload& pack, bool isHostAsked) {
    const std::string& url = pack.url;
    WebGLLoginLog::LogReqDownload(url, 0);
    if (isHostAsked && TryTakeFromHost(url, pack.callback)) return;

    const std::string path = WebGLUpdateUrl::PathBelowBase(url);
    WebRequest request = ContentRequests::ForFile(url, pack.attempts.Timeout(pack.timeout));
    request.isTooLong = IsTooLongForItsHead;
    bool isCached = false;
    if (WebGLLoadCache::IsUseCache() && !path.empty()) {
        std::string file = WebGLLoadCache::GetPackagedAssetPath(path);
        if (file.empty()) {
            file = WebGLLoadCache::TryGetCacheFilePath(path);
            isCached = !file.empty();
        }
        if (!file.empty()) {
            request.url = WebGLLoadCache::PathToLocalUrl(file);
            request.mayReadFiles = true;
        }
    }
    const bool isFromDisk = request.mayReadFiles;
    const std::string usedUrl = request.url;
    WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadStart(usedUrl, 0, LoadPriority::Normal);
    ContentRequests::Send(std::move(request), [=](WebAnswer answer) {
        const bool ok = answer && MemoryStreamUtility::CheckVaildLzmaBytes(answer.body) &&
                        (!isCached || WebGLLoadCache::IsUnchanged(path, answer.body));
        if (!ok && isFromDisk) WebGLLoadCache::DropFile(path);
        // A damaged copy on the disk doesn't count as an attempt.
        if (!ok && isFromDisk) return DownloadPack(pack, true);
        if (!ok && pack.attempts.CountFailed() + 1 < pack.tryCount) {
            delayedPacks.push_back(pack);
            delayedPacks.back().attempts.Fail(answer.result);
            return;
        }
        const auto size = static_cast<std::int32_t>(answer.body.size());
        if (!ok)
            WebGLLogs::LogError(WebGLLogType::Error_One,    // once only, as a pack still needed is requested again and again
                                Format("[WebGLLoadUtility] RequestGetLzma Fail {0}, {1}", pack.url,
                                       answer ? Format("The answer of {0} bytes is not a pack", size) : answer.error));
        WebGLLoginLog::LogDownloadComplete(pack.url, size);
        if (ok) WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadComplete(usedUrl, size);
        WebGLLoadUtility::totalDownloadedAssetBundleSize += size;
        if (ok && !isFromDisk && !path.empty()) WebGLLoadCache::TryCacheBytesToFile(path, answer.body);
        const std::string name = "RequestGet_WWW_" + usedUrl.substr(usedUrl.rfind('/') + 1);
        pack.callback(ok, WebGLSharedBuffers::Wrap(std::move(answer.body), name));
    });
}

}    // namespace

void ContentRequests::Send(WebRequest request, std::function<void(WebAnswer)> onDone) {
    const auto id = std::make_shared<Web::Id>();
    *id = Web::Send(std::move(request), [id, onDone = std::move(onDone)](WebAnswer answer) {
        openContentRequests.erase(*id);
        onDone(std::move(answer));
    });
    openContentRequests.insert(*id);
}

void ContentRequests::CancelAll() {
    for (const Web::Id id : std::exchange(openContentRequests, {})) Web::Cancel(id);
    const auto dropped = std::exchange(delayedPacks, {});
}

void ContentRequests::SendDelayed() {
    // One by one, as a pack from the host's cache is delivered at once, and its receiver may restart the game.
    for (std::size_t i = 0; i < delayedPacks.size();) {
        if (!delayedPacks[i].attempts.IsDue()) {
            ++i;
            continue;
        }
        const PackDownload pack = std::move(delayedPacks[i]);
        delayedPacks.erase(delayedPacks.begin() + static_cast<std::ptrdiff_t>(i));
        DownloadPack(pack, true);
    }
}

WebRequest ContentRequests::ForFile(const std::string& url, std::int32_t timeout, std::int32_t size) {
    return {.url = url,
            .timeout = timeout,
            .stallTimeout = stallTimeout,
            .maxBytes = size > 0 ? size + toleratedExcess : longestPack};
}

void ContentRequests::GetText(const WebRequest& request, const TextCallback& callback, std::int32_t tryCount,
                              bool isCauseLogged) {
    const std::string path = WebGLUpdateUrl::PathBelowBase(request.url);
    Send(request, [=](WebAnswer answer) {
        if (!answer && tryCount > 1) {
            GetText(request, callback, tryCount - 1, isCauseLogged);
            return;
        }
        if (!answer && isCauseLogged) Log::Error("[WebGLLoadUtility] RequestGet Fail {0}, {1}", request.url, answer.error);
        if (answer && !path.empty()) WebGLLoadCache::TryCacheTextToFile(path, answer.body);
        callback(static_cast<bool>(answer), answer.body);
    });
}

void ContentRequests::GetPack(const std::string& url, const BufferCallback& callback, std::int32_t tryCount, std::int32_t timeout,
                              bool isHostAsked, bool mayPause) {
    DownloadPack({url, callback, tryCount, timeout, Attempts(mayPause)}, isHostAsked);
}

}    // namespace client
