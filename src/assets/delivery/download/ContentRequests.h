#pragma once

#include <functional>
#include <string>

#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "engine/base/Callback.h"
#include "engine/web/Web.h"

namespace client {

/// The requests behind all downloads. `CancelAll` ends them without a call.
class ContentRequests {
public:
    using TextCallback = Callback<void(bool ok, const std::string& text)>;
    using BufferCallback = Callback<void(bool ok, const SharedBufferRef& buffer)>;

    static void Send(WebRequest request, std::function<void(WebAnswer)> onDone);
    static void CancelAll();

    /// A GET that ends soon after more has arrived than the file can have. Without a `size` that is the largest pack.
    static WebRequest ForFile(const std::string& url, std::int32_t timeout, std::int32_t size = 0);

    /// A text; it is kept in the disk cache too. With `isCauseLogged` the log tells why the last attempt has failed.
    static void GetText(const WebRequest& request, const TextCallback& callback, std::int32_t tryCount, bool isCauseLogged);
    /// For the query reply and the version: to read such a text takes many times its size.
    static constexpr std::size_t longestStartText = 1024 * 1024;
    /// A pack: from the host's cache when it may be asked, the app package, the disk cache, or the network. A copy on the disk
    /// that is broken or has changed is dropped, and the next attempt goes to the network. The log tells why the last one has failed.
    static void GetPack(const std::string& url, const BufferCallback& callback, std::int32_t tryCount, std::int32_t timeout,
                        bool isHostAsked);

private:
    static bool TryTakeFromHost(const std::string& url, const BufferCallback& callback);
};

}    // namespace client
