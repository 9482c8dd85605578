#include "core/host/WebGLChannelAgent.h"

#include <algorithm>

#include "core/host/SystemInfos.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/json/JsonUtil.h"
#include "core/native/ChannelAgent.h"
#include "core/native/DeviceTool.h"
#include "core/page/JxSDKManagerHandler.h"
#include "engine/base/Base64.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

constexpr const char* fallbackUrlsKey = "WebGLChannelAgent_QueryFallbackUrls";
constexpr const char* failedUrlsKey = "WebGLChannelAgent_FailedQueryUrls";
constexpr const char* pixelRatioKey = "QualityData.default_pixel_ratio";

bool IsHost(WebGLPlatType type) { return WebGLPlatSetting::Get().platType == type; }

bool IsAuditUrl(const std::string& url) { return url.find('?') != std::string::npos; }

bool Contains(const std::vector<std::string>& urls, const std::string& url) {
    return std::find(urls.begin(), urls.end(), url) != urls.end();
}

std::vector<std::string> ReadUrls(const std::string& key) {
    const std::string text = WebGLPlayerPrefs::GetString(key, "");
    return text.empty() ? std::vector<std::string>() : Split(text, ',');
}

void StoreUrls(const std::set<std::string>& keys, const std::vector<std::string>& urls) {
    const std::string text = Join(urls, ",");
    bool isNew = false;
    for (const std::string& key : keys) {
        if (WebGLPlayerPrefs::GetString(key, "") == text) continue;
        WebGLPlayerPrefs::SetString(key, text);
        isNew = true;
    }
    if (isNew) WebGLPlayerPrefs::Save();    // at once, because the program may never end in order
}

}    // namespace

void WebGLChannelAgent::Describe() {
    Description<WebGLChannelAgent>("WebGLChannelAgent")
        .Static("IsWeixin", &IsWeixin)
        .Static("IsHwQuick", &IsHwQuick)
        .Static("IsByteGame", &IsByteGame)
        .Static("IsVIVO", &IsVIVO)
        .Static("IsXIAOMI", &IsXIAOMI)
        .Static("IsMgc", &IsMgc)
        .Static("IsAlipay", &IsAlipay)
        .Static("IsWeb", &IsWeb)
        .Static("IsApp", &IsApp)
        .Static("NeedSDK", &NeedSDK)
        .Static("GetQueryUrls", &GetQueryUrls)
        .Static("GetChannelID", &GetChannelID)
        .Static("SetTargetFramerate", &SetTargetFramerate)
        .Static("GetDevicePixelRatio", &GetDevicePixelRatio)
        .Static("GetDefaultPixelRatio", &GetDefaultPixelRatio)
        .Static("SetDevicePixelRatio", &SetDevicePixelRatio)
        .Static("Login", &Login)
        .Static("Logout", &Logout)
        .Static("IsOpenProfile", &IsOpenProfile)
        .StaticProperty("platSetting", &WebGLPlatSetting::Get)
        .StaticVariable("LoginEvent", &LoginEvent)
        .StaticVariable("LoginEvent2", &LoginEvent2)
        .StaticVariable("LogoutEvent", &LogoutEvent)
        .StaticVariable("FromJSCallbackEvent", &FromJSCallbackEvent);
}

void WebGLChannelAgent::Initialize() {
    if (!WebGLPlatSetting::Load()) {
        Log::Error("[WebGLChannelAgent] Error! 没有找到WebGLPlatSetting");
        return;
    }
    JxSDKManagerHandler::Instance().SetNavigaCallBack(&OnNavigaCallBack);
    if (WebGLPlatSetting::Get().queryUrl.starts_with("http://192.168")) {
        Log::Error("[WebGLChannelAgent] 注意：当前处于内网");
        SystemInfos::s_isInsideNetWork = true;
    }
}

