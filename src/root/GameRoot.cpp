#include "root/GameRoot.h"

#include "actors/render/WebGLActors.h"
#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/download/WebGLDiskCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/files/EncryptMgr.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/startup/LuaBundleLoader.h"
#include "assets/delivery/startup/ReportMgr.h"
#include "assets/delivery/startup/WebGLLoaderView.h"
#include "assets/delivery/tables/WebGLLuaConfuse.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/SceneLoads.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/images/FontAttachs.h"
#include "assets/pools/images/ImageAttachs.h"
#include "assets/pools/images/RawImageAttachs.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/images/UIMinLods.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "assets/pools/materials/MaterialPools.h"
#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "assets/pools/meshes/BakeMeshPools.h"
#include "assets/pools/meshes/SceneMeshPools.h"
#include "assets/pools/typed/SpriteAtlasPools.h"
#include "assets/pools/typed/TypedPools.h"
#include "assets/pools/warmup/ShaderWarmup.h"
#include "assets/pools/warmup/TextWarmup.h"
#include "audio/hosts/SilentAudio.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/FrameOrder.h"
#include "core/ServiceCalls.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/log/WebGLLogs.h"
#include "core/lua/ClientUtil.h"
#include "core/lua/LuaLibraries.h"
#include "core/lua/LuaLog.h"
#include "core/lua/LuaSampleMarks.h"
#include "core/lua/ScriptTweens.h"
#include "core/native/ChannelAgent.h"
#include "core/native/DeviceTool.h"
#include "core/page/JsToClient.h"
#include "core/page/WebGLJSGC.h"
#include "core/page/WebGLJSUtility.h"
#include "core/page/WebGLTouch.h"
#include "core/page/WxInputFieldKeyboard.h"
#include "core/schedule/Scheduler.h"
#include "core/schedule/SdkScheduler.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/app/Application.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/bridge/CrashReports.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/input/TouchGestures.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/tween/TweenManager.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Graphic.h"
#include "profiling/ProfileWindow.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/WebGLWasmSplitWindow.h"
#include "profiling/logs/WebGLLoginLog.h"
#include "profiling/tools/FPSSampler.h"
#include "render/kernel/Executers.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/MainCamerCullUIs.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/Renderers.h"
#include "render/settings/QualityConfig.h"
#include "root/LuaCall.h"
#include "scene/RSceneEngine.h"
#include "scene/optimize/SceneOptimizeMgr.h"
#include "script/DelegateFactory.h"
#include "script/LuaBinder.h"
#include "ui/UIToolkitStartup.h"
#include "ui/buttons/ClickSound.h"
#include "ui/emoji/EmojiTexts.h"
#include "ui/order/EffectOrderGroup.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/widgets/NodeTemplateList.h"
#include "ui/widgets/UIFollowTarget.h"

