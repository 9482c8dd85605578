#pragma once

#include <functional>
#include <string>

#include "assets/delivery/packs/WebGLSharedBuffers.h"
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

    /// Seconds without data after which a request for a file has failed. The time-outs allow for large files on slow lines, and
    /// are too long for an answer that has been lost.
    static constexpr int stallTimeout = 8;
    /// A GET request that is aborted if clearly more than `size` bytes arrive. Without a `size`, the limit is the largest pack.
    static WebRequest ForFile(const std::string& url, std::int32_t timeout, std::int32_t size = 0);

    /// Downloads a text and stores it in the disk cache. With `isCauseLogged`, the log says why the last attempt failed.
    static void GetText(const WebRequest& request, const TextCallback& callback, std::int32_t tryCount, bool isCauseLogged);
    /// Limit for the query reply and the version text, in bytes. Parsing such a text takes many times its size in memory.
    static constexpr std::size_t longestStartText = 1024 * 1024;
    /// Gets a pack from the host's cache (if `isHostAsked`), the app package, the disk cache, or the network. A damaged or
    /// changed copy on the disk is deleted, and the next attempt uses the network. The log says why the last attempt failed. For
    /// `mayPause`, see `Attempts`.
    static void GetPack(const std::string& url, const BufferCallback& callback, std::int32_t tryCount, std::int32_t timeout,
                        bool isHostAsked, bool mayPause = true);
};

}    // namespace client
