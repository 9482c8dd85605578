#pragma once

#include <set>
#include <string>
#include <vector>

#include "core/host/WebGLPlatSetting.h"
#include "core/json/JsonElement.h"
#include "engine/base/Callback.h"

namespace client {

/// Knows the host that the client runs in, its channel, and where the query servers are. Main thread only.
class WebGLChannelAgent {
public:
    static void Describe();

    /// Reads the platform setting. Called at every start of the root.
    static void Initialize();

    static bool IsWeb();
    static bool IsWeixin();
    static bool IsHwQuick();
    static bool IsByteGame();
    static bool IsOPPO();
    static bool IsVIVO();
    static bool IsXIAOMI();
    static bool IsMgc();
    static bool IsAlipay();
    static bool IsApp();
    /// Whether a channel SDK supplies the channel and handles login and logout.
    static bool NeedSDK();

    /// The id from the query reply. Before there is one, that of the SDK or of the setting.
    static std::string GetChannelID();
    static std::string GetFallbackUrlSaveKey();
    /// Stores the query URLs of a reply for the next start. Null changes nothing.
    static void SaveFallbackUrl(const JsonArray* fallbackUrlData);
    /// Call it when a query URL has answered a start. The next start asks the URLs that have failed after all others.
    /// `queryUrls` are those of this start, from `GetQueryUrls`.
    static void OnQueryAnswered(const std::vector<std::string>& queryUrls, std::size_t answered);
    /// Call it when a start has ended without an answer. If it asked an audit URL, the next start asks the usual URLs. If they
    /// fail as well, audit URLs are asked again.
    static void OnQueryFailed(bool wasAudit);
    /// Call it when the downloads that a query URL has named have failed. The next start asks this URL last: its server may
    /// have been forgotten.
    static void OnDownloadsFailed(const std::string& queryUrl);

    // The URLs of the query servers, stored ones first, but those that have failed last. URLs with a "?" are for audits.
    static std::vector<std::string> GetInitUrls(bool getAudit);
    static std::vector<std::string> GetQueryUrlArray(bool getAudit);
    static std::vector<std::string> GetQueryUrls() { return GetQueryUrlArray(false); }
    /// Empty when there is none.
    static std::string GetAuditQueryUrl();
    /// Adds the values that a query server expects. They are not escaped: the servers don't decode them.
    static std::string QueryUrlFormat(const std::string& initUrl);
    static std::string GetPkg();
    static std::string GetSdkConfigData();
    static std::string GetOSStr() { return "android"; }
    static std::string GetUserDataPath();

    static void SetTargetFramerate(int fps);
    /// The pixel ratio of the host page. 0 on a phone, which has no page.
    static float GetDevicePixelRatio() { return 0; }
    static float GetDefaultPixelRatio();
    static void SetDevicePixelRatio(float pixelRatio);
    static void SetDiskCacheMode(int cacheMode, float cacheInterval, int cacheCount, int maxCountPerFrame);
    static bool IsOpenProfile();

    // Login and logout through the host page. Without an SDK the callback runs inside the call.
    static void Login(const std::string& userInfoJson);
    static void Logout(const std::string& userInfo);
    /// A message of the host page: a JSON list of texts, the first of which names its kind.
    static void OnNavigaCallBack(const std::string& infoStr);
    static void OnLogin(const std::string& loginInfo);
    static void OnLogin2(const std::string& loginInfo);
    static void OnLogout(const std::string& logoutInfo);
    static void OnOtherCallback(const std::vector<std::string>& infos);

    // Set by the scripts.
    using TextCallback = Callback<void(const std::string&)>;
    static inline TextCallback LoginEvent, LoginEvent2, LogoutEvent;
    static inline Callback<void(const std::vector<std::string>&)> FromJSCallbackEvent;

    /// Returns the parsed query reply, or null before it has arrived.
    static inline const JsonObject* (*getQueryContentTab)() = [] { return static_cast<const JsonObject*>(nullptr); };

private:
    static std::string GetOwnChannelID();
    static std::set<std::string> GetFallbackKeys();
    static std::vector<std::string> GetOwnInitUrls();
    static inline float defaultPixelRatio = 0;    // 0: not read yet
};

}    // namespace client
