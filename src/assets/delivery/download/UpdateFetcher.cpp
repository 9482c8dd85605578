#include "assets/delivery/download/UpdateFetcher.h"

#include "assets/delivery/download/ContentRequests.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "core/ServiceCalls.h"
#include "engine/base/Clock.h"
#include "engine/base/Random.h"

namespace client {

void UpdateFetcher::Start(Fetch fetch) { Send(fetches.emplace_back(std::make_shared<Fetch>(std::move(fetch)))); }

void UpdateFetcher::Send(const FetchRef& fetch) {
    constexpr int tries = 8, timeout = 60;
    fetch->base = WebGLUpdateUrl::GetUpdateUrl();
    fetch->sentTime = Clock::RealTime();
    const bool isVersion = fetch->path.empty();
    const std::string url = fetch->url = isVersion ? Format("{0}/version.txt?version={1}", fetch->base, 1 + Random::Below(999999))
                                                   : Format("{0}/{1}", fetch->base, fetch->path);
    const auto onAnswer = [this, fetch, url, number = ++fetch->sendCount](bool ok, const SharedBufferRef& content) {
        OnAnswer(fetch, url, number, ok, content);
    };
    if (isVersion)
        WebGLLoadUtility::RequestGet(
            url, [onAnswer](bool ok, const std::string& text) { onAnswer(ok, WebGLSharedBuffers::Wrap(text, "version.txt")); },
            tries, timeout);
    else
        WebGLLoadUtility::RequestGetLzma(url, onAnswer, tries, timeout, true);
}

void UpdateFetcher::OnAnswer(const FetchRef& fetch, const std::string& url, int number, bool ok, const SharedBufferRef& content) {
    const bool isWanted = IsRunning(fetch);
    if (!ok || !isWanted) WebGLSharedBuffers::Release(content, WebGLSharedBuffers::DestroyType::Immediate);
    // A late success is as good as any, a late failure tells nothing new.
    if (!isWanted || (!ok && number != fetch->sendCount)) return;
    if (ok) {
        const double startTime = Clock::Seconds();
        const bool isGood = fetch->use(url, content);
        LogIfSlow(fetch->path, startTime);
        if (isGood) std::erase(fetches, fetch);
        if (!IsRunning(fetch)) return;
        WebGLLoadCache::DropFile(fetch->path);    // or every start would find it again
        if (!std::exchange(fetch->wasBroken, true)) {
            Send(fetch);
            return;
        }
    }
    MarkUpdateUrlFail(fetch->base);
    if (AllUpdateUrlFail()) {
        // While the phone changes its network, all attempts are over within a moment.
        constexpr float moment = 1, pause = 1;
        constexpr int retries = 5;
        if (!ok && Clock::RealTime() - fetch->sentTime < moment && ++fetch->retryCount <= retries) {
            fetch->retryTime = Clock::RealTime() + pause;
            return;
        }
        std::erase(fetches, fetch);
        fetch->fail(url);
        return;
    }
    WebGLUpdateUrl::SwitchUpdateUrl(fetch->base);
    Send(fetch);
}

void UpdateFetcher::MarkUpdateUrlFail(const std::string& url) {
    if (url == WebGLUpdateUrl::UpdateUrl1())
        updateUrl1Fail = true;
    else if (url == WebGLUpdateUrl::UpdateUrl2())
        updateUrl2Fail = true;
}

bool UpdateFetcher::AllUpdateUrlFail() const {
    return updateUrl1Fail && (updateUrl2Fail || WebGLUpdateUrl::UpdateUrl2().empty());
}

void UpdateFetcher::Update() {
    for (const FetchRef& fetch : std::vector(fetches))
        if (fetch->retryTime > 0 && Clock::RealTime() >= fetch->retryTime) {
            fetch->retryTime = 0;
            Send(fetch);
        }
    LookForSilence();
}

// A server that takes a request and never answers would cost all tries with their time-outs: minutes. So when the first one
// keeps us waiting, we look whether a second request for the file gets any answer, and if not, turn to the other server.
// What the first one still sends is welcome.
void UpdateFetcher::LookForSilence() {
    constexpr float patience = 5;
    constexpr int timeout = 5;
    if (WebGLUpdateUrl::UpdateUrl2().empty()) return;
    for (const FetchRef& fetch : fetches) {
        if (fetch->wasChecked || fetch->base != WebGLUpdateUrl::UpdateUrl1() || Clock::RealTime() - fetch->sentTime < patience)
            continue;
        fetch->wasChecked = true;
        ContentRequests::Send({.url = fetch->url, .timeout = timeout}, [this, fetch, base = fetch->base](WebAnswer answer) {
            if (answer.status != 0 || fetch->base != base || !IsRunning(fetch)) return;
            WebGLUpdateUrl::SwitchUpdateUrl(base);
            Send(fetch);
        });
    }
}

}    // namespace client
