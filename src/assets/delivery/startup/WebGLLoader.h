#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "assets/delivery/packs/WebGLSharedBuffers.h"
#include "core/json/JsonElement.h"
#include "engine/base/Lifeline.h"

namespace client {

class LuaBundleLoader;
class LuaLzmaBundle;
class LuaPacks;
class PreloadSteps;
class UpdateFetcher;

/// Start here: brings the content to the client. Six load steps, one after the other: ask a query server where the content
/// lives, update the app if it says so, learn the newest asset version, then fetch the start-up configuration, the start-up
/// bundles and the scripts of the login.
///     WebGLLoader loader;
///     loader.StartLoad({.queryUrls = urls}, onProgress, onComplete);
///     loader.Update();    // once a pass
/// It stays for the whole run: it fetches the scripts of the game when they are wanted, and the preload steps, things that the
/// player will soon need, one at a time. Main thread only.
class WebGLLoader {
public:
    enum class LoadStepType { QueryUrl, ApkUpdate, VersionTxt, InitCfgLzma, InitResLzma, LoginLuaLzma, Max };

    /// Lower ones go first.
    enum class PreLoadStepType {
        LoginBaseLzma,
        LoginCgAB,
        XinshouLuaLzma,
        GameLuaLzma,
        GamebaseLzma,
        GamebaseXinshouLzma,
        FontDefaultTTF,
        GameAttachLzma,
        GameAttachXinshouLzma,
        SmallGameLzma,
        MainUIAliasSpriteAtlas,
        XinshouSceneLzma,
        GameSceneAB,
        Xinshou0Lzma,
        Xinshou1Lzma,
        StealXinshou,
        Max
    };

    enum class State { None, WaitLoad, Loading, LoadSucc, LoadFail, LoadCancel, WaitDecompress, DecompressEnd };

    struct LoadParams {
        std::vector<std::string> queryUrls;
        std::string auditQueryUrl;        // asked instead of the others when there is one
        std::string overrideUpdateUrl;    // wins over that of the reply; ends with "/"
        bool isLoadAssetBundle = true;
        bool isUseWebGL2 = false;
        bool isOpenProfile = false;
    };
    struct LoadResult {
        bool isSucc = false;
        bool isLoading = false;
        std::string failedReason;
    };
    struct PreloadParams {
        std::string gameSceneBundleName;
        std::vector<std::string> loginCgs;    // templates of the login's cutscenes
    };

    /// A pack of scripts on its way to the scripts.
    struct LuaAssetBundleItem {
        std::string abName;
        std::string md5;
        SharedBufferRef sharedBuffer;    // as downloaded
        std::shared_ptr<LuaLzmaBundle> lzmaBundle;
        State state = State::WaitLoad;

        void Dispose(WebGLSharedBuffers::DestroyType destroyType);
    };
    using LuaItemRef = std::shared_ptr<LuaAssetBundleItem>;

    using LoadProgressCallback = Callback<void(LoadStepType step, float progress)>;
    using LoadCompleteCallback = Callback<void(const LoadResult& result)>;
    using ProgressCallback = Callback<void(float progress)>;
    using CompleteCallback = Callback<void(bool ok)>;

    inline static const std::string loginLuaName = "lzmas/lua_login_brotli";
    inline static const std::string gameCfgLuaName = "lzmas/lua_gamecfg_brotli";
    inline static const std::string gameLuaName = "lzmas/lua_game_brotli";
    inline static const std::string miscLuaName = "lzmas/lua_misc_brotli";
    inline static const std::string xinshouLuaName = "lzmas/lua_xinshou_brotli";

    static void Describe();

    WebGLLoader();
    ~WebGLLoader();
    WebGLLoader(const WebGLLoader&) = delete;

    /// The second callback comes once, with the reason when the start has failed; never when the phone has taken over to
    /// update the app.
    void StartLoad(const LoadParams& loadParams, const LoadProgressCallback& progress, const LoadCompleteCallback& complete);
    void Update();
    /// Ends everything without a call, and takes no more requests. The game restarts.
    void StopLoad();

