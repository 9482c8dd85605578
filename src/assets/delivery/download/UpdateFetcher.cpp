#include "assets/delivery/download/UpdateFetcher.h"

#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "core/ServiceCalls.h"
#include "engine/base/Clock.h"
#include "engine/base/Random.h"

namespace client {

void UpdateFetcher::Send(Fetch fetch) {
    constexpr int timeout = 60;
    const bool isVersion = fetch.path.empty();
    // Turns to the other URL, and again if the probe has switched back meanwhile. One URL may begin with the other, so
    // `SwitchUpdateUrl` alone can't tell.
    if (fetch.failed == WebGLUpdateUrl::GetUpdateUrl()) WebGLUpdateUrl::SwitchUpdateUrl(fetch.failed);
    fetch.base = WebGLUpdateUrl::GetUpdateUrl();
    fetch.url = isVersion ? Format("{0}/version.txt?version={1}", fetch.base, 1 + Random::Below(999999))
                          : Format("{0}/{1}", fetch.base, fetch.path);
    if (fetch.begin) fetch.begin(fetch.url);
    const bool isFirst = fetch.base == WebGLUpdateUrl::UpdateUrl1();
    const bool isLastServer =
        isFirst ? updateUrl2Fail || WebGLUpdateUrl::UpdateUrl2().empty() : updateUrl1Fail || WebGLUpdateUrl::UpdateUrl1().empty();
    fetch.attempts.mayPause = isLastServer;
    fetch.attempts.isVital = true;
    const auto onAnswer = lifeline.Tie([this, fetch](bool ok, const SharedBufferRef& content) { OnAnswer(fetch, ok, content); });
    if (!isVersion) return ContentRequests::GetPack(fetch.url, onAnswer, tries, timeout, true, fetch.attempts);
    const auto onText = [onAnswer](bool ok, const std::string& text) {
        onAnswer(ok, WebGLSharedBuffers::Wrap(text, "version.txt"));
    };
    ContentRequests::GetStartText(ContentRequests::ForFile(fetch.url, Attempts(), timeout), onText, tries, isLastServer);
}

void UpdateFetcher::OnAnswer(Fetch fetch, bool ok, const SharedBufferRef& content) {
    if (ok) {
        const double startTime = Clock::Seconds();
        const bool isGood = fetch.use(fetch.url, content);
        LogIfSlow(fetch.path, startTime);
        if (isGood) return;
        WebGLLoadCache::DropFile(fetch.path);          // otherwise every start would read it again
        fetch.attempts.Fail(WebResult::BadContent);    // another server may have a good file
        if (fetch.attempts.CountFailed() < tries) return Send(std::move(fetch));
    } else {
        WebGLSharedBuffers::Release(content, WebGLSharedBuffers::DestroyType::Immediate);
    }
    MarkUpdateUrlFail(fetch.base);
    if (AllUpdateUrlFail()) return fetch.fail(fetch.url);
    fetch.failed = fetch.base;
    fetch.attempts = Attempts();
    Send(std::move(fetch));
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

}    // namespace client
