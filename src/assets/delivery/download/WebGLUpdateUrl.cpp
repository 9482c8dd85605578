#include "assets/delivery/download/WebGLUpdateUrl.h"

#include <ranges>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace client {
namespace {

// "%" is the first to be escaped, and the last to be restored.
constexpr std::pair<std::string_view, std::string_view> escapes[] = {{"%", "%25"}, {"#", "%23"}, {"?", "%3F"}};

}    // namespace

/// State that ends with the game.
struct WebGLUpdateUrl::Run {
    std::string updateUrl1, updateUrl2, curUpdateUrl;    // without "/" at the end
    std::string checkFileUrl;
    SetDataCDN setDataCDN;
    bool isInit = false;
};

/// State that outlives a restart.
struct WebGLUpdateUrl::Lasting {
    std::string assetVersion;
    int lastUpadateTime = 0;    // whole seconds
};

WebGLUpdateUrl::Run WebGLUpdateUrl::run;
WebGLUpdateUrl::Lasting WebGLUpdateUrl::lasting;

void WebGLUpdateUrl::Init(const std::string& url1, const std::string& url2, const SetDataCDN& setDataCDNFunc) {
    constexpr std::string_view checkFileName = "SdkUse-NoDelete-DeleteWill-Crash-Crash-Crash.txt";
    constexpr std::string_view gameFolder = "game/";
    run.updateUrl1 = url1;
    run.updateUrl2 = url2;
    run.setDataCDN = setDataCDNFunc;
    SetCurUpdateUrl(url1);
    const std::size_t game = url1.find(gameFolder);
    run.checkFileUrl = game == std::string::npos ? url1 : url1.substr(0, game + gameFolder.size());
    if (!run.checkFileUrl.ends_with('/')) run.checkFileUrl += '/';
    run.checkFileUrl += checkFileName;
    run.isInit = true;
}

void WebGLUpdateUrl::SetCurUpdateUrl(const std::string& url) {
    if (url == run.curUpdateUrl) return;
    run.curUpdateUrl = url;
    run.setDataCDN(Replace(Replace(url, "PackagedFiles/dxt", ""), "PackagedFiles/", ""));
}

void WebGLUpdateUrl::SwitchUpdateUrl(const std::string& failUrl) {
    if (failUrl.find(run.curUpdateUrl) == std::string::npos) return;
    if (run.curUpdateUrl == run.updateUrl1 && !run.updateUrl2.empty())
        SetCurUpdateUrl(run.updateUrl2);
    else if (run.curUpdateUrl == run.updateUrl2)
        SetCurUpdateUrl(run.updateUrl1);
}

void WebGLUpdateUrl::Update() {
    constexpr int interval = 10, tries = 2, timeout = 10;
    if (!run.isInit || Clock::RealTime() - interval <= static_cast<float>(lasting.lastUpadateTime)) return;
    lasting.lastUpadateTime = static_cast<int>(Clock::RealTime());
    if (run.curUpdateUrl == run.updateUrl1) return;
    WebGLLoadUtility::RequestGet(
        run.checkFileUrl,
        [](bool ok, const std::string&) {
            if (ok) SwitchUpdateUrl(run.updateUrl2);
        },
        tries, timeout);
}

void WebGLUpdateUrl::OnGameStop() { run = {}; }

const std::string& WebGLUpdateUrl::UpdateUrl1() { return run.updateUrl1; }
const std::string& WebGLUpdateUrl::UpdateUrl2() { return run.updateUrl2; }
const std::string& WebGLUpdateUrl::GetUpdateUrl() { return run.curUpdateUrl; }
void WebGLUpdateUrl::SetAssetVersion(const std::string& version) { lasting.assetVersion = version; }
const std::string& WebGLUpdateUrl::GetAssetVersion() { return lasting.assetVersion; }

std::string WebGLUpdateUrl::EscapeName(std::string name) {
    for (const auto& [character, escape] : escapes) name = Replace(std::move(name), character, escape);
    return name;
}

std::string WebGLUpdateUrl::PathBelowBase(const std::string& url) {
    // The base may have changed since the request was sent, so try all of them.
    for (const std::string& base : {run.curUpdateUrl, run.updateUrl1, run.updateUrl2}) {
        if (base.empty() || !url.starts_with(base + "/")) continue;
        std::string name = url.substr(base.size() + 1);
        for (const auto& [character, escape] : escapes | std::views::reverse) name = Replace(std::move(name), escape, character);
        return name;
    }
    return {};
}

}    // namespace client
