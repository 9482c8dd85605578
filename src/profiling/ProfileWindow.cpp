#include "profiling/ProfileWindow.h"

#include <set>

#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/page/WebGLJSUtility.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/InputModule.h"
#include "profiling/ShowText.h"
#include "profiling/WebGLGenerateReports.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "profiling/capture/WebGLGLRenderInfoProfile.h"
#include "profiling/logs/WebGLLuaProfile.h"
#include "profiling/timing/WebGLAutomatedProfile.h"
#include "profiling/tools/Statistics.h"
#include "root/GameRoot.h"

namespace client {
namespace {

struct ItemKind {
    const char* name;
    WebGLProfileType type;
    bool isAutoOpen = false, isSubView = false;
};

// In the order of the buttons, which is also the order in which the profiles start with the game.
constexpr ItemKind itemKinds[] = {
    {"ErrorLog", WebGLProfileType::WebGLErrorLogProfile, true},
    {"LuaProfile", WebGLProfileType::WebGLLuaProfile, true, true},
    {"FpsProfile", WebGLProfileType::WebGLFpsProfile, true},
    {"CpuProfile", WebGLProfileType::WebGLCpuProfile},
    {"GLRenderInfo", WebGLProfileType::WebGLGLRenderInfoProfile, true},
    {"MemProfile", WebGLProfileType::WebGLMemoryProfile, true},
    {"Download", WebGLProfileType::WebGLDownloadProfile, true},
    {"Load", WebGLProfileType::WebGLLoadProfile, true},
    {"AssetBundle", WebGLProfileType::WebGLABProfile, true},
    {"Asset", WebGLProfileType::WebGLAssetProfile, true},
    {"SceneObject", WebGLProfileType::WebGLGoProfile, true},
    {"Login", WebGLProfileType::WebGLLoginProfile, true},
    {"Power", WebGLProfileType::WebGLPowerProfile, false, true},
    {"ParticleSystem", WebGLProfileType::WebGLParticleSystemProfile, true},
    {"Skin", WebGLProfileType::WebGLSkinProfile, true},
    {"Effect", WebGLProfileType::WebGLEffectProfile, true},
    {"Scene", WebGLProfileType::WebGLSceneProfile, true},
    {"UI", WebGLProfileType::WebGLUIProfile, true},
    {"FrameDebug", WebGLProfileType::WebGLFrameDebugProfile},
    {"Verify", WebGLProfileType::WebGLVerifyProfiles, false, true},
    {"Socket", WebGLProfileType::WebGLSocketProfiles, true},
    {"Shader", WebGLProfileType::WebGLShaderProfiles},
};

template <class T>
T& Part(SceneObject& object, const char* path) {
    SceneObject* part = object.Find(path);
    T* component = part ? part->GetComponentInChildren<T>(true) : nullptr;
    if (!component) throw std::runtime_error(Format("The profile window has no {0}", path));
    return *component;
}

}    // namespace

/// Calls script functions by name. Scripts may replace them at any time, so each call looks them up. Logs a missing function
/// once.
class ProfileWindow::ScriptFunctions {
public:
    explicit ScriptFunctions(lua::State& state) : state(state) {}

