#include "assets/delivery/download/WebGLUpdateUrl.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace client {

void WebGLUpdateUrl::Init(const std::string& url1, const std::string& url2, const SetDataCDN& setDataCDNFunc) {
    constexpr std::string_view checkFileName = "SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt";
    constexpr std::string_view gameFolder = "game/";
    updateUrl1 = url1;
    updateUrl2 = url2;
    setDataCDN = setDataCDNFunc;
    SetCurUpdateUrl(url1);
    const std::size_t game = url1.find(gameFolder);
    checkFileUrl = game == std::string::npos ? url1 : url1.substr(0, game + gameFolder.size());
    if (!checkFileUrl.ends_with('/')) checkFileUrl += '/';
    checkFileUrl += checkFileName;
    isInit = true;
}

void WebGLUpdateUrl::SetCurUpdateUrl(const std::string& url) {
    if (url == curUpdateUrl) return;
    curUpdateUrl = url;
    setDataCDN(Replace(Replace(url, "PackagedFiles/dxt", ""), "PackagedFiles/", ""));
}

void WebGLUpdateUrl::SwitchUpdateUrl(const std::string& failUrl) {
    if (failUrl.find(curUpdateUrl) == std::string::npos) return;
    if (curUpdateUrl == updateUrl1 && !updateUrl2.empty())
        SetCurUpdateUrl(updateUrl2);
    else if (curUpdateUrl == updateUrl2)
        SetCurUpdateUrl(updateUrl1);
}

void WebGLUpdateUrl::Update() {
    constexpr int interval = 10, tries = 2, timeout = 10;
    if (!isInit || Clock::RealTime() - interval <= static_cast<float>(lastUpadateTime)) return;
    lastUpadateTime = static_cast<int>(Clock::RealTime());
    if (curUpdateUrl == updateUrl1) return;
    WebGLLoadUtility::RequestGet(
        checkFileUrl,
        [](bool ok, const std::string&) {
            if (ok) SwitchUpdateUrl(updateUrl2);
        },
        tries, timeout);
}

void WebGLUpdateUrl::OnGameStop() {
    updateUrl1.clear();
    updateUrl2.clear();
    checkFileUrl.clear();
    setDataCDN = nullptr;
    SetCurUpdateUrl({});
    isInit = false;
}

std::string WebGLUpdateUrl::PathBelowBase(const std::string& url) {
    // A request may outlive a change of the base.
    for (const std::string& base : {curUpdateUrl, updateUrl1, updateUrl2})
        if (!base.empty() && url.starts_with(base + "/")) return url.substr(base.size() + 1);
    return {};
}

}    // namespace client
