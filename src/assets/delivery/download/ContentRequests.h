#pragma once

#include <functional>
#include <string>

#include "assets/delivery/download/Attempts.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"
#include "engine/web/Web.h"

namespace client {

/// Sends the web requests for all downloads. `CancelAll` ends them without calling back.
class ContentRequests {
public:
    using TextCallback = Callback<void(bool ok, const std::string& text)>;
    using BufferCallback = Callback<void(bool ok, const SharedBufferRef& buffer)>;

    static void Send(WebRequest request, std::function<void(WebAnswer)> onDone);
    static void CancelAll();
    /// Begins the attempts that have waited for their time.
    static void SendDelayed();
    /// Call this when a file has arrived after a failed attempt: new connections may then help other files, too.
    static void OnRetrySucceeded();

    /// A GET request for a file that is aborted if clearly more than `size` bytes arrive, or when it stands still. Without a `size`,
    /// the limit is the largest pack. `timeout` is that of the first attempt, in seconds.
    static WebRequest ForFile(const std::string& url, const Attempts& attempts, std::int32_t timeout, std::int32_t size = 0);

    /// Downloads a text and stores it in the disk cache. `tryCount` is the number of attempts, at least one.
    static void GetText(const WebRequest& request, const TextCallback& callback, std::int32_t tryCount);
    /// Downloads the query reply or the version text, which may have up to 1 MiB. The log says why the last attempt failed. For
    /// `mayPause`, see `Attempts`.
    static void GetStartText(WebRequest request, const TextCallback& callback, std::int32_t tryCount, bool mayPause);
    /// Gets a pack from the host's cache (if `isHostAsked`), the app package, the disk cache, or the network. A damaged or
    /// changed copy on the disk is deleted, and the next attempt uses the network. The log says why the last attempt failed.
    /// `attempts` are those already made; they count towards `tryCount`.
    static void GetPack(const std::string& url, const BufferCallback& callback, std::int32_t tryCount, std::int32_t timeout,
                        bool isHostAsked, const Attempts& attempts = Attempts());
};

}    // namespace client
