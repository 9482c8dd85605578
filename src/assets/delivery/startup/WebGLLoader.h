#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "core/json/JsonElement.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Lifeline.h"

namespace client {

class LuaBundleLoader;
class LuaLzmaBundle;
class LuaPacks;
class PreloadSteps;
class UpdateFetcher;

/// Start here: this class loads the client's content. It runs six load steps, one after the other: ask a query server for the
/// location of the content, update the app if required, get the newest asset version, then download the start-up configuration,
/// the start-up bundles and the login scripts.
///     WebGLLoader loader;
///     loader.StartLoad({.queryUrls = urls}, onProgress, onComplete);
///     loader.Update();    // once a pass
/// Afterwards it loads the game's scripts on request, and runs preload steps, which load content that the player will soon need,
/// one at a time. Main thread only.
class WebGLLoader {
public:
    enum class LoadStepType { QueryUrl, ApkUpdate, VersionTxt, InitCfgLzma, InitResLzma, LoginLuaLzma, Max };

    /// Steps with lower values run first.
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
        std::string auditQueryUrl;        // if set, used instead of `queryUrls`
        std::string overrideUpdateUrl;    // if set, used instead of the reply's URL; ends with "/"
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

    /// A pack of scripts being loaded.
    struct LuaAssetBundleItem {
        std::string abName;
        std::string md5;
        SharedBufferRef sharedBuffer;    // the downloaded pack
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

    /// `complete` is called once, with the reason if the start has failed. It is never called if the phone takes over to update
    /// the app.
    void StartLoad(const LoadParams& loadParams, const LoadProgressCallback& progress, const LoadCompleteCallback& complete);
    void Update();
    /// Cancels everything without calling back, and ignores further requests. For a restart of the game.
    void StopLoad();

    /// Queues a step. Each step runs at most once.
    void AddPreloadStep(PreLoadStepType step);
    /// A running step is not interrupted.
    void StopPreloadStep(PreLoadStepType step);
    /// Calls back when the resources that every player needs are loaded; at once if they already are.
    void RegisterGameBaseLzmaLoadSuccCallback(const Callback<void()>& callback);

    /// Downloads the scripts of the game; with `isXinshou`, only those for new players. `progress` goes from 0 to 1. A second
    /// call replaces the callbacks. After a failure, the next call tries again.
    void LoadLuaLzmaBundles(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);
    bool IsLoadingLua() const;
    /// Passes the downloaded packs to the script loader, one per `Update`.
    void DeCompressLuaLzmaBundles(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou);

    /// Call it when a required file could not be loaded. The cause may be a damaged configuration pack, which lists the names and
    /// MD5s of the other files, so the next start downloads it again.
    void DropConfiguration() const;

    const std::string& GetAssetVersion() const { return assetVersion; }
    /// The text of the query reply. Only the first call returns it.
    std::string GetQueryContent() { return std::exchange(queryContent, {}); }
    /// Null before a reply has arrived.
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
    void OnQueryFail(const std::string& queryUrl, const std::string& reason);
    bool HasNextQueryUrl() const { return curQueryUrlIndex >= 0 && curQueryUrlIndex + 1 < std::ssize(loadParams.queryUrls); }
    std::string DecodeQueryContent(const std::string& queryUrl, const std::string& content) const;
    bool CheckQueryDataIsValid(std::string& invalidReason);
    bool IsBlocked() const;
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

    // A pack with a wrong bit can often still be decoded, so the version text may have its MD5. But that text may also mean
    // something else. So after some packs with another MD5, the client uses the last pack, but doesn't store it.
    static constexpr int mostWrongConfigurations = 3;
    std::string configurationMd5;
    int wrongConfigurations = 0;

    std::unique_ptr<UpdateFetcher> fetcher;
    std::unique_ptr<LuaPacks> luaPacks;
    std::unique_ptr<PreloadSteps> preloadSteps;
    Lifeline lifeline;
};

}    // namespace client
