#include "profiling/WebGLProfiles.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "engine/base/Format.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/web/Web.h"
#include "profiling/ProfileWindow.h"
#include "profiling/WebGLGenerateReports.h"
#include "profiling/assets/WebGLABProfile.h"
#include "profiling/assets/WebGLAssetProfile.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/assets/WebGLEffectProfile.h"
#include "profiling/assets/WebGLGoProfile.h"
#include "profiling/assets/WebGLLoadProfile.h"
#include "profiling/assets/WebGLMemoryProfile.h"
#include "profiling/assets/WebGLParticleSystemProfile.h"
#include "profiling/assets/WebGLShaderProfile.h"
#include "profiling/assets/WebGLSkinProfile.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "profiling/capture/WebGLGLRenderInfoProfile.h"
#include "profiling/logs/WebGLErrorLogProfile.h"
#include "profiling/logs/WebGLLuaProfile.h"
#include "profiling/logs/WebGLSocketProfile.h"
#include "profiling/timing/WebGLCpuProfile.h"
#include "profiling/timing/WebGLFpsProfile.h"
#include "profiling/timing/WebGLLoginProfile.h"
#include "profiling/timing/WebGLPowerProfile.h"
#include "profiling/timing/WebGLSceneProfile.h"
#include "profiling/timing/WebGLUIProfile.h"
#include "profiling/verify/WebGLVerifyProfiles.h"
#include "render/kernel/SRPScheduler.h"