bool WebGLChannelAgent::IsWeb() { return IsHost(WebGLPlatType::Web); }
bool WebGLChannelAgent::IsWeixin() { return IsHost(WebGLPlatType::Weixin); }
bool WebGLChannelAgent::IsHwQuick() { return IsHost(WebGLPlatType::HwQuick); }
bool WebGLChannelAgent::IsByteGame() { return IsHost(WebGLPlatType::ByteGame); }
bool WebGLChannelAgent::IsOPPO() { return IsHost(WebGLPlatType::OPPO); }
bool WebGLChannelAgent::IsVIVO() { return IsHost(WebGLPlatType::VIVO); }
bool WebGLChannelAgent::IsXIAOMI() { return IsHost(WebGLPlatType::XIAOMI); }
bool WebGLChannelAgent::IsMgc() { return IsHost(WebGLPlatType::MGC); }
bool WebGLChannelAgent::IsAlipay() { return IsHost(WebGLPlatType::Alipay); }
bool WebGLChannelAgent::IsApp() {
    return IsHost(WebGLPlatType::Android) || IsHost(WebGLPlatType::IOS) || IsHost(WebGLPlatType::Windows);
}
bool WebGLChannelAgent::NeedSDK() { return WebGLPlatSetting::Get().needSDK; }

std::string WebGLChannelAgent::GetChannelID() {
    if (const JsonObject* reply = getQueryContentTab())
        if (const JsonElement* id = reply->GetValue({"param_list", "channel_id"}))
            if (std::string text = id->ToString(); !text.empty() && !id->IsNull()) return text;
    return GetOwnChannelID();
}

std::string WebGLChannelAgent::GetOwnChannelID() {
    return NeedSDK() ? ChannelAgent::GetChannelID() : WebGLPlatSetting::Get().channelId;
}

std::string WebGLChannelAgent::GetFallbackUrlSaveKey() { return fallbackUrlsKey + GetChannelID(); }

void WebGLChannelAgent::SaveFallbackUrl(const JsonArray* fallbackUrlData) {
    if (!fallbackUrlData) return;
    std::vector<std::string> urls;
    for (const JsonElement& element : *fallbackUrlData)
        if (const std::string url = JsonUtil::ToUrl(element.ToString()); !Contains(urls, url)) urls.push_back(url);
    StoreUrls(GetFallbackKeys(), urls);
    // The reply says whether to ask an audit URL. But servers often name the app's own URLs, even dead ones.
    const std::vector<std::string> own = GetOwnInitUrls();
    std::vector<std::string> failed = ReadUrls(failedUrlsKey);
    std::erase_if(failed, [&](const std::string& url) { return IsAuditUrl(url) && !Contains(own, url); });
    StoreUrls({failedUrlsKey}, failed);
}

std::set<std::string> WebGLChannelAgent::GetFallbackKeys() {
    // The next start reads the URLs before it has a reply, so its channel id may be a different one.
    return {GetFallbackUrlSaveKey(), fallbackUrlsKey + GetOwnChannelID()};
}

void WebGLChannelAgent::OnQueryAnswered(const std::vector<std::string>& queryUrls, std::size_t answered) {
    const auto withoutValues = [](const std::string& url) { return url.substr(0, url.find('?')); };
    const std::string good = withoutValues(queryUrls.at(answered));
    const std::vector<std::string> failedBefore = ReadUrls(failedUrlsKey);
    std::vector<std::string> failed;
    std::copy_if(failedBefore.begin(), failedBefore.end(), std::back_inserter(failed), &IsAuditUrl);
    for (std::size_t i = 0; i < queryUrls.size(); ++i) {
        const std::string url = withoutValues(queryUrls[i]);
        if (url != good && (i < answered || Contains(failedBefore, url))) failed.push_back(url);
    }
    StoreUrls({failedUrlsKey}, failed);

    // Keep this URL even if the reply names only others: they may all be wrong.
    if (Contains(GetOwnInitUrls(), good)) return;
    for (const std::string& key : GetFallbackKeys()) {
        std::vector<std::string> urls = ReadUrls(key);
        if (Contains(urls, good)) continue;
        urls.push_back(good);
        StoreUrls({key}, urls);
    }
}

