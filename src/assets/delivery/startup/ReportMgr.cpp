#include "assets/delivery/startup/ReportMgr.h"

#include "core/host/WebGLChannelAgent.h"
#include "core/json/JsonUtil.h"
#include "core/lua/ClientUtil.h"
#include "core/native/DeviceTool.h"
#include "core/util/StringUtil.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Describe.h"

namespace client {

/// State that outlives a restart.
struct ReportMgr::Lasting {
    std::optional<JsonObject> queryTab;
};

ReportMgr::Lasting ReportMgr::lasting;
std::optional<JsonObject>& ReportMgr::queryTab = lasting.queryTab;

void ReportMgr::Describe() {
    Description<ReportMgr>("ReportMgr")
        .StaticOnly()
        .Static("Step", Step)
        .Static("GetDeviceID", GetDeviceID)
        .Static("GetDeviceModel", GetDeviceModel)
        .Static("GetDeviceSystem", GetDeviceSystem)
        .Static("GetReportPlatName", GetReportPlatName);
}

void ReportMgr::Step(std::int32_t stepId) {
    constexpr int timeout = 60;
    const std::string url = GetReportUrl();
    if (url.empty()) {
        Log::Error("[ReportMgr] url为空，请补上！！！");
        return;
    }
    const std::string line = Format("{0}\t{1}\t{2}\t{3}\t-\t{4}\t-\t-\t-\t-\t{5}\t{6}\t{7}\t{8}\t{9}\t{10}\t{11}", 12, "kp62",
                                    "cn", GetAgentID(), StrToInt32(WebGLChannelAgent::GetChannelID()), stepId, GetDeviceSystem(),
                                    GetDeviceModel(), GetDeviceID(), GetPackageVersion(), GetAssetVersion(), GetReportPlatName());
    ClientUtil::RequestPost(url, line, {}, timeout);
}

const JsonObject* ReportMgr::GetQueryTab() {
    if (!lasting.queryTab)
        if (const JsonObject* reply = WebGLChannelAgent::getQueryContentTab()) lasting.queryTab = *reply;
    return lasting.queryTab ? &*lasting.queryTab : nullptr;
}

std::string ReportMgr::GetText(std::initializer_list<std::string_view> path) {
    const JsonObject* reply = GetQueryTab();
    const JsonElement* text = reply ? reply->GetValue(path) : nullptr;
    return text && !text->IsNull() ? text->ToString() : std::string();
}

std::string ReportMgr::GetReportUrl() {
    const JsonObject* reply = GetQueryTab();
    const bool hasSecond = reply && reply->GetValue({"param_list", "report_url2"});
    return JsonUtil::ToUrl(GetText({"param_list", hasSecond ? "report_url2" : "report_url"}));
}

std::string ReportMgr::GetAgentID() { return GetText({"param_list", "agent_id"}); }
std::string ReportMgr::GetPackageVersion() { return GetText({"version_info", "package_info", "version"}); }
std::string ReportMgr::GetAssetVersion() { return GetText({"version_info", "assets_info", "version"}); }

std::string ReportMgr::GetDeviceID() { return DeviceTool::GetDeviceID(); }
std::string ReportMgr::GetDeviceModel() { return DeviceFacts::Get().model; }
std::string ReportMgr::GetDeviceSystem() { return DeviceFacts::Get().operatingSystem; }

std::int32_t ReportMgr::StrToInt32(std::string_view text) {
    std::uint32_t number = 0;
    for (std::size_t i = 0; i < 4 && i < text.size(); ++i) number |= std::uint32_t{static_cast<std::uint8_t>(text[i])} << 8 * i;
    return static_cast<std::int32_t>(number);
}

}    // namespace client
