#pragma once

#include <functional>
#include <string>

#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "engine/base/Lifeline.h"

namespace client {

/// Fetches files from below the update URL. When all attempts on one URL have failed, the other takes over.
class UpdateFetcher {
public:
    /// Takes the content, and owns the buffer. False when it is no good: it is then fetched once more.
    using Use = std::function<bool(const std::string& url, const SharedBufferRef& content)>;
    using Tell = std::function<void(const std::string& url)>;

    /// `fail` is called when no URL has it, `begin` each time before the attempts on a URL.
    void FetchPack(const std::string& path, Use use, Tell fail, Tell begin = {}) {
        Send({path, std::move(use), std::move(fail), std::move(begin)});
    }
    /// The text that names the newest version, never from a cache.
    void FetchVersion(Use use, Tell fail, Tell begin) { Send({"", std::move(use), std::move(fail), std::move(begin)}); }

private:
    struct Fetch {
        std::string path;    // empty: the version
        Use use;
        Tell fail, begin;
        std::string base{}, url{};    // where it was last asked for
        bool wasBroken = false;
    };

    void Send(Fetch fetch);
    void OnAnswer(Fetch fetch, bool ok, const SharedBufferRef& content);
    void MarkUpdateUrlFail(const std::string& url);
    bool AllUpdateUrlFail() const;

    // Never cleared in a run: once both are set, the first failure ends a download.
    bool updateUrl1Fail = false, updateUrl2Fail = false;
    Lifeline lifeline;
};

}    // namespace client