void WebGLChannelAgent::OnQueryFailed(bool wasAudit) {
    std::vector<std::string> failed = ReadUrls(failedUrlsKey);
    const bool hasUsual = !GetInitUrls(false).empty(), hadFailed = std::erase_if(failed, &IsAuditUrl) > 0;
    if (wasAudit && (hasUsual || !hadFailed)) {
        std::vector<std::string> urls = ReadUrls(fallbackUrlsKey + GetOwnChannelID());
        if (hasUsual)    // otherwise the app's own audit URL is the last resort
            for (const std::string& url : GetOwnInitUrls()) urls.push_back(url);
        std::copy_if(urls.begin(), urls.end(), std::back_inserter(failed), &IsAuditUrl);
    }
    StoreUrls({failedUrlsKey}, failed);
}

void WebGLChannelAgent::OnDownloadsFailed(const std::string& queryUrl) {
    std::vector<std::string> failed = ReadUrls(failedUrlsKey);
    std::erase_if(failed, &IsAuditUrl);    // the next start asks them again, as one of them may be the only good URL
    failed.push_back(queryUrl.substr(0, queryUrl.find('?')));
    StoreUrls({failedUrlsKey}, failed);
}

std::vector<std::string> WebGLChannelAgent::GetOwnInitUrls() {
    return Split(NeedSDK() ? ChannelAgent::GetInitUrl() : WebGLPlatSetting::Get().queryUrl, ',');
}

std::vector<std::string> WebGLChannelAgent::GetInitUrls(bool getAudit) {
    std::vector<std::string> urls = ReadUrls(GetFallbackUrlSaveKey());
    for (const std::string& url : GetOwnInitUrls())
        if (!Contains(urls, url)) urls.push_back(url);
    std::erase_if(urls, [&](const std::string& url) { return IsAuditUrl(url) != getAudit; });
    // The latest failure comes last. Failed audit URLs are left out, as the usual ones are only asked if there is none for audits.
    for (const std::string& url : ReadUrls(failedUrlsKey))
        if (std::erase(urls, url) > 0 && !getAudit) urls.push_back(url);
    return urls;
}

std::vector<std::string> WebGLChannelAgent::GetQueryUrlArray(bool getAudit) {
    std::vector<std::string> urls = GetInitUrls(getAudit);
    for (std::string& url : urls) url = QueryUrlFormat(url);
    return urls;
}

std::string WebGLChannelAgent::GetAuditQueryUrl() {
    const std::vector<std::string> urls = GetQueryUrlArray(true);
    return urls.empty() ? std::string() : urls.front();
}

std::string WebGLChannelAgent::QueryUrlFormat(const std::string& initUrl) {
    const std::string device = DeviceTool::GetDeviceID();
    if (!IsAuditUrl(initUrl))
        return Format("{0}?os={1}&plat={2}&pkg={3}&data={4}&device={5}", initUrl, GetOSStr(), GetChannelID(), GetPkg(),
                      GetSdkConfigData(), device);
    std::string url = initUrl;
    const std::pair<const char*, std::string> values[] = {
        {"{{plat}}", GetChannelID()},    {"{{pkg}}", GetPkg()},  {"{{asset}}", ""},
        {"{{device}}", device},          {"{{os}}", GetOSStr()}, {"{{speed}}", ""},
        {"{{data}}", GetSdkConfigData()}};
    for (const auto& [place, value] : values) url = Replace(std::move(url), place, value);
    return url;
}