namespace client {
namespace {

struct Kind {
    const char* className;
    std::unique_ptr<WebGLBaseProfile> (*make)();
};

template <class Profile>
std::unique_ptr<WebGLBaseProfile> Make() {
    return std::make_unique<Profile>();
}

constexpr int downloadSeconds = 60;
constexpr std::size_t largestReport = 256 * 1024 * 1024;    // tables that all devices share may be long
constexpr int profileCount = static_cast<int>(WebGLProfileType::MaxCount);

// By type.
#define KIND(name) \
    { #name, &Make < name> }
constexpr std::array<Kind, profileCount> kinds = {{
    KIND(WebGLLuaProfile),          KIND(WebGLFpsProfile),
    KIND(WebGLErrorLogProfile),     KIND(WebGLCpuProfile),
    KIND(WebGLGLRenderInfoProfile), KIND(WebGLMemoryProfile),
    KIND(WebGLDownloadProfile),     KIND(WebGLLoadProfile),
    KIND(WebGLAssetProfile),        KIND(WebGLGoProfile),
    KIND(WebGLABProfile),           KIND(WebGLLoginProfile),
    KIND(WebGLPowerProfile),        KIND(WebGLParticleSystemProfile),
    KIND(WebGLSkinProfile),         KIND(WebGLEffectProfile),
    KIND(WebGLSceneProfile),        KIND(WebGLUIProfile),
    KIND(WebGLFrameDebugProfile),   KIND(WebGLVerifyProfiles),
    KIND(WebGLSocketProfile),       KIND(WebGLShaderProfile),
}};
#undef KIND

Routine Download(WebRequest request, std::function<void(const WebAnswer&)> callback) {
    WebCall call(std::move(request));
    const WebAnswer answer = co_await call;
    callback(answer);
}

template <class Call>
void ForEachProfile(Call call) {
    for (const auto& profile : WebGLProfiles::profileList)
        if (profile) call(*profile);
}

}    // namespace

// Set by the window after each restart.
struct WebGLProfiles::Host {
    std::string reportUrl, gameId;
    GetBatteryAction getBatteryAsyncAction;
    GetPixelRatioAction getPixelRatioAction;
    ChangePixelRatioAction setPixelRatioAction;
    LuaCollectgarbageAction luaCollectgarbageAction;
};
WebGLProfiles::Host WebGLProfiles::host;

const std::string& WebGLProfiles::GetTitle() {
    static std::string fileTitle;    // stays across restarts, so that all reports of a run belong together
    if (fileTitle.empty() && WebGLLoadUtility::iWebglLoad) fileTitle = WebGLLoadUtility::iWebglLoad->GetReportTitle();
    return fileTitle;
}

void WebGLProfiles::SetReportUrl(const std::string& url, const std::string& id) {
    host.reportUrl = url;
    host.gameId = id;
}
const std::string& WebGLProfiles::GetReportGameId() { return host.gameId; }

void WebGLProfiles::DownloadFile(const std::string& fileName, const std::function<void(const WebAnswer&)>& callback) {
    const std::string name = Replace(fileName, ".", Format("_{0}.", host.gameId));
    const std::string url = Format("{0}/{1}", Replace(host.reportUrl, "/profile/report", "/json"), name);
    SRPScheduler::Instance().RunRoutine(Download({.url = url, .timeout = downloadSeconds, .maxBytes = largestReport}, callback));
}

void WebGLProfiles::SetSystemBatteryAsyncAction(const GetBatteryAction& action) { host.getBatteryAsyncAction = action; }
void WebGLProfiles::SetPixelRatioAction(const GetPixelRatioAction& getAction, const ChangePixelRatioAction& setAction) {
    host.getPixelRatioAction = getAction;
    host.setPixelRatioAction = setAction;
}
void WebGLProfiles::SetLuaCollectgarbageAction(const LuaCollectgarbageAction& action) { host.luaCollectgarbageAction = action; }

void WebGLProfiles::GetSystemBatteryAsync(const Callback<void(int)>& callback) { host.getBatteryAsyncAction(callback); }
float WebGLProfiles::GetPixelRatio() { return host.getPixelRatioAction(); }
void WebGLProfiles::SetPixelRatio(float pixelRatio) { host.setPixelRatioAction(pixelRatio); }
double WebGLProfiles::GetLuaMem() { return host.luaCollectgarbageAction("count"); }
void WebGLProfiles::SetLuaGCState(bool isLuaGC) { host.luaCollectgarbageAction(isLuaGC ? "restart" : "stop"); }

WebGLBaseProfile& WebGLProfiles::GetProfile(WebGLProfileType type) {
    const std::unique_ptr<WebGLBaseProfile>& profile = profileList.at(static_cast<std::size_t>(type));
    if (!profile) CreateProfile(type);
    return *profile;
}

void WebGLProfiles::CreateProfile(WebGLProfileType type) {
    const auto index = static_cast<std::size_t>(type);
    if (index < kinds.size()) profileList[index] = kinds[index].make();
}

std::string WebGLProfiles::GetClassName(WebGLProfileType type) {
    return Format("SrpEngine.WebGL.{0}", kinds.at(static_cast<std::size_t>(type)).className);
}

void WebGLProfiles::OpenProfile() {
    isOpen = true;
    for (int type = 0; type < profileCount; ++type) CreateProfile(static_cast<WebGLProfileType>(type));
}

void WebGLProfiles::Update() {
    if (!isOpen) return;
    WebGLGenerateReports::Update();
    ForEachProfile([](WebGLBaseProfile& profile) { profile.Update(); });
}

void WebGLProfiles::OnGameStop() {
    isOpen = false;
    ForEachProfile([](WebGLBaseProfile& profile) { profile.OnGameStop(); });
    auto old = std::exchange(profileList, {});
    // If a script that a profile has called requests the restart, the profile must outlive that call.
    if (ProfileWindow::IsAskingScripts()) MainThread::Post([held = std::make_shared<decltype(old)>(std::move(old))] {});
    WebGLGenerateReports::OnGameStop();
}

void WebGLProfiles::OnGameUpdateBegin() {
    if (isOpen) GetProfile<WebGLCpuProfile>().Begin("GameRoot_Update");
}

void WebGLProfiles::OnGameUpdateEnd() {
    if (isOpen) GetProfile<WebGLCpuProfile>().End();
}

void WebGLProfiles::OnPipelineMonitorRenderBegin() {
    if (!isOpen) return;
    GetProfile<WebGLCpuProfile>().Begin("QevRenderPipeline_Render");
    GetProfile<WebGLFrameDebugProfile>().OnPipelineMonitorRenderBegin();
}

void WebGLProfiles::OnPipelineMonitorRenderEnd() {
    if (!isOpen) return;
    GetProfile<WebGLCpuProfile>().End();
    GetProfile<WebGLFrameDebugProfile>().OnPipelineMonitorRenderEnd();
}

void WebGLProfiles::OnCameraRenderBegin(Camera& camera) {
    if (isOpen) GetProfile<WebGLFrameDebugProfile>().OnCameraRenderBegin(camera);
}

void WebGLProfiles::OnEffectEnable(SRPEffect& effect) {
    if (!isOpen) return;
    GetProfile<WebGLParticleSystemProfile>().OnEffectEnable(effect);
    GetProfile<WebGLSkinProfile>().OnEffectEnable(effect);
    GetProfile<WebGLEffectProfile>().OnEffectEnable(effect);
}

void WebGLProfiles::OnEffectDisable(SRPEffect& effect) {
    if (!isOpen) return;
    GetProfile<WebGLParticleSystemProfile>().OnEffectDisable(effect);
    GetProfile<WebGLSkinProfile>().OnEffectDisable(effect);
    GetProfile<WebGLEffectProfile>().OnEffectDisable(effect);
}

void WebGLProfiles::OnEffectDestroy(SRPEffect& effect) {
    if (!isOpen) return;
    GetProfile<WebGLParticleSystemProfile>().OnEffectDestroy(effect);
    GetProfile<WebGLSkinProfile>().OnEffectDestroy(effect);
    GetProfile<WebGLEffectProfile>().OnEffectDestroy(effect);
}

void WebGLProfiles::OnActorEnable(IActorRender& actor) {
    if (isOpen) GetProfile<WebGLSkinProfile>().OnActorRenderEnable(actor);
}

void WebGLProfiles::OnActorDisable(IActorRender& actor) {
    if (isOpen) GetProfile<WebGLSkinProfile>().OnActorRenderDisable(actor);
}

void WebGLProfiles::OnActorDestroy(IActorRender& actor) {
    if (isOpen) GetProfile<WebGLSkinProfile>().OnActorRenderDestroy(actor);
}

void WebGLProfiles::OnSceneFocusTransformChange(Transform* focus) {
    if (isOpen) GetProfile<WebGLVerifyProfiles>().SetSceneFocusTransform(focus);
}

void WebGLProfiles::OnLoadSceneBegin(const std::string& sceneName) {
    if (!isOpen) return;
    OnOtherEvent(Format("OnLoadScene {0}", sceneName));
    GetProfile<WebGLSceneProfile>().OnLoadSceneBegin(sceneName);
}

void WebGLProfiles::OnLoadSceneEnd(const std::string& sceneName) {
    if (isOpen) GetProfile<WebGLSceneProfile>().OnLoadSceneEnd(sceneName);
}

void WebGLProfiles::OnEnterGameScene() {
    if (!isOpen) return;
    WebGLGenerateReports::OnEnterGameScene();
    ForEachProfile([](WebGLBaseProfile& profile) { profile.OnEnterGameScene(); });
}

void WebGLProfiles::OnOtherEvent(const std::string& eventName) {
    if (isOpen) ForEachProfile([&](WebGLBaseProfile& profile) { profile.AddEventName(eventName); });
}

void WebGLProfiles::OnRoleLevelUp(int level) {
    if (isOpen) OnOtherEvent(Format("OnRoleLevelUp {0}", level));
}

void WebGLProfiles::OnNetClientProcessReadBufferBegin() {
    if (!isOpen) return;
    GetProfile<WebGLFpsProfile>().BeginModuleCall(FPSModuleType::Lua);
    GetProfile<WebGLCpuProfile>().Begin("NetClient_Update");
}

void WebGLProfiles::OnNetClientProcessReadBufferEnd() {
    if (!isOpen) return;
    GetProfile<WebGLFpsProfile>().EndModuleCall(FPSModuleType::Lua);
    GetProfile<WebGLCpuProfile>().End();
}

}    // namespace client
