#include "assets/delivery/startup/WebGLLoader.h"

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/download/UpdateFetcher.h"
#include "assets/delivery/download/WebGLLoadCache.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/packs/WebGLInitCfgLzmaBundle.h"
#include "assets/delivery/packs/WebGLLuaLzmaBundles.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLEditorResourceMgr.h"
#include "assets/delivery/startup/DecodeUtility.h"
#include "assets/delivery/startup/LuaBundleLoader.h"
#include "assets/delivery/startup/LuaPacks.h"
#include "assets/delivery/startup/PreloadSteps.h"
#include "assets/delivery/startup/ReportMgr.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/images/UIMinLods.h"
#include "assets/pools/materials/MaterialDatas.h"
#include "assets/pools/warmup/ShaderWarmup.h"
#include "assets/pools/warmup/TextWarmup.h"
#include "audio/hosts/WebGLWXAudio.h"
#include "audio/hosts/WebGLWebAudio.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLPlatSetting.h"
#include "core/host/WebGLPlayerPrefs.h"
#include "core/json/JsonConvert.h"
#include "core/json/JsonUtil.h"
#include "core/native/DeviceTool.h"
#include "core/util/MD5.h"
#include "engine/base/Clock.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/object/Describe.h"
#include "profiling/logs/WebGLLoginLog.h"
#include "render/optimize/OptimizeShaderKeywordAsset.h"
#include "render/settings/QualityConfig.h"
#include "ui/emoji/EmojiTexts.h"