std::string WebGLChannelAgent::GetPkg() { return NeedSDK() ? DeviceFacts::Get().version : std::string(); }
std::string WebGLChannelAgent::GetSdkConfigData() { return NeedSDK() ? ToBase64(ChannelAgent::GetInitData()) : std::string(); }
std::string WebGLChannelAgent::GetUserDataPath() { return DeviceFacts::Get().dataPath.string(); }

void WebGLChannelAgent::SetTargetFramerate(int fps) {
    Log::Info("[WebGLChannelAgent] SetTargetFramerate {0}", fps);
    if (!IsWeixin()) DeviceFacts::Get().targetFrameRate = fps;
}

float WebGLChannelAgent::GetDefaultPixelRatio() {
    if (defaultPixelRatio != 0) return defaultPixelRatio;
    if (WebGLPlayerPrefs::HasKey(pixelRatioKey)) return defaultPixelRatio = WebGLPlayerPrefs::GetFloat(pixelRatioKey, 0);
    defaultPixelRatio = GetDevicePixelRatio();
    WebGLPlayerPrefs::SetFloat(pixelRatioKey, defaultPixelRatio);
    return defaultPixelRatio;
}

void WebGLChannelAgent::SetDevicePixelRatio(float pixelRatio) {
    Log::Info("[WebGLChannelAgent] SetDevicePixelRatio {0}", pixelRatio);
    SystemInfos::s_devicePixelRatio = pixelRatio;
}

void WebGLChannelAgent::SetDiskCacheMode(int cacheMode, float cacheInterval, int cacheCount, int maxCountPerFrame) {
    Log::Info("[WebGLChannelAgent] SetDiskCacheMode {0}, cacheInterval:{1}, cacheCount:{2}, maxCountPerFrame:{3}", cacheMode,
              cacheInterval, cacheCount, maxCountPerFrame);
}

bool WebGLChannelAgent::IsOpenProfile() {
    return WebGLPlatSetting::Get().useProfile || WebGLPlayerPrefs::GetInt("openprofile_kp62", 0) == 1;
}

void WebGLChannelAgent::Login(const std::string& userInfoJson) {
    if (NeedSDK())
        JxSDKManagerHandler::Instance().PostFunMessage("call_login", userInfoJson, {});
    else
        OnLogin("{error: \"Interface is invalid at editor mode\"}");
}

void WebGLChannelAgent::Logout(const std::string& userInfo) {
    if (NeedSDK())
        JxSDKManagerHandler::Instance().PostFunMessage("call_logout", userInfo, {});
    else
        OnLogout("");
}

void WebGLChannelAgent::OnNavigaCallBack(const std::string& infoStr) {
    std::vector<std::string> infos;
    try {
        infos = JsonUtil::FromJson<std::vector<std::string>>(infoStr).value_or(std::vector<std::string>());
    } catch (const std::exception&) {
        // The exception's text would quote the message, which may contain the player's login data.
        Log::Error("[WebGLChannelAgent] OnNavigaCallBack: the message is not a list of texts");
        return;
    }
    const auto entry = [&](std::size_t index) { return index < infos.size() ? infos[index] : std::string(); };
    const std::string kind = entry(0), detail = entry(1);
    Log::Info("SDK OnNavigaCallBack:{0}", kind);
    if (kind == "LoginCallBack")
        OnLogin(detail);
    else if (kind == "LoginCallBack2")
        OnLogin2(detail);
    else if (kind == "logoutCallBack")
        OnLogout(detail);
    else
        OnOtherCallback(infos);
}

void WebGLChannelAgent::OnLogin(const std::string& loginInfo) { LoginEvent(loginInfo); }
void WebGLChannelAgent::OnLogin2(const std::string& loginInfo) { LoginEvent2(loginInfo); }
void WebGLChannelAgent::OnLogout(const std::string& logoutInfo) { LogoutEvent(logoutInfo); }
void WebGLChannelAgent::OnOtherCallback(const std::vector<std::string>& infos) { FromJSCallbackEvent(infos); }

}    // namespace client
