#include "core/WebGLGameEngineEvent.h"

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/download/WebGLDiskCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/warmup/ShaderWarmup.h"
#include "assets/pools/warmup/TextWarmup.h"
#include "core/page/WebGLJSGC.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/object/Describe.h"
#include "net/BaseNetClient.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {
namespace {

void UseBudgets(bool isOn) {
    SceneObjects::isUseBudgetLimit = isOn;
    WebGLAssetPools::isUseBudgetLimit = isOn;
    BaseNetClient::isUseProcessBudgetLimit = isOn;
}

}    // namespace

void WebGLGameEngineEvent::Describe() {
    DescribeEnum<LoginStepAction>("WebGLGameEngineEvent.LoginStepAction",
                                  {{"None", LoginStepAction::None},
                                   {"LoginStep_OpenLoginView", LoginStepAction::LoginStep_OpenLoginView},
                                   {"LoginStep_StartGame", LoginStepAction::LoginStep_StartGame},
                                   {"LoginStep_CloseLoginView", LoginStepAction::LoginStep_CloseLoginView},
                                   {"LoginStep_EnterGameScene", LoginStepAction::LoginStep_EnterGameScene}});
    Description<WebGLGameEngineEvent>("SrpEngine.WebGL.WebGLGameEngineEvent")
        .Static("OnExcute", &OnExcute)
        .Static("OnSetNowRole", &OnSetNowRole)
        .Static("OnReqRoleLogin", &OnReqRoleLogin)
        .Static("OnRoleInfoAck", &OnRoleInfoAck)
        .Static("OnRoleLevelUp", &OnRoleLevelUp)
        .Static("OnOpenLoadingSceneView", &OnOpenLoadingSceneView)
        .Static("OnCloseLoadingSceneView", &OnCloseLoadingSceneView)
        .Static("SetIsInFullScreenView", &SetIsInFullScreenView)
        .Static("OnOtherEvent", &OnOtherEvent)
        .Static("LogStep", &LogStep)
        .Static("OnRequireGameLuaBegin", [] {})
        .Static("OnRequireGameLuaEnd", [] {})
        .Static("OnGameStop", &OnGameStop);
}

void WebGLGameEngineEvent::OnExcute(const std::string& action) {
    Log::Info("[WebGLGameEngineEvent] OnExcute : {0}", action);
    const auto step = EnumOf<LoginStepAction>().ValueOf(action);
    if (!step || *step == static_cast<int>(LoginStepAction::None)) return;
    loginStepAction = static_cast<LoginStepAction>(*step);
    if (loginStepAction == LoginStepAction::LoginStep_EnterGameScene) OnEnterGameScene();
}

void WebGLGameEngineEvent::OnEnterGameScene() {
    WebGLDiskCache::OnEnterGameScene();
    WebGLJSGC::OnEnterGameScene();
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
    ShaderWarmup::StopWarmup();
    TextWarmup::StopWarmup();
    WebGLSharedBuffers::DestroyAllUnused();
    WebGLLoginLog::TryCompleteLoginLog();
    WebGLSharedBuffers::TryCompleteLoginLog();
    WebGLProfiles::OnEnterGameScene();
}

void WebGLGameEngineEvent::OnSetNowRole(int level, int prof, int sex) {
    roleLevel = level;
    roleProf = prof;
    roleSex = sex;
}

void WebGLGameEngineEvent::OnReqRoleLogin(int level, int prof, int sex) {
    OnSetNowRole(level, prof, sex);
    Log::Info("[WebGLGameEngineEvent], OnReqRoleLogin: level={0}, prof={1}, sex={2}", level, prof, sex);
    if (level <= 1) WebGLBaseRes::TryAddBornScenePreloadAsset(prof, sex);
    ShaderWarmup::StartWarmup(0.3f, 0.3f);
}

void WebGLGameEngineEvent::OnRoleLevelUp(int level) {
    roleLevel = level;
    WebGLStealDownload::OnRoleLevelChange();
    WebGLStealLoad::OnRoleLevelChange();
    WebGLDiskCache::OnRoleLevelChange();
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
    WebGLProfiles::OnRoleLevelUp(level);
}

void WebGLGameEngineEvent::OnOpenLoadingSceneView() { UseBudgets(false); }
void WebGLGameEngineEvent::OnCloseLoadingSceneView() { UseBudgets(true); }

void WebGLGameEngineEvent::SetIsInFullScreenView(bool isFullScreen) {
    isInFullScreenView = isFullScreen;
    WebGLLoadUtility::SetIsUseUIHighPriority(isFullScreen);
    WebGLLoadUtility::CalcBackgroundLoadingPriority();
}

void WebGLGameEngineEvent::OnOtherEvent(const std::string& eventName) { WebGLProfiles::OnOtherEvent(eventName); }

void WebGLGameEngineEvent::LogStep(const std::string& step) {
    if (WebGLLoginLog::IsRecording()) WebGLLoginLog::LogStep(Format("[LuaLogStep] {0}", step));
}

void WebGLGameEngineEvent::OnGameStop() {
    OnSetNowRole(-1, -1, -1);
    isInFullScreenView = false;
    WebGLLoadUtility::SetIsUseUIHighPriority(false);
    loginStepAction = LoginStepAction::None;
    // A restart can happen while the loading screen is open.
    UseBudgets(true);
}

}    // namespace client
