#include "profiling/WebGLProfiles.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "engine/base/Format.h"
#include "profiling/assets/WebGLABProfile.h"
#include "profiling/assets/WebGLAssetProfile.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/assets/WebGLEffectProfile.h"
#include "profiling/assets/WebGLGoProfile.h"
#include "profiling/assets/WebGLLoadProfile.h"
#include "profiling/assets/WebGLMemoryProfile.h"
#include "profiling/assets/WebGLParticleSystemProfile.h"
#include "profiling/assets/WebGLSkinProfile.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "profiling/capture/WebGLGLRenderInfoProfile.h"
#include "profiling/timing/WebGLCpuProfile.h"
#include "profiling/timing/WebGLErrorLogProfile.h"
#include "profiling/timing/WebGLFpsProfile.h"
#include "profiling/timing/WebGLSceneProfile.h"
#include "profiling/verify/WebGLVerifyProfiles.h"

namespace client {
namespace {

template <class... Profiles>
void MakeProfiles() {
    (WebGLProfiles::GetProfile<Profiles>(), ...);
}

template <class Call>
void ForEachProfile(Call call) {
    for (const auto& profile : WebGLProfiles::profileList)
        if (profile) call(*profile);
}

}    // namespace

const std::string& WebGLProfiles::GetTitle() {
    static std::string fileTitle;    // stays across restarts, so that all reports of a run belong together
    if (fileTitle.empty() && WebGLLoadUtility::iWebglLoad) fileTitle = WebGLLoadUtility::iWebglLoad->GetReportTitle();
    return fileTitle;
}

void WebGLProfiles::OpenProfile() {
    isOpen = true;
    profileList = {};
    MakeProfiles<WebGLFpsProfile, WebGLErrorLogProfile, WebGLCpuProfile, WebGLGLRenderInfoProfile, WebGLMemoryProfile,
                 WebGLDownloadProfile, WebGLLoadProfile, WebGLAssetProfile, WebGLGoProfile, WebGLABProfile,
                 WebGLParticleSystemProfile, WebGLSkinProfile, WebGLEffectProfile, WebGLSceneProfile, WebGLFrameDebugProfile,
                 WebGLVerifyProfiles>();
}

void WebGLProfiles::Update() {
    if (isOpen) ForEachProfile([](WebGLBaseProfile& profile) { profile.Update(); });
}

void WebGLProfiles::OnGameStop() {
    isOpen = false;
    ForEachProfile([](WebGLBaseProfile& profile) { profile.OnGameStop(); });
    profileList = {};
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
    if (isOpen) ForEachProfile([](WebGLBaseProfile& profile) { profile.OnEnterGameScene(); });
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
