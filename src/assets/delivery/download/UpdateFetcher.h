#pragma once

#include <functional>
#include <string>

#include "assets/delivery/download/Attempts.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Lifeline.h"

namespace client {

/// Downloads files from the update URL. If all attempts on one URL fail, it switches to the other one.
class UpdateFetcher {
public:
    /// Receives the content and the ownership of its buffer. Returns false if the content is damaged; it is then downloaded again,
    /// up to seven times.
    using Use = std::function<bool(const std::string& url, const SharedBufferRef& content)>;
    using Tell = std::function<void(const std::string& url)>;

    /// `fail` is called when the download failed on both URLs, `begin` each time before the attempts on a URL.
    void FetchPack(const std::string& path, Use use, Tell fail, Tell begin = {}) {
        Send({path, std::move(use), std::move(fail), std::move(begin)});
    }
    /// Downloads the text with the newest version, never from a cache.
    void FetchVersion(Use use, Tell fail, Tell begin) { Send({"", std::move(use), std::move(fail), std::move(begin)}); }

private:
    static constexpr int tries = 8;    // for each file on each URL

    struct Fetch {
        std::string path;    // empty for the version
        Use use;
        Tell fail, begin;
        std::string base{}, url{};    // of the last attempt
        std::string failed{};         // the URL that has used up its attempts
        Attempts attempts{};          // one for each file of this URL that `use` has refused
    };

    void Send(Fetch fetch);
    void OnAnswer(Fetch fetch, bool ok, const SharedBufferRef& content);
    void MarkUpdateUrlFail(const std::string& url);
    bool AllUpdateUrlFail() const;

    // Never cleared while the client runs: once both are set, the first failure ends a download.
    bool updateUrl1Fail = false, updateUrl2Fail = false;
    Lifeline lifeline;
};

}    // namespace client