namespace client {
namespace {

const std::string initCfgName = "lzmas/initcfg_brotli";

// On hosts with a web page around the game, the page may already query the server and download the first packs. The page and the
// client coordinate through these stored keys.
constexpr const char* clientQueries = "CS_START_REQUIRE_QUERY_FLAG_KEY";
constexpr const char* pageQueries = "JS_START_REQUIRE_QUERY_FLAG_KEY";
constexpr const char* pageReply = "PRELOAD_QUERY_DATA_CACHE_KEY";
constexpr const char* pageFetches = "PRELOAD_ASSET_START_FLAG_KEY";
constexpr const char* pageHasInitCfg = "PRELOAD_INIT_CFG_END_FLAG_KEY";
constexpr const char* pageHasLoginLua = "PRELOAD_LUA_LOGIN_END_FLAG_KEY";
constexpr const char* pageHasInitRes = "PRELOAD_INIT_RES_END_FLAG_KEY";

bool IsPageStillFetching(const char* endKey) {
    return WebGLChannelAgent::IsWeixin() && WebGLPlayerPrefs::HasKey(pageFetches) && !WebGLPlayerPrefs::HasKey(endKey);
}

/// Only the digits count: "1.2.10" is 1210.
int VersionNumber(const std::string& version) {
    if (const std::optional<int> number = ParseNumber<int>(Replace(version, ".", ""))) return *number;
    throw std::invalid_argument("not a version: " + version);
}

/// "1.2.0" is {1, 2}, like "1.2".
std::vector<int> VersionNumbers(const std::string& version) {
    std::vector<int> numbers;
    for (const std::string& part : Split(version, '.')) numbers.push_back(VersionNumber(part));
    while (!numbers.empty() && numbers.back() == 0) numbers.pop_back();
    return numbers;
}

bool IsOlder(const std::string& version, const std::string& newest) {
    const auto hasDots = [](const std::string& text) { return text.find('.') != std::string::npos; };
    if (hasDots(version) && hasDots(newest)) return VersionNumbers(version) < VersionNumbers(newest);
    return VersionNumber(version) < VersionNumber(newest);    // the server may name a build number, such as "300"
}

/// A version text consists of the version, "_", and any further text. Returns an empty text if it is not valid.
std::string VersionOf(const std::string& text) {
    const std::size_t end = text.find('_');
    return end == std::string::npos ? std::string() : text.substr(0, end);
}

/// The text after the version, which may be the MD5 of the configuration pack.
std::string TextAfterVersion(const std::string& text) {
    const std::size_t end = text.find('_');
    return end == std::string::npos ? std::string() : std::string(Trim(std::string_view(text).substr(end + 1)));
}

void UseAudioSetting(const Ref<WebGLWXAudioSetting>& setting) {
    try {
        if (WebGLChannelAgent::IsWeixin())
            WebGLWXAudio::SetAudioSetting(setting.Get());
        else if (!WebGLChannelAgent::IsByteGame())
            WebGLWebAudio::SetAudioSetting(setting.Get());
    } catch (const std::invalid_argument& error) {    // not a reason to stop the start
        Log::Error("[WebGLLoader] {0}", error.what());
    }
}

}    // namespace

void WebGLLoader::Describe() {
    DescribeEnum<LoadStepType>("WebGLLoader.LoadStepType", {{"QueryUrl", LoadStepType::QueryUrl},
                                                            {"ApkUpdate", LoadStepType::ApkUpdate},
                                                            {"VersionTxt", LoadStepType::VersionTxt},
                                                            {"InitCfgLzma", LoadStepType::InitCfgLzma},
                                                            {"InitResLzma", LoadStepType::InitResLzma},
                                                            {"LoginLuaLzma", LoadStepType::LoginLuaLzma}});
    using Step = PreLoadStepType;
    DescribeEnum<Step>("WebGLLoader.PreLoadStepType", {{"LoginBaseLzma", Step::LoginBaseLzma},
                                                       {"LoginCgAB", Step::LoginCgAB},
                                                       {"XinshouLuaLzma", Step::XinshouLuaLzma},
                                                       {"GameLuaLzma", Step::GameLuaLzma},
                                                       {"GamebaseLzma", Step::GamebaseLzma},
                                                       {"GamebaseXinshouLzma", Step::GamebaseXinshouLzma},
                                                       {"FontDefaultTTF", Step::FontDefaultTTF},
                                                       {"GameAttachLzma", Step::GameAttachLzma},
                                                       {"GameAttachXinshouLzma", Step::GameAttachXinshouLzma},
                                                       {"SmallGameLzma", Step::SmallGameLzma},
                                                       {"MainUIAliasSpriteAtlas", Step::MainUIAliasSpriteAtlas},
                                                       {"XinshouSceneLzma", Step::XinshouSceneLzma},
                                                       {"GameSceneAB", Step::GameSceneAB},
                                                       {"Xinshou0Lzma", Step::Xinshou0Lzma},
                                                       {"Xinshou1Lzma", Step::Xinshou1Lzma},
                                                       {"StealXinshou", Step::StealXinshou}});
}

WebGLLoader::WebGLLoader()
    : fetcher(std::make_unique<UpdateFetcher>()),
      luaPacks(std::make_unique<LuaPacks>(*this, *fetcher)),
      preloadSteps(std::make_unique<PreloadSteps>(*this)) {}
WebGLLoader::~WebGLLoader() = default;

void WebGLLoader::LuaAssetBundleItem::Dispose(WebGLSharedBuffers::DestroyType destroyType) {
    sharedBuffer = nullptr;
    if (const auto bundle = std::exchange(lzmaBundle, nullptr)) bundle->Dispose(destroyType);
}

// ---- Steps -------------------------------------------------------------------------------------------------------

void WebGLLoader::StartLoad(const LoadParams& parameters, const LoadProgressCallback& progress,
                            const LoadCompleteCallback& complete) {
    constexpr float delay = 0.1f;
    loadParams = parameters;
    loadProgressCallback = progress;
    loadCompeteCallback = complete;
    loadResult = {.isLoading = true};
    isStopped = false;
    if (loadParams.queryUrls.empty()) loadParams.queryUrls.emplace_back();    // fails like a URL without an answer
    const bool isAudit = !loadParams.auditQueryUrl.empty();
    curQueryUrlIndex = isAudit ? -1 : 0;
    curQueryUrl = isAudit ? loadParams.auditQueryUrl : loadParams.queryUrls.front();
    preloadSteps->Clear();
    steps = {};
    StateOf(LoadStepType::QueryUrl) = State::WaitLoad;
    nextLoadTime = Clock::RealTime() + delay;
    WebGLLoginLog::LogStep("[WebGLLoader] StartLoad");
}

void WebGLLoader::Update() {
    if (isStopped) return;
    StartNextStep();
    WebGLStealDownload::Update();
    WebGLStealLoad::Update();
    WebGLLoadUtility::Update();
    WebGLLoadCache::Update();
    MaterialDatas::Update();
    preloadSteps->Update();
    luaPacks->Update();
}

void WebGLLoader::StartNextStep() {
    constexpr float interval = 0.01f;
    if (Clock::RealTime() < nextLoadTime) return;
    nextLoadTime = Clock::RealTime() + interval;
    // `ApkUpdate` and `VersionTxt` are started by the query's reply.
    if (StateOf(LoadStepType::QueryUrl) == State::WaitLoad)
        RequestQueryUrl();
    else if (StateOf(LoadStepType::InitCfgLzma) == State::WaitLoad)
        LoadInitCfgLzma();
    else if (StateOf(LoadStepType::InitResLzma) == State::WaitLoad)
        LoadInitResLzma();
    else if (StateOf(LoadStepType::LoginLuaLzma) == State::WaitLoad)
        LoadLoginLuaLzma();
}

void WebGLLoader::OnLoadStepStart(LoadStepType step) {
    StateOf(step) = State::Loading;
    WebGLLoginLog::LogStep(Format("[WebGLLoader] OnLoadStepStart: {0}", step));
    if (step == LoadStepType::InitCfgLzma) ReportMgr::Step(9005);
    if (step == LoadStepType::LoginLuaLzma) ReportMgr::Step(9008);
}

void WebGLLoader::OnLoadStepSuccess(LoadStepType step) {
    if (!loadResult.isLoading) return;
    WebGLLoginLog::LogStep(Format("[WebGLLoader] OnLoadStepSuccess: {0}, {1}", step, 1));
    StateOf(step) = State::LoadSucc;
    const auto next = static_cast<LoadStepType>(static_cast<int>(step) + 1);
    if (next != LoadStepType::Max) StateOf(next) = State::WaitLoad;
    if (step == LoadStepType::QueryUrl) ReportMgr::Step(9000);
    if (step == LoadStepType::InitCfgLzma) ReportMgr::Step(9007);
    if (step == LoadStepType::LoginLuaLzma) ReportMgr::Step(9010);
    loadProgressCallback(step, 1);
    if (next == LoadStepType::Max && loadResult.isLoading) OnAllSucceeded();
}

void WebGLLoader::OnAllSucceeded() {
    AddPreloadStep(PreLoadStepType::LoginBaseLzma);
    AddPreloadStep(PreLoadStepType::XinshouLuaLzma);
    preloadSteps->Update();
    WebGLLoadUtility::FlushWxSyncReqDownload();
    Log::Info("[WebGLLoader] OnAllSucc!");
    loadResult.isSucc = true;
    loadResult.isLoading = false;
    loadCompeteCallback(loadResult);
}

void WebGLLoader::OnLoadFail(LoadStepType step, const std::string& reason) {
    if (!loadResult.isLoading) return;
    StateOf(step) = State::LoadFail;
    if (step == LoadStepType::QueryUrl) ReportMgr::Step(9001);
    if (step == LoadStepType::InitCfgLzma) ReportMgr::Step(9006);
    if (step == LoadStepType::LoginLuaLzma) ReportMgr::Step(9009);
    if (step > LoadStepType::ApkUpdate && curQueryUrlIndex >= 0)
        WebGLChannelAgent::OnDownloadsFailed(loadParams.queryUrls[curQueryUrlIndex]);
    if (step > LoadStepType::InitCfgLzma) DropConfiguration();
    loadResult = {.failedReason = reason};
    loadCompeteCallback(loadResult);
}

void WebGLLoader::DropConfiguration() const { WebGLLoadCache::DropFile(initCfgName + "_" + assetVersion); }

void WebGLLoader::StopLoad() {
    for (const char* key : {clientQueries, pageQueries, pageReply, pageFetches, pageHasInitCfg, pageHasLoginLua, pageHasInitRes})
        WebGLPlayerPrefs::DeleteKey(key);
    isStopped = true;
    loadResult.isLoading = false;
    loadProgressCallback = nullptr;
    loadCompeteCallback = nullptr;
    luaPacks->Clear();
    preloadSteps->Clear();

    WebGLBaseRes::Dispose();
    WebGLLoadUtility::Clear();
    WebGLLoadCache::Clear();
    ShaderWarmup::Clear();
    TextWarmup::Clear();
    WebGLStealDownload::Clear();
    WebGLStealLoad::Clear();
    WebGLAssetPools::DestroyGlobalPoolData();
}

void WebGLLoader::AddPreloadStep(PreLoadStepType step) { preloadSteps->Add(step); }
void WebGLLoader::StopPreloadStep(PreLoadStepType step) { preloadSteps->Stop(step); }
void WebGLLoader::RegisterGameBaseLzmaLoadSuccCallback(const Callback<void()>& callback) {
    preloadSteps->RegisterGameBaseCallback(callback);
}
void WebGLLoader::LoadLuaLzmaBundles(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) {
    if (!isStopped) luaPacks->Load(progress, complete, isXinshou);
}
bool WebGLLoader::IsLoadingLua() const { return luaPacks->IsLoading(); }
void WebGLLoader::DeCompressLuaLzmaBundles(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) {
    if (!isStopped) luaPacks->Decompress(progress, complete, isXinshou);
}

// ---- The query ---------------------------------------------------------------------------------------------------

void WebGLLoader::RequestQueryUrl() {
    constexpr int tries = 8, timeout = 15;
    const std::string url = curQueryUrl;
    if (WebGLChannelAgent::IsWeixin() && WebGLPlayerPrefs::GetInt(pageQueries, 0) == 1) {
        const std::string reply = WebGLPlayerPrefs::GetString(pageReply, "");
        if (reply.empty()) return;    // checked again in the next pass
        OnLoadStepStart(LoadStepType::QueryUrl);
        // If this reply is of no use, the client asks the next URL itself.
        for (const char* key : {pageQueries, pageReply}) WebGLPlayerPrefs::DeleteKey(key);
        OnQueryRequestCallback(url, true, reply);
        return;
    }
    OnLoadStepStart(LoadStepType::QueryUrl);
    WebGLPlayerPrefs::SetInt(clientQueries, 1);
    const auto onAnswer = [this, url](bool ok, const std::string& text) { OnQueryRequestCallback(url, ok, text); };
    ContentRequests::GetStartText({.url = url, .timeout = timeout}, lifeline.Tie(onAnswer), tries, !HasNextQueryUrl());
}

void WebGLLoader::OnQueryRequestCallback(const std::string& queryUrl, bool isSucc, const std::string& content) {
    if (!isSucc) {
        OnQueryFail(queryUrl, "连接服务器失败");
        return;
    }
    queryContent = DecodeQueryContent(queryUrl, content);
    std::string invalidReason;
    if (!CheckQueryDataIsValid(invalidReason)) {
        if (IsBlocked()) {
            OnLoadFail(LoadStepType::QueryUrl, invalidReason);
            return;
        }
        Log::Error("[WebGLLoader] RequestQueryUrl Fail {0}, The answer of {1} bytes is not a query reply", queryUrl,
                   content.size());
        OnQueryFail(queryUrl, invalidReason);
        return;
    }
    OnLoadStepSuccess(LoadStepType::QueryUrl);
    const int update = CheckPkgVertion();
    if (update < 0) {
        OnLoadFail(LoadStepType::ApkUpdate, "执行换包失败");
        return;
    }
    OnLoadStepSuccess(LoadStepType::ApkUpdate);
    if (update == 0) StartDownloads(queryUrl);    // otherwise the phone replaces the app and ends this process
}

/// Asks the next URL, also after an unreadable reply: the network of a hotel answers with its login page in place of the server.
void WebGLLoader::OnQueryFail(const std::string& queryUrl, const std::string& reason) {
    if (HasNextQueryUrl()) {
        curQueryUrl = loadParams.queryUrls[++curQueryUrlIndex];
        RequestQueryUrl();
        return;
    }
    Log::Error("[WebGLLoader] RequestQueryUrl Fail {0}", queryUrl);
    WebGLChannelAgent::OnQueryFailed(curQueryUrlIndex < 0);
    OnLoadFail(LoadStepType::QueryUrl, reason);
}

std::string WebGLLoader::DecodeQueryContent(const std::string& queryUrl, const std::string& content) const {
    if (queryUrl != loadParams.auditQueryUrl) return content;
    return DecodeUtility::UrlDecode(DecodeUtility::DecodeBase64(content, WebGLPlatSetting::Get().auditKey));
}

bool WebGLLoader::CheckQueryDataIsValid(std::string& invalidReason) {
    queryContentTab.reset();
    try {
        const JsonElement reply = JsonConvert::AnalysisJson(queryContent);
        if (!reply.AsObject()) throw std::invalid_argument("no object");
        queryContentTab = *reply.AsObject();
    } catch (const std::exception&) {
        invalidReason = "Query解析失败";
        return false;
    }
    if (IsBlocked()) {
        const std::string ip = GetReplyText({"msg", "ip"}), device = GetReplyText({"msg", "device"});
        if (!ip.empty())
            invalidReason = Format("IP已被封禁：{0}", ip);
        else if (!device.empty())
            invalidReason = Format("您的设备已被封禁,设备为:{0}", device);
        else
            invalidReason = "您的设备已被封禁";
        return false;
    }
    if (queryContentTab->GetValue({"param_list", "update_url"})) return true;
    invalidReason = Format("更新url获取失败：{0}", queryContent);
    return false;
}

bool WebGLLoader::IsBlocked() const { return queryContentTab && GetReplyText({"ret"}) == "login block"; }

std::string WebGLLoader::GetReplyText(std::initializer_list<std::string_view> path) const {
    const JsonElement* value = queryContentTab->GetValue(path);
    return value && !value->IsNull() ? value->ToString() : std::string();
}

/// Returns 0 if the app is new enough, 1 if the phone updates it, and -1 if the update could not be started.
int WebGLLoader::CheckPkgVertion() const {
    try {
        const JsonElement* isAllowed = queryContentTab->GetValue({"param_list", "switch_list", "update_package"});
        if (!isAllowed || !isAllowed->AsBoolean() || !*isAllowed->AsBoolean()) return 0;
        const std::string newest = GetReplyText({"version_info", "package_info", "version"});
        if (newest.empty() || !IsOlder(DeviceFacts::Get().version, newest)) return 0;

        const auto find = [&](std::string_view key) { return queryContentTab->GetValue({"version_info", "package_info", key}); };
        const auto need = [&](std::string_view key) {
            if (const JsonElement* value = find(key)) return *value;
            throw std::invalid_argument(Format("package_info has no {0}", key));
        };
        const auto text = [&](std::string_view key) { return GetReplyText({"version_info", "package_info", key}); };
        const double* const size = need("size").AsNumber() ? find("size")->AsNumber() : nullptr;
        if (!size || !(std::abs(*size) < 2147483648.0)) throw std::invalid_argument("package_info has no valid size");
        // These texts keep the escapes of the reply, because they are put into JSON again.
        JsonObject update;
        update.Add("ApkUrl", need("url").ToString());
        update.Add("ApkMD5", need("md5").ToString());
        update.Add("ApkVersion", newest);
        update.Add("ApkName", text("name"));
        update.Add("ApkDesc", text("desc"));
        update.Add("ApkSize", std::trunc(*size));
        update.Add("Msg", text("msg"));
        update.Add("ClearCache", false);
        return DeviceTool::UpdateApk(JsonElement(update).ToString()) ? 1 : -1;
    } catch (const std::exception& exception) {
        Log::Error("Upgrade APK Error!!!!：{0}", exception.what());
        return 0;
    }
}

void WebGLLoader::StartDownloads(const std::string& queryUrl) {
    std::string url1 = JsonUtil::ToUrl(GetReplyText({"param_list", "update_url"}));
    std::string url2 = JsonUtil::ToUrl(GetReplyText({"param_list", "update_url2"}));
    if (!loadParams.overrideUpdateUrl.empty()) {
        Log::Error("[WebGLLoader] 注意! 当前正在使用OverrideUpdateUrl, {0}", loadParams.overrideUpdateUrl);
        url1 = loadParams.overrideUpdateUrl;
        url2.clear();
    }
    url1 = UpdateUrlFormat(url1);
    url2 = UpdateUrlFormat(url2);
    if (url2 == url1) url2.clear();    // nothing to switch to
    WebGLUpdateUrl::Init(url1, url2, setDataCDNFunc);
    WebGLAssetBundleManifest::Clear();
    WebGLLoadCache::Initialize();
    WebGLLoadUtility::Initialize(GetReplyText({"param_list", "client_ip"}));
    saveFallbackUrlCallback(queryContentTab->GetArrayValue({"param_list", "fallback_url"}));
    if (curQueryUrlIndex >= 0) WebGLChannelAgent::OnQueryAnswered(loadParams.queryUrls, curQueryUrlIndex);

    const std::string versions = GetReplyText({"version_info", "assets_info", "version"});
    Log::Info("[WebGLLoader] RequestQueryUrl Success {0}, UpdateUrl = {1}, UpdateUrl2 = {2}, version = {3}", queryUrl, url1, url2,
              versions);
    if (versions.empty() || !loadParams.overrideUpdateUrl.empty()) {
        LoadVersionTxt();
        return;
    }
    if (VersionOf(versions).empty()) {
        Log::Error("[WebGLLoader] RequestQueryUrl Fail, version is Invalid {0}  {1}", queryUrl, versions);
        OnLoadFail(LoadStepType::QueryUrl, "version is Invalid: " + versions);
        return;
    }
    const std::string version = ChooseVersion(queryUrl, versions);
    SetAssetVersion(version.substr(0, version.find('_')));
    configurationMd5 = TextAfterVersion(version);
    Log::Info("[WebGLLoader] useVersion = {0}", assetVersion);
    OnLoadStepSuccess(LoadStepType::VersionTxt);
}

std::string WebGLLoader::UpdateUrlFormat(std::string updateUrl) const {
    if (updateUrl.empty()) return updateUrl;
    if (updateUrl.ends_with('/')) updateUrl.pop_back();
    if (useDxt) updateUrl += "/dxt";
    if (updateUrl.ends_with("/Web")) updateUrl += isMobileWeb ? "/Mobile" : "/PC";
    return updateUrl;
}

// The reply contains several version texts, separated by "|": for usual textures, DXT, and WebGL2.
std::string WebGLLoader::ChooseVersion(const std::string& queryUrl, const std::string& versions) const {
    const std::vector<std::string> variants = Split(versions, '|');
    const std::size_t wanted = useDxt || isMobileWeb ? 1 : loadParams.isUseWebGL2 ? 2 : 0;
    if (wanted < variants.size()) return variants[wanted];
    const char* const message = useDxt ? "[WebGLLoader] RequestQueryUrl Fail，使用了DXT格式，却没有指定版本号 {0} {1}"
                                : isMobileWeb ? "[WebGLLoader] RequestQueryUrl Fail，mobileWeb取不到版本号 {0} {1}"
                                              : "[WebGLLoader] RequestQueryUrl Fail，使用了WebGL2，却没有指定版本号 {0} {1}";
    Log::Error(message, queryUrl, versions);
    return variants.front();
}

void WebGLLoader::SetAssetVersion(const std::string& version) {
    assetVersion = version;
    WebGLUpdateUrl::SetAssetVersion(version);
}

// ---- The version and the packs -----------------------------------------------------------------------------------

void WebGLLoader::LoadVersionTxt() {
    if (!loadParams.isLoadAssetBundle) {
        OnLoadStepSuccess(LoadStepType::VersionTxt);
        return;
    }
    fetcher->FetchVersion(
        [this](const std::string& url, const SharedBufferRef& content) {
            loadProgressCallback(LoadStepType::VersionTxt, 1);    // the file has arrived, valid or not
            const std::string versions(content->Content());
            WebGLSharedBuffers::Release(content, WebGLSharedBuffers::DestroyType::Immediate);
            const std::vector<std::string> variants = Split(versions, '|');
            if (useDxt && variants.size() < 2)
                Log::Error("[WebGLLoader] LoadVersionTxt 失败，使用了DXT格式，却没有指定版本号, {0}", versions);
            const std::string& variant = variants[useDxt && variants.size() > 1 ? 1 : 0];
            SetAssetVersion(VersionOf(variant));
            configurationMd5 = TextAfterVersion(variant);
            if (!assetVersion.empty()) {
                OnLoadStepSuccess(LoadStepType::VersionTxt);
            } else {
                Log::Error("[WebGLLoader] LoadVersionTxt Fail, version is Invalid {0}  {1}", url, variant);
                OnLoadFail(LoadStepType::VersionTxt, "");
            }
            return true;
        },
        [this](const std::string& url) {
            Log::Error("[WebGLLoader] LoadVersionTxt Fail {0}", url);
            OnLoadFail(LoadStepType::VersionTxt, "");
        },
        [this](const std::string&) {
            WebGLLoadUtility::DelDiskCacheFile("version.txt");
            OnLoadStepStart(LoadStepType::VersionTxt);
        });
}

void WebGLLoader::LoadInitCfgLzma() {
    if (IsPageStillFetching(pageHasInitCfg)) return;
    OnLoadStepStart(LoadStepType::InitCfgLzma);
    if (!loadParams.isLoadAssetBundle) {
        OnLoadStepSuccess(LoadStepType::InitCfgLzma);
        return;
    }
    const std::string filePath = initCfgName + "_" + assetVersion;
    fetcher->FetchPack(
        filePath,
        [=, this](const std::string& url, const SharedBufferRef& pack) {
            if (!MD52::MayBe(pack->Content(), configurationMd5)) {
                WebGLLoadCache::DropFile(filePath);
                if (++wrongConfigurations < mostWrongConfigurations) {
                    WebGLSharedBuffers::Release(pack, WebGLSharedBuffers::DestroyType::Immediate);
                    return false;
                }
                Log::Error("[WebGLLoader] LoadInitCfg, The MD5 of the pack is not the one of the version text {0}", url);
            }
            const int length = pack->length;
            if (!WebGLInitCfgLzmaBundle::ReadLzma(initCfgName, assetVersion, pack, filePath) ||
                !luaPacks->CreateLuaAssetBundleItems(loadParams.isOpenProfile))
                return false;
            OnLoadStepSuccess(LoadStepType::InitCfgLzma);
            Log::Info("[WebGLLoader] LoadInitCfg Success {0}  {1} ", url, length);
            return true;
        },
        [this](const std::string& url) {
            Log::Error("[WebGLLoader] LoadInitCfg Fail {0}", url);
            OnLoadFail(LoadStepType::InitCfgLzma, "");
        },
        [](const std::string& url) { Log::Info("[WebGLLoader] LoadInitCfg, Start {0}", url); });
}

void WebGLLoader::LoadInitResLzma() {
    if (IsPageStillFetching(pageHasInitRes)) return;
    OnLoadStepStart(LoadStepType::InitResLzma);
    if (!loadParams.isLoadAssetBundle) {
        TryLoadEditorAssets();
        OnLoadStepSuccess(LoadStepType::InitResLzma);
        return;
    }
    const std::string filePath = WebGLLzmaBundles::initResLzma + "_" + assetVersion;
    fetcher->FetchPack(
        filePath,
        [=, this](const std::string& url, const SharedBufferRef& pack) {
            Log::Info("[WebGLLoader] LoadInitLzmaBundle Success {0}  {1} ", url, pack->length);
            if (!WebGLLzmaBundles::ReadLzmaAndLoadAB(WebGLLzmaBundles::initResLzma, assetVersion, pack, filePath) ||
                !TryLoadAssets())
                return false;
            OnLoadStepSuccess(LoadStepType::InitResLzma);
            return true;
        },
        [this](const std::string& url) {
            Log::Error("[WebGLLoader] LoadInitResLzmaBundle Fail {0}", url);
            OnLoadFail(LoadStepType::InitResLzma, "");
        });
}

void WebGLLoader::LoadLoginLuaLzma() {
    if (IsPageStillFetching(pageHasLoginLua)) return;
    OnLoadStepStart(LoadStepType::LoginLuaLzma);
    if (!loadParams.isLoadAssetBundle) {
        OnLoadStepSuccess(LoadStepType::LoginLuaLzma);
        return;
    }
    const std::string folder = loadParams.isOpenProfile ? "lzmas/profile/" : "lzmas/";
    const std::string filePath = Replace(loginLuaName, "lzmas/", folder) + "_" + assetVersion;
    fetcher->FetchPack(
        filePath,
        [=, this](const std::string&, const SharedBufferRef& pack) {
            if (!ReadLoginLua(pack, filePath)) return false;
            OnLoadStepSuccess(LoadStepType::LoginLuaLzma);
            return true;
        },
        [this](const std::string& url) {
            Log::Error("[WebGLLoader] LoadLoginLuaLzma Fail {0}", url);
            OnLoadFail(LoadStepType::LoginLuaLzma, "");
        });
}

bool WebGLLoader::ReadLoginLua(const SharedBufferRef& pack, const std::string& filePath) {
    const auto item = std::make_shared<LuaAssetBundleItem>();
    item->abName = loginLuaName;
    item->md5 = assetVersion;
    item->lzmaBundle =
        WebGLLuaLzmaBundles::ReadLzma(loginLuaName, assetVersion, pack, filePath, false, !loadParams.isOpenProfile);
    if (!item->lzmaBundle) return false;
    item->state = State::DecompressEnd;
    luaBundleLoader->TryAddLuaBundle(loginLuaName, item);
    return true;
}

// The references taken here are never released, so these bundles stay loaded.
bool WebGLLoader::TryLoadAssets() {
    const Ref<AssetBundle> bundle = WebGLBundleCache::GetAssetBundle("misc/bundle");
    WebGLBundleCache::GetAssetBundle("misc/material");
    const Ref<AssetBundle> shaders = WebGLBundleCache::GetAssetBundle("shaders");
    if (!bundle || !shaders) {
        Log::Error("[WebGLLoader] TryLoadAssets Fail, 资源包里没有misc/bundle或shaders");
        return false;
    }
    ShaderWarmup::Initialize(shaders);
    TextWarmup::Initialize(bundle);
    MaterialDatas::Initialize(WebGLBundleCache::GetAssetBundle("shaders"));
    WebGLBaseRes::Initialize(bundle->Load<WebGLBaseResSetting>("baseressetting.asset").Get());
    WebGLBundleCache::OnBaseResInitialize();
    EmojiTexts::LoadAndBuildEmojiSetting(bundle);
    // These two assets apply themselves when they are loaded.
    OptimizeShaderKeywordAsset::ClearInstance();
    bundle->Load<OptimizeShaderKeywordAsset>("optimizeshaderkeywordasset.asset");
    QualityConfig::ClearInstance();
    bundle->Load<QualityConfig>("qualityconfig.asset");
    UILods::Initialize(bundle->Load<UILodsSetting>("uilodssetting.asset"));
    UIMinLods::Initialize(bundle->Load<UIMinLodsSetting>("uiminlodssetting.asset"));
    UseAudioSetting(bundle->Load<WebGLWXAudioSetting>("wxaudiosetting.asset"));
    return true;
}

void WebGLLoader::TryLoadEditorAssets() {
    using Assets = WebGLEditorResourceMgr;
    WebGLBaseRes::Initialize(Assets::LoadObject<WebGLBaseResSetting>("misc/bundle", "baseressetting.asset").Get());
    if (const auto texts = Assets::LoadObject<WebGLStringPoolSetting>("misc/setting", "stringpool.asset"))
        StringPool::ReadDataInSo(*texts);
    Assets::LoadObject<OptimizeShaderKeywordAsset>("misc/bundle", "optimizeshaderkeywordasset.asset");
    QualityConfig::SetInstance(Assets::LoadObject<QualityConfig>("misc/bundle", "qualityconfig.asset"));
    UseAudioSetting(Assets::LoadObject<WebGLWXAudioSetting>("misc/bundle", "wxaudiosetting.asset"));
}

}    // namespace client