namespace client {
namespace {

// Script functions that the root calls, in the order in which they are looked up.
constexpr const char* entryNames[] = {"GameUpdate",
                                      "GameStop",
                                      "GameFocus",
                                      "GamePause",
                                      "ExecuteGm",
                                      "CheckMemoryLeak",
                                      "Collectgarbage",
                                      "GetMainRoleLevel",
                                      "GetDebugTrackback",
                                      "SendInfoToLuaConsole",
                                      "WebGLRuntimeAnalyzeCallback",
                                      "GetAbMd5",
                                      "GetAbSize",
                                      "GetABExtension",
                                      "GetLuaProfileName",
                                      "OnLuaFileChange",
                                      "ApplicationQuit",
                                      "OnPipelineMonitorRenderBegin",
                                      "PlayAudio",
                                      "GetLuaMemoryInfo",
                                      "RsceneEngine_GetSceneName"};

/// The shader set in the scene, or the common one from the bundle "start". The UI is invisible without a shader.
Ref<Shader> ShaderOr(const Ref<Shader>& own, std::string_view common) {
    const Ref<AssetBundle> start = own ? nullptr : AssetBundle::FindLoaded("start");
    return start ? start->Load<Shader>(common) : own;
}

constexpr std::array loginCutscenes = {"cg/q27_cg_chuangjue_nan_role1_prefab", "cg/q27_cg_chuangjue_nan_role2_prefab",
                                       "cg/q27_cg_chuangjue_nan_role3_prefab", "cg/q27_cg_chuangjue_nan_role4_prefab",
                                       "cg/q27_cg_chuangjue_nv_role1_prefab",  "cg/q27_cg_chuangjue_nv_role2_prefab",
                                       "cg/q27_cg_chuangjue_nv_role3_prefab",  "cg/q27_cg_chuangjue_nv_role4_prefab"};

/// Resets what the scripts of the last run may have changed, even after they had requested the restart.
void RestoreSettings() {
    DeviceFacts& device = DeviceFacts::Get();
    static const auto usualFrameRate = device.targetFrameRate;
    static const auto usuallyRunsInBackground = device.runsInBackground;
    static const auto usualEase = TweenManager::defaultEase;
    device.targetFrameRate = usualFrameRate;
    device.runsInBackground = usuallyRunsInBackground;
    TweenManager::defaultEase = usualEase;
    Clock::SetScale(1);    // a paused game must not leave the login screen paused
    WebGLLogs::ReopenLog();
    DeviceTool::RestoreScreenBrightness();
}

constexpr int newPlayerScene = 101;
constexpr int uploadSeconds = 120;
constexpr const char* scriptsFailed = " Lua加载失败";    // shown to players if there is no better reason

}    // namespace

GameRoot* GameRoot::instance = nullptr;

GameRoot::GameRoot() = default;
GameRoot::~GameRoot() = default;

// ---- Creation and start ------------------------------------------------------------------------------------------

void GameRoot::Launch() {
    Scene::SetFirst("first", [] {
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(Path(DeviceFacts::Get().packagePath) / "start");
        if (!bundle || !bundle->BuildScene("first")) Application::Quit(1);
    });
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    Scene::LoadFirst();
}

void GameRoot::OnCreated() {
    // Creates both schedulers. The scripts and the channel's answers need them in every run.
    Scheduler::Instance();
    SdkScheduler::Instance();

    CALL(RestoreSettings());
    CALL(DeviceFacts::Get().orientation = ScreenOrientation::Portrait);
    CALL(WebGLLoginLog::LogStep("[GameRoot] Awake"));
    CALL(UpdateLogEnable(false));
    CALL(CrashReports::Configure(ChannelAgent::GetChannelID(), DeviceFacts::Get().version, ""));
    CALL(CrashReports::Start(DeviceFacts::Get().crashReportId, DeviceFacts::Get().dataPath / "crashes"));
    CALL(CrashReports::CatchCrashes());
    CALL(CrashReports::SetMessageListener(&WebGLLogs::OnEngineErrorMessageReceived));
    CALL(DeviceFacts::Get().isScreenAlwaysOn = true);
    instance = this;
    owner.isKeptAcrossScenes = true;
    profileWindow = std::make_unique<ProfileWindow>();
    profileWindow->Initialize(profileViewGo);
    SRPEngine::isAutoUpdate = false;
    ClientUtil::requestOwner = this;
}

void GameRoot::OnDestroyed() {
    Executers::Instance().RemoveExectuter(*this);
    if (WebGLLoadUtility::iWebglLoad == this) WebGLLoadUtility::iWebglLoad = nullptr;
    if (instance == this) instance = nullptr;
}

void GameRoot::OnStart() {
    StartServices();
    try {
        StartupWebGLLoad();
    } catch (const std::exception& exception) {    // the phone may fail to answer what the query URL needs
        if (!loaderView) throw;
        OnLoadComplete({.failedReason = exception.what()});
    }
}

void GameRoot::StartServices() {
    CALL(WebGLLoginLog::LogStep("[GameRoot] Start"));
    SystemInfos::s_isAssetBundle = true;
    CALL(Graphic::DefaultMaterial()->SetShader(ShaderOr(defaultUIShader, "uidefault.shader")));
    CALL(Graphic::DefaultWhiteMaterial()->SetShader(ShaderOr(defaultWhiteUIShader, "uiwhite.shader")));
    CALL(Graphic::DefaultFontMaterial()->SetShader(ShaderOr(defaultWhiteUIFontShader, "uifont.shader")));
    CALL(Graphic::DefaultMaskMaterial()->SetShader(ShaderOr(defaultWhiteUIMaskShader, "uidefault.shader")));
    Graphic::CanvasTemplate = CanvasTemplate;
    CALL(WebGLChannelAgent::Initialize());
    CALL(WebGLDevice::Initialize());
    CALL(Executers::Instance().AddExecuter(*this, true));
    SystemInfos::s_DebugMode = WebGLPlatSetting::Get().isDebug;
    SystemInfos::s_isIosWeb = WebGLDevice::IsIosWeb();
    CALL(UIToolkitStartup::Initialize(WebGLDevice::IsLowMem(), SystemInfos::s_isAssetBundle));

    CALL(WebGLMemory::Initialize());
    CALL(WebGLSharedBuffers::Initialize());
    CALL(WebGLLzmaBundles::Initialize());
    CALL(WebGLBundleCache::Initialize());
    CALL(AssetLoadPools::Initialize());
    CALL(AnimationClipPools::Instance().Initialize());
    CALL(AvatarPools::Instance().Initialize());
    CALL(SkeletonDataAssetPools::Instance().Initialize());
    CALL(TexturePools::Instance().Initialize());
    CALL(SpriteAtlasPools::Instance().Initialize());
    CALL(SpritePools::Instance().Initialize());
    CALL(MaterialPools::Instance().Initialize());
    CALL(MeshPools::Instance().Initialize());
    CALL(BakeMeshPools::Instance().Initialize());
    CALL(SceneMeshPools::Instance().Initialize());
    CALL(TemplatePools::Instance().Initialize());
    CALL(SceneObjects::Initialize());
    CALL(SceneLoads::Initialize());
    CALL(WebGLPreLoad::Initialize());
    CALL(WebGLWXAudio::Initialize());
    CALL(WebGLWebAudio::Initialize());
    CALL(WebGLActors::Initialize());
    CALL(MainCamerCullUIs::Initialize());
    CALL(RSceneEngine::Initialize());
    CALL(WebGLDiskCache::Initialize(WebGLDevice::IsAndroidWx()));
    CALL(WebGLByteGameAudio::Initialize());
    CALL(WxInputFieldKeyboard::Initialize());
    CALL(EmojiTexts::Initialize());
    CALL(JsToClient::Initialize());

    WebGLLoadUtility::iWebglLoad = this;
    WebGLLoadUtility::delDiskCacheFileAction = &WebGLDevice::DelFile;
    WebGLDiskCache::setDiskCacheMode = [](WebGLDiskCache::CacheMode mode, float interval, int count, int countPerFrame) {
        WebGLChannelAgent::SetDiskCacheMode(static_cast<int>(mode), interval, count, countPerFrame);
    };
    if (WebGLChannelAgent::IsWeb() || WebGLChannelAgent::IsAlipay())
        CALL(WebGLJSGC::Initialize(&WebGLJSUtility::WebJS_StartAutoTriggerGC, &WebGLJSUtility::WebJS_GC));
    CALL(EncryptMgr::InitEncryptKey());
    CALL(ReportMgr::Initialize());

    WebGLChannelAgent::getQueryContentTab = &GameRoot::GetQueryContentTab;
    webGLLoader = std::make_unique<WebGLLoader>();
    webGLLoader->saveFallbackUrlCallback = &WebGLChannelAgent::SaveFallbackUrl;
    webGLLoader->setDataCDNFunc = &WebGLDevice::SetDataCDN;
    luaLoader = std::make_unique<LuaBundleLoader>();
    luaState = std::make_unique<lua::State>(*luaLoader);
    LuaReRegister::Register(*luaState);
    luaLoader->SetLuaState(luaState.get());
    webGLLoader->useDxt = WebGLDevice::IsUseDXT();
    webGLLoader->isMobileWeb = WebGLDevice::IsMobileWeb() || WebGLChannelAgent::IsHwQuick() || WebGLChannelAgent::IsByteGame() ||
                               WebGLChannelAgent::IsOPPO() || WebGLChannelAgent::IsVIVO() || WebGLChannelAgent::IsXIAOMI() ||
                               WebGLChannelAgent::IsMgc() || WebGLChannelAgent::IsAlipay();
    webGLLoader->luaBundleLoader = luaLoader.get();

    wasmSplitWindow = std::make_unique<WebGLWasmSplitWindow>();
    wasmSplitWindow->Initialize(wasmSplitViewGo);
    CALL(WebGLTouch::Initialize());
    CALL(ScriptTweens::Initialize());
}

void GameRoot::StartupWebGLLoad() {
    WebGLLoginLog::LogStep("[GameRoot] StartupWebGLLoad");
    ShowLoadingView();

    const WebGLPlatSetting& setting = WebGLPlatSetting::Get();
    ReportUrl = setting.reportUrl;
    const bool isOpenProfile = WebGLChannelAgent::IsOpenProfile();
    WebGLLuaConfuse::isOpenProfile = SystemInfos::s_isOpenProfile = isOpenProfile;
    if (isOpenProfile) {
        Log::Error("[WebGLLoader] 注意：当前开启了Profile模式, 可能对性能造成影响！");
        profileWindow->Open();
    }

    std::string updateUrl = setting.overrideUpdateUrl;
    if (!updateUrl.empty() && !updateUrl.ends_with('/')) updateUrl += '/';
    webGLLoader->StartLoad(
        {.queryUrls = WebGLChannelAgent::GetQueryUrls(),
         .auditQueryUrl = WebGLChannelAgent::GetAuditQueryUrl(),
         .overrideUpdateUrl = updateUrl,
         .isLoadAssetBundle = SystemInfos::s_isAssetBundle,
         .isUseWebGL2 = setting.isUseWebGL2,
         .isOpenProfile = isOpenProfile},
        [this](WebGLLoader::LoadStepType step, float fraction) { loaderView->OnLoadProgress(step, fraction); },
        [this](const WebGLLoader::LoadResult& result) { OnLoadComplete(result); });
}

void GameRoot::ShowLoadingView() {
    SceneObject* view = nullptr;
    // The template is used only once, and has a large picture.
    if (const Ref<SceneObject> source = std::exchange(loadingTemplate, nullptr)) {
        view = &Clone(*source);
        view->name = Replace(view->name, cloneSuffix, "");
        view->isKeptAcrossScenes = true;
        if (SceneObject* layer = Scene::Find("GameRoot/UILayer")) view->SetParent(layer);
        Canvas* canvas = view->GetComponentInChildren<Canvas>(true);
        SceneObject* camera = Scene::Find("GameRoot/UICamera");
        if (canvas && camera) canvas->SetWorldCamera(camera->GetComponent<Camera>());
    }
    loaderView = std::make_unique<WebGLLoaderView>(view);
}

void GameRoot::OnLoadComplete(const WebGLLoader::LoadResult& result) {
    const std::string reason = result.failedReason.empty() ? scriptsFailed : result.failedReason;
    loaderView->OnLoadComplete(result.isSucc, reason);
    if (result.isSucc)
        StartGame();
    else
        Log::Error("【游戏启动失败】 {0}", reason);
}

// ---- The scripts -------------------------------------------------------------------------------------------------

void GameRoot::StartGame() {
    Guarded("Game start", [this] {
        WebGLLoginLog::LogStep("[GameRoot] StartGame Start");
        OverrideOrderGroupMgr::Instance().OnGameStartup();
        OpenLibraries();
        luaStateStarted = true;
        RunStartupScript();
    });
    profileWindow->StartGame(luaState.get());
}

void GameRoot::OpenLibraries() {
    LuaLibraries::Open(*luaState);
    LuaLog::OpenLibs(*luaState);
    LuaBinder::Bind(*luaState);
    DelegateFactory::Init();
    luaState->SetGlobal("GAME_ASSETBUNDLE", true);
    luaState->SetGlobal("CLIENT_ANDROID", true);
}

void GameRoot::RunStartupScript() {
    try {
        luaState->RunFile("lib/startup.lua");
        if (!luaState) return;    // the script has requested a restart
        WebGLLoginLog::LogStep("[GameRoot] StartGame complete");
        std::vector<std::string> missing;
        for (const char* name : entryNames) {
            if (luaState->HasFunction(name))
                entries[name] = luaState->GetFunction(name);
            else
                missing.push_back(name);
        }
        if (!missing.empty()) Log::Warning("The scripts leave out these optional functions: {0}", Join(missing, ", "));
        LuaCall::Initialize(FindEntry("RsceneEngine_GetSceneName"));
        ClickSound::OnClick = [](const std::string& bundleName, const std::string& assetName) {
            if (instance) instance->LuaPlayAudio(bundleName, assetName);
        };
        if (FindEntry("GameFocus") && WebGLChannelAgent::IsWeixin()) WebGLDevice::luaFocus = FindEntry("GameFocus");
    } catch (const lua::LuaException& exception) {
        Log::Error(exception.what());
        // The scripts may now never hide the loading screen. If they still do, the message box disappears with it.
        loaderView->ShowMessageBox(scriptsFailed);
    }
}

const lua::Function& GameRoot::FindEntry(std::string_view name) const {
    static const lua::Function none;
    const auto found = entries.find(name);
    return found == entries.end() ? none : found->second;
}

template <class... Args>
void GameRoot::CallEntry(std::string_view name, const Args&... arguments) const {
    FindEntry(name).Call(arguments...);
}

void GameRoot::OnFocus(bool hasFocus) {
    if (IsLuaStateOpening()) CallEntry("GameFocus", hasFocus);
}

void GameRoot::OnPause(bool isPaused) {
    if (IsLuaStateOpening()) CallEntry("GamePause", isPaused);
}

void GameRoot::UpdateLogEnable(bool isForceClose) {
    if (isForceClose)
        Log::SetEnabled(false);
    else
        Log::SetErrorsOnly(!(WebGLPlatSetting::Get().isDebug && ChannelAgent::GetOutlog()));
}

// ---- The frame ---------------------------------------------------------------------------------------------------

void GameRoot::OnFrame() {
    CALL(WebGLProfiles::OnGameUpdateBegin());
    CALL(SRPEngine::ExecuteUpdate());
    // A script may request a restart. The Lua state is then gone for the rest of this frame.
    if (IsLuaStateOpening()) CALL(luaState->CollectReleased());
    if (IsLuaStateOpening()) CALL(luaState->Update(Clock::FrameTime(), Clock::UnscaledFrameTime()));

    CALL(MaterialMgr::Instance().Update());
    CALL(WebGLMemory::Update());
    CALL(WebGLWXAudio::Update());
    CALL(WebGLWebAudio::Update());
    CALL(WebGLUpdateUrl::Update());
    CALL(WebGLJSGC::Update());
    CALL(WebGLActors::Update());
    CALL(MaterialPropertyBlocks::Update());
    CALL(UILods::Update());
    CALL(WebGLLzmaBundles::Update());
    CALL(WebGLByteGameAudio::Update());
    if (luaLoader) CALL(luaLoader->Update());
    if (wasmSplitWindow) CALL(wasmSplitWindow->Update());

    const int passes = WebGLLoadUtility::isUseUIHighPriority ? LuaCall::updateLoopInHighPriority : 1;
    for (int pass = 0; pass < passes; ++pass) RunLoadingPass();

    CALL(profileWindow->Update());
    CALL(RSceneEngine::Update());
    CALL(WebGLDiskCache::Update());
    CALL(WebGLProfiles::OnGameUpdateEnd());
}

void GameRoot::RunLoadingPass() {
    CALL(WebGLAssetPools::ClearInEveryFrame());    // every pass has a full budget
    CALL(WebGLPreLoad::Update());
    CALL(AssetLoadPools::Update());
    CALL(SceneObjects::Update());
    CALL(TextWarmup::Update());
    CALL(ShaderWarmup::Update());
    CALL(WebGLBundleCache::Update());
    CALL(SceneLoads::Update());
    CALL(WebGLSharedBuffers::Update());
    CALL(ImageAttachs::Update());
    CALL(RawImageAttachs::Update());
    CALL(AnimationClipPools::Instance().Update());
    CALL(AvatarPools::Instance().Update());
    CALL(MaterialPools::Instance().Update());
    CALL(MeshPools::Instance().Update());
    CALL(BakeMeshPools::Instance().Update());
    CALL(SceneMeshPools::Instance().Update());
    CALL(SpritePools::Instance().Update());
    CALL(SpriteAtlasPools::Instance().Update());
    CALL(SkeletonDataAssetPools::Instance().Update());
    CALL(TexturePools::Instance().Update());
    CALL(TemplatePools::Instance().Update());
    if (webGLLoader) CALL(webGLLoader->Update());
}

void GameRoot::Execute(ProcessStep processStep, PipelineContext&) {
    if (processStep == ProcessStep::MonitorRenderBegin && !SystemInfos::s_isAssetBundle)
        SceneOptimizeMgr::OnPipelineMonitorRenderBegin();
}

// ---- Restart -----------------------------------------------------------------------------------------------------

void GameRoot::Restart() {
    if (!restartDone) return;
    restartDone = false;
    CALL(Executers::Instance().RemoveExectuter(*this));
    CALL(SRPEngine::UnloadAllAssets());
    if (luaLoader) CALL(luaLoader->Dispose());
    if (webGLLoader) CALL(webGLLoader->StopLoad());
    CALL(WebGLTouch::Dispose());

    if (IsLuaStateOpening()) {
        CALL(CallEntry("GameStop"));
        CALL(StopEvent.Invoke());
    }
    // A script may have requested the restart, so the Lua state stays open until the next frame, but nothing can reach it.
    // `MainThread` closes it, because scripts can clear the `Scheduler`.
    luaStateStarted = false;
    std::shared_ptr<lua::State> oldState = std::move(luaState);
    std::shared_ptr<LuaBundleLoader> oldLoader = std::move(luaLoader);
    if (oldState) oldState->StopUpdates();    // routines that are still due in this frame would use destroyed assets
    MainThread::Post([root = Ref<GameRoot>(this), oldState, oldLoader] {
        if (oldState) CALL(oldState->Close());
        if (root) root->StopServices();    // again, as the old scripts may have changed settings after their request
        if (root) CALL(Destroy(&root->owner));
        CALL(Scene::LoadFirst());
        CALL(SRPEngine::StartUpEngine());
        if (root) root->restartDone = true;
        Guarded("Restart", &Scene::FinishLoad);    // not at the frame's end, or the old cameras would still draw this frame
    });

    CALL(TweenManager::KillAll());
    CALL(TouchGestures::RemoveAllHandlers());
    StopServices();
    CALL(SRPEngine::DisposeEngine());
    CALL(AssetBundle::UnloadAll(true));
}

void GameRoot::StopServices() {
    CALL(OverrideOrderGroupMgr::Instance().OnGameStop());
    CALL(MaterialMgr::Instance().OnGameStop());
    CALL(EffectOrderGroup::OnGameStop());
    CALL(UILods::OnGameStop());
    CALL(UIMinLods::OnGameStop());
    CALL(MaterialDatas::OnGameStop());
    CALL(FontAttachs::OnGameStop());
    CALL(EmojiTexts::OnGameStop());
    CALL(ImageAttachs::OnGameStop());
    CALL(RawImageAttachs::OnGameStop());
    CALL(WebGLWXAudio::OnGameStop());
    CALL(WebGLWebAudio::OnGameStop());
    CALL(WebGLSharedBuffers::OnGameStop());
    CALL(WebGLUpdateUrl::OnGameStop());
    CALL(WebGLDevice::OnGameStop());
    CALL(WebGLByteGameAudio::OnGameStop());
    CALL(WxInputFieldKeyboard::OnGameStop());
    CALL(SceneLoads::OnGameStop());
    CALL(WebGLPreLoad::OnGameStop());
    CALL(AssetLoadPools::OnGameStop());
    CALL(SceneObjects::OnGameStop());
    CALL(AnimationClipPools::Instance().OnGameStop());
    CALL(AvatarPools::Instance().OnGameStop());
    CALL(SkeletonDataAssetPools::Instance().OnGameStop());
    CALL(TemplatePools::Instance().OnGameStop());
    CALL(TexturePools::Instance().OnGameStop());
    CALL(SpriteAtlasPools::Instance().OnGameStop());
    CALL(SpritePools::Instance().OnGameStop());
    CALL(MaterialPools::Instance().OnGameStop());
    CALL(MeshPools::Instance().OnGameStop());
    CALL(BakeMeshPools::Instance().OnGameStop());
    CALL(SceneMeshPools::Instance().OnGameStop());
    CALL(WebGLLzmaBundles::OnGameStop());
    CALL(WebGLBundleCache::OnGameStop());
    CALL(WebGLMemory::OnGameStop());
    CALL(Renderers::OnGameStop());
    CALL(RendererVisibles::OnGameStop());
    CALL(WebGLActors::OnGameStop());
    CALL(MainCamerCullUIs::OnGameStop());
    CALL(ReportMgr::OnGameStop());
    CALL(WebGLGameEngineEvent::OnGameStop());
    CALL(profileWindow->OnGameStop());
    CALL(NodeTemplateList::OnGameStop());
    CALL(UIFollowTarget::OnGameStop());
    CALL(WebGLLogs::OnGameStop());
    CALL(MaterialPropertyBlocks::OnGameStop());
    CALL(RSceneEngine::OnGameStop());
    CALL(WebGLDiskCache::OnGameStop());
    CALL(QualityConfig::OnGameStop());
}

// ---- For the scripts ---------------------------------------------------------------------------------------------

void GameRoot::Describe() {
    Description<GameRoot>("GameRoot")
        .Base<Component>()
        .FrameOrder(frameOrder::gameRoot)
        .OnePerObject()
        .Stored("loadingTemplate", &GameRoot::loadingTemplate)
        .Stored("CanvasTemplate", &GameRoot::CanvasTemplate)
        .Stored("profileViewGo", &GameRoot::profileViewGo)
        .Stored("wasmSplitViewGo", &GameRoot::wasmSplitViewGo)
        .Stored("defaultUIShader", &GameRoot::defaultUIShader)
        .Stored("defaultWhiteUIShader", &GameRoot::defaultWhiteUIShader)
        .Stored("defaultWhiteUIFontShader", &GameRoot::defaultWhiteUIFontShader)
        .Stored("defaultWhiteUIMaskShader", &GameRoot::defaultWhiteUIMaskShader)
        .Field("G_EffectLayer", &GameRoot::G_EffectLayer)
        .StaticProperty("Instance", &GameRoot::Instance)
        .Method("Restart", &GameRoot::Restart)
        .Method("UpdateLogEnable", &GameRoot::UpdateLogEnable)
        .Method("StartPreloadLoginCg", &GameRoot::StartPreloadLoginCg)
        .Method("StopPreloadLoginCg", &GameRoot::StopPreloadLoginCg)
        .Method("PreDownloadLuaBundles", &GameRoot::PreDownloadLuaBundles)
        .Method("DownloadLuaBundles", &GameRoot::DownloadLuaBundles)
        .Method("PreDownloadGameLuaBundles", &GameRoot::PreDownloadGameLuaBundles)
        .Method("DownloadGameLuaBundles", &GameRoot::DownloadGameLuaBundles)
        .Method("PreDownloadGameScene", &GameRoot::PreDownloadGameScene)
        .Method("RegisterGameBaseLzmaLoadSuccCallback",
                [](GameRoot& self, const Callback<void()>& callback) {
                    if (self.webGLLoader) self.webGLLoader->RegisterGameBaseLzmaLoadSuccCallback(callback);
                })
        .Static("OnEnterGameScene", &GameRoot::OnEnterGameScene)
        .Static("OnStartRequireExtendedList", [] {})
        .Static("OnExtendedListCreateSucc", &GameRoot::OnExtendedListCreateSucc)
        .Method("RequieNeedUseFullPath", &GameRoot::RequieNeedUseFullPath)
        .Static("IsLuaFileExist", [](const std::string& /*path*/) { return true; })
        .Static("GetPackageVersion", [] { return 20230202; })
        .Static("GetAssetVersion", &GameRoot::GetAssetVersion)
        .Static("GetUpdateUrl", &WebGLUpdateUrl::GetUpdateUrl)
        .Static("GetQueryContent", &GameRoot::GetQueryContent)
        .Method("GetDebugTrackback", &GameRoot::GetDebugTrackback)
        .Method("GetFPSSampler", &GameRoot::GetFPSSampler)
        .Method("DestoryLoaderView", &GameRoot::DestoryLoaderView)
        .Method("SetWXDiskInterval",
                [](GameRoot&, float interval, int cacheCount, int maxCountPerFrame) {
                    WebGLDiskCache::SetInterval(interval, cacheCount, maxCountPerFrame);
                })
        .Method("SetLuaDelayGCEnable", &GameRoot::SetLuaDelayGCEnable)
        .Method("SetCrashReportUserID", [](GameRoot&, const std::string& userId) { CrashReports::SetUserId(userId); })
        .Method("AddLuaWarning", [](GameRoot&, const std::string& /*note*/, int /*level*/) {})
        .Method("OnLogin", [](GameRoot&) {})
        .Method("PruneLuaBundles", [](GameRoot&) {});
}

void GameRoot::StartPreloadLoginCg() {
    if (!webGLLoader) return;
    webGLLoader->preloadParams.loginCgs.assign(loginCutscenes.begin(), loginCutscenes.end());
    webGLLoader->AddPreloadStep(PreLoad::LoginCgAB);
}

void GameRoot::StopPreloadLoginCg() {
    if (webGLLoader) webGLLoader->StopPreloadStep(PreLoad::LoginCgAB);
}

void GameRoot::AddPreloadSteps(std::initializer_list<PreLoad> steps) {
    if (!webGLLoader) return;
    for (const PreLoad step : steps) webGLLoader->AddPreloadStep(step);
}

void GameRoot::PreDownloadLuaBundles(const ProgressCallback&, const CompleteCallback&) {
    AddPreloadSteps({PreLoad::XinshouLuaLzma, PreLoad::GamebaseLzma, PreLoad::GamebaseXinshouLzma, PreLoad::GameAttachLzma,
                     PreLoad::GameAttachXinshouLzma, PreLoad::FontDefaultTTF, PreLoad::SmallGameLzma});
    WebGLStealLoad::useStealLoadProfSexXinshou0 = true;
}

void GameRoot::DownloadLuaBundles(const ProgressCallback& progress, const CompleteCallback& complete) {
    if (luaLoader) luaLoader->ReleaseLuaAbBuffer(WebGLLoader::loginLuaName, WebGLSharedBuffers::DestroyType::Delay);
    if (webGLLoader) webGLLoader->StopPreloadStep(PreLoad::XinshouLuaLzma);
    AddPreloadSteps({PreLoad::GamebaseLzma, PreLoad::GamebaseXinshouLzma, PreLoad::GameAttachLzma, PreLoad::GameAttachXinshouLzma,
                     PreLoad::SmallGameLzma, PreLoad::FontDefaultTTF});
    DownloadScripts(progress, complete, true);
}

void GameRoot::PreDownloadGameLuaBundles(const ProgressCallback&, const CompleteCallback&) {
    AddPreloadSteps({PreLoad::GameLuaLzma});
}

void GameRoot::DownloadGameLuaBundles(const ProgressCallback& progress, const CompleteCallback& complete) {
    if (luaLoader) luaLoader->ReleaseLuaAbBuffer(WebGLLoader::xinshouLuaName, WebGLSharedBuffers::DestroyType::Delay);
    if (webGLLoader) webGLLoader->StopPreloadStep(PreLoad::GameLuaLzma);
    DownloadScripts(progress, complete, false);
}

void GameRoot::DownloadScripts(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) {
    if (!webGLLoader) return complete(false);
    const CompleteCallback done = [this, progress, complete, isXinshou](bool ok) {
        if (ok && webGLLoader)
            webGLLoader->DeCompressLuaLzmaBundles(progress, complete, isXinshou);
        else
            complete(false);
    };
    webGLLoader->LoadLuaLzmaBundles(progress, done, isXinshou);
}

void GameRoot::PreDownloadGameScene(int sceneId, const std::string& bundleName, const std::string& /*sceneName*/) {
    if (sceneId == newPlayerScene)
        AddPreloadSteps({PreLoad::GamebaseXinshouLzma, PreLoad::GameAttachXinshouLzma, PreLoad::XinshouSceneLzma,
                         PreLoad::Xinshou0Lzma, PreLoad::Xinshou1Lzma});
    else if (webGLLoader)
        webGLLoader->preloadParams.gameSceneBundleName = bundleName;
    AddPreloadSteps({PreLoad::StealXinshou});
}

void GameRoot::OnEnterGameScene() {
    if (instance && instance->luaLoader) instance->luaLoader->OnEnterGameScene();
}

void GameRoot::OnExtendedListCreateSucc() {
    if (instance && instance->luaLoader) instance->luaLoader->OnExtendedListCreateSucc();
}

bool GameRoot::RequieNeedUseFullPath() const { return luaLoader && !luaLoader->ReadLuaFileInBundle(); }

std::string GameRoot::GetAssetVersion() {
    return instance && instance->webGLLoader ? instance->webGLLoader->GetAssetVersion() : "";
}
std::string GameRoot::GetQueryContent() {
    return instance && instance->webGLLoader ? instance->webGLLoader->GetQueryContent() : "";
}
const JsonObject* GameRoot::GetQueryContentTab() {
    return instance && instance->webGLLoader ? instance->webGLLoader->GetQueryContentTab() : nullptr;
}

std::string GameRoot::GetDebugTrackback() const { return FindEntry("GetDebugTrackback").CallOr(std::string()); }
FPSSampler* GameRoot::GetFPSSampler() { return owner.GetOrAddComponent<FPSSampler>(); }

void GameRoot::DestoryLoaderView() {
    if (loaderView) loaderView->DestorySdkBg();
}

void GameRoot::SetLuaDelayGCEnable(bool isEnabled) {
    if (luaState) luaState->GetCore().isReleaseDelayed = isEnabled;
}

// ---- For other services ------------------------------------------------------------------------------------------

void GameRoot::ExecuteGm(const std::string& gm) const { CallEntry("ExecuteGm", gm); }
Vector2 GameRoot::GetLuaMemoryInfo() const { return FindEntry("GetLuaMemoryInfo").CallOr(Vector2()); }
double GameRoot::Collectgarbage(const std::string& param) const { return FindEntry("Collectgarbage").CallOr(0.0, param); }
int GameRoot::GetMainRoleLevel() const { return FindEntry("GetMainRoleLevel").CallOr(0); }
std::string GameRoot::GetReportTitle() { return FindEntry("GetLuaProfileName").CallOr(std::string()); }
void GameRoot::LuaPlayAudio(const std::string& bundleName, const std::string& assetName) const {
    CallEntry("PlayAudio", bundleName, assetName);
}
void GameRoot::LuaConsoleGm(const std::string& text) const { CallEntry("SendInfoToLuaConsole", text); }
void GameRoot::LuaFileChange(const std::string& codePath) const { CallEntry("OnLuaFileChange", codePath); }
void GameRoot::LuaWebGLRuntimeAnalyzeCallback(int analyzeType, const std::string& param1, const std::string& param2) const {
    CallEntry("WebGLRuntimeAnalyzeCallback", analyzeType, param1, param2);
}

void GameRoot::OnWasmSplitFetchJs(int jsLine) {
    if (wasmSplitWindow) wasmSplitWindow->OnFetchJs(jsLine);
}

std::string GameRoot::GetDeviceInfo() const {
    const DeviceFacts& device = DeviceFacts::Get();
    return Format("model:{0} cpu:{1} memory:{2}", device.model, device.processor, device.memoryMegabytes);
}

void GameRoot::WriteTextInWxCache(const std::string& textName, const std::string& content) {
    WebGLDevice::WriteTextInWxCache(textName, content);
}
void GameRoot::SaveFile(const std::string& fileName, const std::string& content) { WebGLDevice::SaveFile(fileName, content); }

void GameRoot::WarmShader(const Ref<ShaderVariants>& collection, const Ref<Material>& material) {
    if (!collection || !material || !material->GetShader()) {
        Log::Error("WarmShader Fail,  {0} {1}", !collection, !material);
        return;
    }
    if (!warmupSet.insert(material->GetShader()->name).second) return;
    Log::Error("WarmShader Succ {0}", material->GetShader()->name);
    collection->WarmUp(*material->GetShader());
}

void GameRoot::SetCrashReportSceneID(int sceneId) { CrashReports::SetSceneId(sceneId); }
void GameRoot::OnPrepareChangeScene() { SRPEngine::OnPrepareChangeScene(); }
std::string GameRoot::GetBuildVersoin() { return instance && instance->webGLLoader ? instance->webGLLoader->buildVersion : ""; }

bool GameRoot::IsExistABInWxCache(const std::string& abName, const std::string& md5) {
    return WebGLDevice::IsExistABInWxCache(abName, md5);
}
bool GameRoot::IsExistLzmaDecompressInWxCache(const std::string& path, std::int32_t& fileSize) {
    return WebGLDevice::IsExistLzmaDecompressInWxCache(path, fileSize);
}
Ref<AssetBundle> GameRoot::TryLoadABInWxCache(const std::string& abName, const std::string& md5, const std::string& extension,
                                              bool isLua, std::int32_t size) {
    return WebGLDevice::TryLoadABInWxCache(abName, md5, extension, isLua, size);
}
std::int32_t GameRoot::TryLoadBytesInWxCache(const std::string& path, SharedBuffer& buffer) {
    return WebGLDevice::TryLoadBytesInWxCache(path, buffer);
}
std::int32_t GameRoot::TryLoadLzmaDecompressInWxCache(const std::string& path, SharedBuffer& buffer) {
    return WebGLDevice::TryLoadLzmaDecompressInWxCache(path, buffer);
}
void GameRoot::WriteDecompressLzmaBytesInWxCache(const std::string& abName, const std::string& md5, const SharedBuffer& buffer) {
    WebGLDevice::WriteDecompressLzmaBytesInWxCache(abName, md5, buffer);
}

void GameRoot::UploadFile(const std::string& fileName, const std::string& content, const std::string& mimeType,
                          const UploadCallback& callback) {
    if (ReportUrl.empty()) {
        const std::string reason = Format("[GameRoot] UploadFile失败，没有指点上报地址, {0}", fileName);
        Log::Error(reason);
        return MainThread::Post([callback, reason] { callback(false, reason); });    // never inside this call
    }
    ClientUtil::RequestPostForm(Format("{0}?game_id=kp62_cn_dev", ReportUrl),
                                {{.name = "file", .content = content, .fileName = fileName, .type = mimeType}}, callback,
                                uploadSeconds);
}

}    // namespace client