    template <class R, class... Args>
    R Call(const char* name, const Args&... arguments) {
        if (!state.IsOpen()) return R();
        if (!state.HasFunction(name)) {
            if (missing.insert(name).second) Log::Error("[ProfileWindow] The scripts have no function {0}", name);
            return R();
        }
        ++scriptCalls;    // needs no guard, as `CallOr` lets no exception through
        const R result = state.GetFunction(name).CallOr(R(), arguments...);
        --scriptCalls;
        return result;
    }

private:
    lua::State& state;
    std::set<std::string> missing;
};

void ProfileWindow::Open() {
    if (!root) return;
    try {
        FindParts();
    } catch (const std::runtime_error& error) {    // the game also runs without the window
        return Log::Error(error.what());
    }
    WebGLProfiles::OpenProfile();
    isOpen = true;
    root->SetActive(true);
    background->SetActive(false);
    WebGLGenerateReports::SetView(*generateReportsBtn, *consoleText);
    for (const ItemKind& kind : itemKinds)
        AddItem({.profileType = kind.type, .name = kind.name, .isAutoOpen = kind.isAutoOpen, .isSubView = kind.isSubView});
    ConnectHub();
    itemBtn->SetActive(false);
    subViewBtn->SetActive(false);
}

void ProfileWindow::FindParts() {
    background = &Part<Transform>(*root, "BackGround").owner;
    consoleText = &Part<Text>(*background, "ConsoleTxt");
    generateReportsBtn = &Part<Button>(*background, "Panel/GenerateReportsBtn");
    itemBtn = &Part<Button>(*background, "Panel/CommonBtn1").owner;
    subViewBtn = &Part<Button>(*background, "Panel/CommonBtn2").owner;
    Part<Toggle>(*root, "Toggle").onValueChanged.AddListener([shown = background](bool isOn) {
        if (shown) shown->SetActive(isOn);
    });
}

void ProfileWindow::AddItem(ProfileItem newItem) {
    ProfileItem& item = profileDic[newItem.name] = std::move(newItem);
    SceneObject& copy = Clone(*itemBtn, itemBtn->GetParent());
    copy.name = item.name;
    item.button = copy.GetComponent<Button>();
    item.text = copy.GetComponentInChildren<Text>(true);
    item.sibingIndex = copy.GetSiblingIndex();
    item.startLable = Format(item.isSubView ? "打开{0}" : "开始{0}", item.name);
    item.stopLabel = Format(item.isSubView ? "关闭{0}" : "结束{0}", item.name);
    item.button->onClick.RemoveAllListeners();
    item.button->onClick.AddListener(lifeline.Tie([this, &item] { OnClickProfileBtn(item); }));
    if (item.isSubView) WebGLProfiles::GetProfile(item.profileType).SetView(*subViewBtn, *consoleText, *item.button);
    item.text->SetText(item.startLable);
}

/// Connects the hub and some profiles with the device, the page and the scripts.
void ProfileWindow::ConnectHub() {
    const WebGLPlatSetting& setting = WebGLPlatSetting::Get();
    WebGLProfiles::SetReportUrl(setting.reportUrl, "kp62_cn_dev");
    WebGLProfiles::SetSystemBatteryAsyncAction(&WebGLDevice::GetSystemBatteryAsync);
    WebGLProfiles::SetPixelRatioAction(&WebGLChannelAgent::GetDevicePixelRatio, &WebGLChannelAgent::SetDevicePixelRatio);
    WebGLProfiles::SetLuaCollectgarbageAction(
        [](const std::string& option) { return GameRoot::Instance() ? GameRoot::Instance()->Collectgarbage(option) : 0.0; });
    WebGLProfiles::GetProfile<WebGLLuaProfile>().SetIsAutoLuaProfile(
        setting.autoLuaProfile, WebGLLuaConfuse::isReadLuaInAssetBundle, setting.autoLuaMemProfile);
    WebGLProfiles::GetProfile<WebGLFrameDebugProfile>().SetFrameDebugAction(&WebGLJSUtility::WebJS_StartProfileFrameDebug,
                                                                            &WebGLJSUtility::WebJS_StopProfileFrameDebug,
                                                                            &WebGLJSUtility::WebJS_AddProfileFrameTag);
    WebGLProfiles::GetProfile<WebGLGLRenderInfoProfile>().SetProfileGLRenderInfoAction(
        &WebGLJSUtility::WebJS_OpenProfileGLRenderInfo, &WebGLJSUtility::WebJS_StopProfileGLRenderInfo);
    InputModule::trackClickAction = &WebGLAutomatedProfile::TrackClick;
}

void ProfileWindow::StartGame(lua::State* luaState) {
    if (!isOpen || !luaState) return;
    const auto functions = std::make_shared<ScriptFunctions>(*luaState);
    WebGLProfiles::GetProfile<WebGLLuaProfile>().SetLuaAction(
        [functions](int type) { functions->Call<bool>("StartLuaProfile", type); },
        [functions] { return functions->Call<std::string>("StopLuaProfile"); },
        [functions] { return functions->Call<std::string>("GetLuaProfileInfo"); },
        [functions] { return functions->Call<bool>("CheckProfileIsNeedComplete"); });
    for (Statistics* statistics : root->GetComponentsInChildren<Statistics>(true)) statistics->SetLuaState(luaState);
    for (auto& [name, item] : profileDic) {
        if (!item.isAutoOpen) continue;
        StartProfile(item);
        if (!isOpen) return;    // a script has asked for a restart
        if (item.isSubView) StopProfile(item);
    }
}

void ProfileWindow::Update() {
    if (isOpen) WebGLProfiles::Update();
}

void ProfileWindow::OnGameStop() {
    if (std::exchange(isOpen, false)) WebGLProfiles::OnGameStop();
}

void ProfileWindow::OnClickProfileBtn(ProfileItem& item) {
    if (item.state == ProfileState::None || item.state == ProfileState::UploadFail)
        StartProfile(item);
    else if (item.state == ProfileState::Collect)
        StopProfile(item);
}

void ProfileWindow::StartProfile(ProfileItem& item) {
    item.state = ProfileState::Collect;
    item.text->SetText(item.stopLabel);
    Guarded("Profile start", [&] { WebGLProfiles::GetProfile(item.profileType).Start(); });
}

void ProfileWindow::StopProfile(ProfileItem& item) {
    if (item.isSubView) {
        item.state = ProfileState::None;
        item.text->SetText(item.startLable);
        return WebGLProfiles::GetProfile(item.profileType).Stop([](bool, const std::string&) {});
    }
    item.text->SetText("上传中");
    item.state = ProfileState::Uploading;
    ShowText(consoleText, "正在上传，请稍候...");
    const ReportComplete onDone = lifeline.Tie([this, &item](bool isSucc, const std::string& info) {
        item.state = isSucc ? ProfileState::None : ProfileState::UploadFail;
        ShowText(consoleText, isSucc ? Format("{0}上传成功", item.name) : Format("{0}上传失败，原因：{1}", item.name, info));
        ShowText(item.text, item.startLable);
    });
    try {
        WebGLProfiles::GetProfile(item.profileType).Stop(onDone);
    } catch (const std::exception& exception) {    // otherwise the button would wait forever
        Log::Exception("Profile stop", exception);
        onDone(false, exception.what());
    }
}

}    // namespace client
