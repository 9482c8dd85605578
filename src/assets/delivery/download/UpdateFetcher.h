#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "assets/delivery/packs/WebGLSharedBuffers.h"

namespace client {

/// Fetches files from below the update URL. When one URL has failed for good, the other takes over.
class UpdateFetcher {
public:
    /// Takes the content, and owns the buffer. False when it is no good: it is then fetched once more.
    using Use = std::function<bool(const std::string& url, const SharedBufferRef& content)>;
    /// No URL has it.
    using Fail = std::function<void(const std::string& url)>;

    void FetchPack(const std::string& path, Use use, Fail fail) {
        Start({.path = path, .use = std::move(use), .fail = std::move(fail)});
    }
    /// The text that names the newest version, never from a cache.
    void FetchVersion(Use use, Fail fail) { Start({.use = std::move(use), .fail = std::move(fail)}); }

    void Update();
    /// Forgets all, without a call.
    void Clear() { fetches.clear(); }

private:
    struct Fetch {
        std::string path;    // empty: the version
        Use use;
        Fail fail;
        std::string base{}, url{};    // where it was last asked for
        float sentTime = 0;
        float retryTime = 0;    // 0: it is on its way
        int retryCount = 0;
        int sendCount = 0;
        bool wasBroken = false;
        bool wasChecked = false;    // for silence
    };
    using FetchRef = std::shared_ptr<Fetch>;

    void Start(Fetch fetch);
    void Send(const FetchRef& fetch);
    void OnAnswer(const FetchRef& fetch, const std::string& url, int number, bool ok, const SharedBufferRef& content);
    void LookForSilence();
    bool IsRunning(const FetchRef& fetch) const { return std::find(fetches.begin(), fetches.end(), fetch) != fetches.end(); }
    void MarkUpdateUrlFail(const std::string& url);
    bool AllUpdateUrlFail() const;

    std::vector<FetchRef> fetches;
    // Once failed, a URL gets no second chance in this run.
    bool updateUrl1Fail = false, updateUrl2Fail = false;
};

}    // namespace client
