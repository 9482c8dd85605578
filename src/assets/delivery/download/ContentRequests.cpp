#include "assets/delivery/download/ContentRequests.h"

#include <algorithm>
#include <array>
#include <set>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/MemoryStreamUtility.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Log.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {
namespace {

std::set<Web::Id> openContentRequests;

struct TextDownload {
    WebRequest request;
    ContentRequests::TextCallback callback;
    std::int32_t tryCount;
    bool isCauseLogged;
    Attempts attempts;
};

struct PackDownload {
    std::string url;
    ContentRequests::BufferCallback callback;
    std::int32_t tryCount, timeout;
    bool isHostAsked;
    Attempts attempts;
};

/// An attempt that waits for its time.
struct DelayedAttempt {
    Attempts attempts;
    std::function<void()> begin;
};
auto& delayedAttempts = *new std::vector<DelayedAttempt>;    // never destroyed, as scripts may hold the callbacks

/// New connections after failed attempts.
struct NewConnections {
    int inVain = 0;    // since a file has arrived by one
    float nextTime = 0;
};
std::array<NewConnections, 2> newConnections;    // the second for vital files; both end with the game

/// After a failed attempt, the next one uses a new connection. The old one may lead to the one of several servers that lacks the
/// file or has a wrong one, or to the login page of a hotel's network, even after the player has logged in there. But files that are
/// bad on all servers must not cost hundreds of connections: after twenty in vain, there is only one a second, until a file has
/// arrived by one.
bool TakesNewConnection(const Attempts& attempts) {
    constexpr int most = 20;
    NewConnections& taken = newConnections[attempts.isVital];
    const bool isDue = taken.inVain < most || Clock::RealTime() >= taken.nextTime;
    if (attempts.CountFailed() == 0 || !isDue) return false;
    ++taken.inVain;
    taken.nextTime = Clock::RealTime() + 1;
    return true;
}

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

/// Where a pack is read from.
struct PackSource {
    std::string path;           // below the update URL; empty if the pack is somewhere else, and not stored
    std::string url;            // of the copy on the disk or, without one, on the server
    bool isFromDisk = false;    // from the app package or an earlier download
    bool isCached = false;      // from an earlier download
};

PackSource FindPack(const std::string& url) {
    PackSource source{.path = WebGLUpdateUrl::PathBelowBase(url), .url = url};
    if (!WebGLLoadCache::IsUseCache() || source.path.empty()) return source;
    std::string file = WebGLLoadCache::GetPackagedAssetPath(source.path);
    if (file.empty()) {
        file = WebGLLoadCache::TryGetCacheFilePath(source.path);
        source.isCached = !file.empty();
    }
    source.isFromDisk = !file.empty();
    if (source.isFromDisk) source.url = WebGLLoadCache::PathToLocalUrl(file);
    return source;
}

bool IsGoodPack(const PackSource& source, const WebAnswer& answer) {
    return answer && MemoryStreamUtility::CheckVaildLzmaBytes(answer.body) &&
           (!source.isCached || WebGLLoadCache::IsUnchanged(source.path, answer.body));
}

void Begin(const TextDownload& text);
void Begin(const PackDownload& pack);

template <class Download>
void TryAgain(Download download, WebResult cause) {
    download.attempts.Fail(cause);
    delayedAttempts.push_back({download.attempts, [download] { Begin(download); }});
}

/// Reports the outcome, and stores a good pack that came from the server.
void FinishPack(const PackDownload& pack, const PackSource& source, WebAnswer answer, bool ok) {
    const auto size = static_cast<std::int32_t>(answer.body.size());
    if (!ok)
        WebGLLogs::LogError(WebGLLogType::Error_One,    // once only, as a pack still needed is requested again and again
                            Format("[WebGLLoadUtility] RequestGetLzma Fail {0}, {1}", pack.url,
                                   answer ? Format("The answer of {0} bytes is not a pack", size) : answer.error));
    WebGLLoginLog::LogDownloadComplete(pack.url, size);
    if (ok) WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadComplete(source.url, size);
    if (ok && pack.attempts.CountFailed() > 0) ContentRequests::OnRetrySucceeded();
    WebGLLoadUtility::totalDownloadedAssetBundleSize += size;
    if (ok && !source.isFromDisk && !source.path.empty()) WebGLLoadCache::TryCacheBytesToFile(source.path, answer.body);
    const std::string name = "RequestGet_WWW_" + source.url.substr(source.url.rfind('/') + 1);
    pack.callback(ok, WebGLSharedBuffers::Wrap(std::move(answer.body), name));
}

void OnPackAnswer(PackDownload pack, const PackSource& source, WebAnswer answer) {
    const bool ok = IsGoodPack(source, answer);
    pack.isHostAsked = true;    // for further attempts
    if (!ok && source.isFromDisk) {
        WebGLLoadCache::DropFile(source.path);
        Begin(pack);    // a damaged copy on the disk doesn't count as an attempt
    } else if (!ok && pack.attempts.CountFailed() + 1 < pack.tryCount) {
        TryAgain(std::move(pack), answer.result);
    } else {
        FinishPack(pack, source, std::move(answer), ok);
    }
}

void Begin(const PackDownload& pack) {
    WebGLLoginLog::LogReqDownload(pack.url, 0);
    if (pack.isHostAsked && TryTakeFromHost(pack.url, pack.callback)) return;
    const PackSource source = FindPack(pack.url);
    WebRequest request = ContentRequests::ForFile(source.url, pack.attempts, pack.timeout);
    request.mayReadFiles = source.isFromDisk;
    request.isTooLong = IsTooLongForItsHead;
    WebGLProfiles::GetProfile<WebGLDownloadProfile>().OnDownloadStart(source.url, 0, LoadPriority::Normal);
    ContentRequests::Send(std::move(request), [=](WebAnswer answer) { OnPackAnswer(pack, source, std::move(answer)); });
}

void Begin(const TextDownload& text) {
    const std::string path = WebGLUpdateUrl::PathBelowBase(text.request.url);
    WebRequest request = text.request;
    if (request.stallTimeout > 0) request.stallTimeout = text.attempts.StallTimeout();
    if (text.attempts.CountFailed() > 0) request.isFresh = true;    // there are few texts, so they don't count towards the limit
    request.forgetsAddress = text.attempts.ForgetsAddress();
    ContentRequests::Send(std::move(request), [=](WebAnswer answer) {
        if (!answer && text.attempts.CountFailed() + 1 < text.tryCount) return TryAgain(text, answer.result);
        if (!answer && text.isCauseLogged)
            Log::Error("[WebGLLoadUtility] RequestGet Fail {0}, {1}", text.request.url, answer.error);
        if (answer && !path.empty()) WebGLLoadCache::TryCacheTextToFile(path, answer.body);
        text.callback(static_cast<bool>(answer), answer.body);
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
    const auto dropped = std::exchange(delayedAttempts, {});
    newConnections = {};
}

void ContentRequests::OnRetrySucceeded() { newConnections = {}; }

void ContentRequests::SendDelayed() {
    // One by one, as a pack from the host's cache is delivered at once, and its receiver may restart the game.
    for (std::size_t i = 0; i < delayedAttempts.size();) {
        if (!delayedAttempts[i].attempts.IsDue()) {
            ++i;
            continue;
        }
        const DelayedAttempt next = std::move(delayedAttempts[i]);
        delayedAttempts.erase(delayedAttempts.begin() + static_cast<std::ptrdiff_t>(i));
        next.begin();
    }
}

WebRequest ContentRequests::ForFile(const std::string& url, const Attempts& attempts, std::int32_t timeout, std::int32_t size) {
    constexpr int connectTimeout = 8;
    const bool isFresh = TakesNewConnection(attempts);
    return {.url = url,
            .timeout = attempts.Timeout(timeout),
            .connectTimeout = connectTimeout,
            .stallTimeout = attempts.StallTimeout(),    // the time-out allows for slow lines, and is too long for a lost answer
            .isFresh = isFresh,
            .forgetsAddress = isFresh && attempts.ForgetsAddress(),
            .maxBytes = size > 0 ? size + toleratedExcess : longestPack};
}

void ContentRequests::GetText(const WebRequest& request, const TextCallback& callback, std::int32_t tryCount) {
    Begin(TextDownload{request, callback, tryCount, false, Attempts(false)});
}

void ContentRequests::GetStartText(WebRequest request, const TextCallback& callback, std::int32_t tryCount, bool mayPause) {
    request.maxBytes = 1024 * 1024;    // parsing such a text takes many times its size in memory
    request.isFresh = true;            // see `TakesNewConnection`
    const auto onText = [callback](bool ok, const std::string& text) {
        constexpr std::string_view mark = "\xEF\xBB\xBF";    // some editors put it in front of a text
        callback(ok, text.starts_with(mark) ? text.substr(mark.size()) : text);
    };
    Begin(TextDownload{std::move(request), onText, tryCount, true, Attempts(mayPause)});
}

void ContentRequests::GetPack(const std::string& url, const BufferCallback& callback, std::int32_t tryCount, std::int32_t timeout,
                              bool isHostAsked, const Attempts& attempts) {
    Begin(PackDownload{url, callback, tryCount, timeout, isHostAsked, attempts});
}

}    // namespace client
