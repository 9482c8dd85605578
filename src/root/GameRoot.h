#pragma once

#include <map>
#include <set>

#include "assets/delivery/IWebGLLoad.h"
#include "assets/delivery/startup/WebGLLoader.h"
#include "engine/graphics/shading/Material.h"
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/lua/State.h"
#include "engine/object/Component.h"
#include "render/kernel/IExecute.h"

namespace client {

class FPSSampler;
class LuaBundleLoader;
class ProfileWindow;
class WebGLLoaderView;
class WebGLWasmSplitWindow;

/// Start here. The root of the client: it starts all services in their order, loads and runs the scripts, drives
/// everything once a frame, and can stop it all and start again. It is a component of "GameRoot" in the first scene.
/// These functions are plain lists of calls in the order of time: `StartServices`, `OnFrame`, `RunLoadingPass`, `StopServices`.
class GameRoot final : public Component, public IWebGLLoad, public IExecute {
public:
    static void Describe();
    GameRoot();
    ~GameRoot() override;

    /// Starts the client: builds the first scene from the bundle "start", which is installed with the program. Each restart
    /// builds it again.
    static void Launch();
    /// The live root, or null between two runs.
    static GameRoot* Instance() { return instance; }
    /// Whether the game's scripts run.
    static bool HasStarted() { return instance && instance->IsLuaStateOpening(); }
    static inline std::string ReportUrl;

    bool IsLuaStateOpening() const { return luaState && luaStateStarted; }
    /// Null until the scripts run.
    lua::State* GetLuaState() const { return luaStateStarted ? luaState.get() : nullptr; }
    /// True switches the log off. False logs everything in a debug build whose channel allows it, and only errors otherwise.
    void UpdateLogEnable(bool isForceClose);
    /// Returns to a fresh launch without ending the process. Ignored while a restart is under way.
    void Restart();

    // Set in the scene.
    Ref<SceneObject> loadingTemplate, CanvasTemplate, profileViewGo, wasmSplitViewGo;
    Ref<Shader> defaultUIShader, defaultWhiteUIShader, defaultWhiteUIFontShader, defaultWhiteUIMaskShader;

    /// The parent of projectile effects. Set by the scripts.
    Ref<Transform> G_EffectLayer;
    Event<> StopEvent;

    // Called by the scripts.
    using ProgressCallback = WebGLLoader::ProgressCallback;
    using CompleteCallback = WebGLLoader::CompleteCallback;
    void StartPreloadLoginCg();
    void StopPreloadLoginCg();
    /// Queues the downloads for new players. Neither callback is called.
    void PreDownloadLuaBundles(const ProgressCallback& progress, const CompleteCallback& complete);
    /// Downloads the scripts for new players and makes them available. `DownloadGameLuaBundles` does so for all others.
    void DownloadLuaBundles(const ProgressCallback& progress, const CompleteCallback& complete);
    void PreDownloadGameLuaBundles(const ProgressCallback& progress, const CompleteCallback& complete);
    void DownloadGameLuaBundles(const ProgressCallback& progress, const CompleteCallback& complete);
    void PreDownloadGameScene(int sceneId, const std::string& bundleName, const std::string& sceneName);
    static void OnEnterGameScene();
    static void OnExtendedListCreateSucc();
    bool RequieNeedUseFullPath() const;
    static std::string GetAssetVersion();
    /// The reply of the query server. Only the first call gets it.
    static std::string GetQueryContent();
    /// Null before there is a reply.
    static const JsonObject* GetQueryContentTab();
    std::string GetDebugTrackback() const;
    FPSSampler* GetFPSSampler();
    void DestoryLoaderView();
    void SetLuaDelayGCEnable(bool isEnabled);

    // Called by other services. A missing script function does nothing and returns the zero value.
    void ExecuteGm(const std::string& gm) const;
    Vector2 GetLuaMemoryInfo() const;
    double Collectgarbage(const std::string& param) const;
    void LuaPlayAudio(const std::string& bundleName, const std::string& assetName) const;
    void LuaConsoleGm(const std::string& text) const;
    void LuaWebGLRuntimeAnalyzeCallback(int analyzeType, const std::string& param1, const std::string& param2) const;
    void LuaFileChange(const std::string& codePath) const;
    void OnWasmSplitFetchJs(int jsLine);
    std::string GetDeviceInfo() const;
    int GetMainRoleLevel() const;
    void WriteTextInWxCache(const std::string& textName, const std::string& content);
    void SaveFile(const std::string& fileName, const std::string& content);
    /// Compiles the material's shader before it is first seen, once for each shader.
    void WarmShader(const Ref<ShaderVariants>& collection, const Ref<Material>& material);

    // For host pages and developer builds. The client itself does not use these.
    static void SetCrashReportSceneID(int sceneId);
    static void OnPrepareChangeScene();
    static std::string GetBuildVersoin();
    static bool IsReleasableCfg(int /*id*/) { return false; }
    static bool IsLua53() { return false; }
    static bool IsUseAndroid64() { return true; }
    static int GetEditorTimeStamp() { return 0; }
    static void SetIsCollectGraphicMem(bool isCollecting) { isCollectGraphicMem = isCollecting; }
    static inline bool isCollectGraphicMem = false;

    // `IWebGLLoad`: the file cache and the uploads of the host.
    bool IsExistABInWxCache(const std::string& abName, const std::string& md5) override;
    bool IsExistLzmaDecompressInWxCache(const std::string& path, std::int32_t& fileSize) override;
    Ref<AssetBundle> TryLoadABInWxCache(const std::string& abName, const std::string& md5, const std::string& extension,
                                        bool isLua, std::int32_t size) override;
    std::int32_t TryLoadBytesInWxCache(const std::string& path, SharedBuffer& buffer) override;
    std::int32_t TryLoadLzmaDecompressInWxCache(const std::string& path, SharedBuffer& buffer) override;
    void WriteDecompressLzmaBytesInWxCache(const std::string& abName, const std::string& md5,
                                           const SharedBuffer& buffer) override;
    void UploadFile(const std::string& fileName, const std::string& content, const std::string& mimeType,
                    const UploadCallback& callback) override;
    std::string GetReportTitle() override;

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnFocus(bool hasFocus) override;
    void OnPause(bool isPaused) override;
    void OnDestroyed() override;

private:
    void StartServices();
    void StartupWebGLLoad();
    void ShowLoadingView();
    void OnLoadComplete(const WebGLLoader::LoadResult& result);
    void StartGame();
    void OpenLibraries();
    void RunStartupScript();
    void RunLoadingPass();
    void StopServices();
    using PreLoad = WebGLLoader::PreLoadStepType;
    void AddPreloadSteps(std::initializer_list<PreLoad> steps);
    void DownloadScripts(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);
    /// A script function that the root calls. If the scripts lack it, the result is an empty function, which does nothing.
    const lua::Function& FindEntry(std::string_view name) const;
    template <class... Args>
    void CallEntry(std::string_view name, const Args&... arguments) const;

    static GameRoot* instance;

    std::unique_ptr<ProfileWindow> profileWindow;
    std::unique_ptr<WebGLWasmSplitWindow> wasmSplitWindow;
    std::unique_ptr<WebGLLoaderView> loaderView;
    std::unique_ptr<LuaBundleLoader> luaLoader;
    std::unique_ptr<lua::State> luaState;
    bool luaStateStarted = false;
    std::unique_ptr<WebGLLoader> webGLLoader;
    std::map<std::string, lua::Function, std::less<>> entries;    // by name, once the scripts have started
    bool restartDone = true;
    std::set<std::string> warmupSet;
};

}    // namespace client