    /// A step runs at most once. Calls while another one runs only queue it.
    void AddPreloadStep(PreLoadStepType step);
    /// What already runs is not interrupted.
    void StopPreloadStep(PreLoadStepType step);
    /// Called once the resources that every player needs in the game are there; at once when they are.
    void RegisterGameBaseLzmaLoadSuccCallback(const Callback<void()>& callback);

    /// Fetches the scripts of the game, with `isXinshou` only those for new players. `progress` goes from 0 to 1. A second
    /// call takes over the callbacks; a pack that has failed is not asked for again before the next start.
    void LoadLuaLzmaBundles(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);
    bool IsLoadingLua() const;
    /// Hands what was fetched to the scripts, one pack a pass.
    void DeCompressLuaLzmaBundles(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);

    /// A file that the game can't do without has failed for good. The fault may lie in the configuration pack, which names and
    /// judges the others, so the next start fetches that anew.
    void DropConfiguration() const;

    const std::string& GetAssetVersion() const { return assetVersion; }
    /// The text of the query reply. It is given away once.
    std::string GetQueryContent() { return std::exchange(queryContent, {}); }
    /// Null before a reply has come.
    const JsonObject* GetQueryContentTab() const { return queryContentTab ? &*queryContentTab : nullptr; }

    // The root sets these before the start.
    Callback<void(const JsonArray* urls)> saveFallbackUrlCallback;
    WebGLUpdateUrl::SetDataCDN setDataCDNFunc;
    LuaBundleLoader* luaBundleLoader = nullptr;
    bool useDxt = false;
    bool isMobileWeb = false;

    const std::string buildVersion = "V2";
    std::string smallGameLzmaName;
    PreloadParams preloadParams;

private:
    State& StateOf(LoadStepType step) { return steps[static_cast<std::size_t>(step)]; }
    void StartNextStep();
    void OnLoadStepStart(LoadStepType step);
    void OnLoadStepSuccess(LoadStepType step);
    void OnAllSucceeded();
    void OnLoadFail(LoadStepType step, const std::string& reason);

    void RequestQueryUrl();
    void OnQueryRequestCallback(const std::string& queryUrl, bool isSucc, const std::string& content);
    std::string DecodeQueryContent(const std::string& queryUrl, const std::string& content) const;
    bool CheckQueryDataIsValid(std::string& invalidReason);
    std::string GetReplyText(std::initializer_list<std::string_view> path) const;
    int CheckPkgVertion() const;
    void StartDownloads(const std::string& queryUrl);
    std::string UpdateUrlFormat(std::string updateUrl) const;
    std::string ChooseVersion(const std::string& queryUrl, const std::string& versions) const;
    void SetAssetVersion(const std::string& version);

    void LoadVersionTxt();
    void LoadInitCfgLzma();
    void LoadInitResLzma();
    void LoadLoginLuaLzma();
    bool ReadLoginLua(const SharedBufferRef& pack, const std::string& filePath);
    static bool TryLoadAssets();
    static void TryLoadEditorAssets();

    LoadParams loadParams;
    LoadProgressCallback loadProgressCallback;
    LoadCompleteCallback loadCompeteCallback;
    LoadResult loadResult;
    std::array<State, static_cast<std::size_t>(LoadStepType::Max)> steps{};
    float nextLoadTime = 0;
    bool isStopped = false;

    std::string curQueryUrl;
    int curQueryUrlIndex = -1;    // -1: the audit URL
    std::string queryContent;
    std::optional<JsonObject> queryContentTab;
    std::string assetVersion;

    std::unique_ptr<UpdateFetcher> fetcher;
    std::unique_ptr<LuaPacks> luaPacks;
    std::unique_ptr<PreloadSteps> preloadSteps;
    Lifeline lifeline;
};

}    // namespace client
