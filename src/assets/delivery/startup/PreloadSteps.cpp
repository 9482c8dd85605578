#include "assets/delivery/startup/PreloadSteps.h"

#include <algorithm>

#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/packs/WebGLLzmaBundles.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/AssetLoadPools.h"
#include "assets/pools/images/UILods.h"
#include "assets/pools/images/UIMinLods.h"
#include "assets/pools/images/WebGLAliasAtlas.h"
#include "assets/pools/warmup/TextWarmup.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"
#include "engine/ui/graphics/Sprite.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {

void PreloadSteps::Add(Step step) {
    if (StateOf(step) == State::None) StateOf(step) = State::WaitLoad;
}

void PreloadSteps::Stop(Step step) {
    State& state = StateOf(step);
    if (state == State::WaitLoad || state == State::Loading) state = State::LoadCancel;
}

void PreloadSteps::Clear() {
    states = {};
    gameBaseLzmaLoadSuccCallback = nullptr;
}

void PreloadSteps::Update() {
    constexpr float interval = 0.05f;
    if (Clock::RealTime() < nextPreloadTime || !SystemInfos::s_isAssetBundle) return;
    // Scripts may have taken over the download with their own callbacks, so ours is never called.
    for (const Step step : {Step::XinshouLuaLzma, Step::GameLuaLzma})
        if (StateOf(step) == State::Loading && !loader.IsLoadingLua()) Complete(step);
    if (std::find(states.begin(), states.end(), State::Loading) != states.end()) return;
    for (int i = 0; i < static_cast<int>(Step::Max); ++i) {
        const Step step = static_cast<Step>(i);
        // Only one caller at a time can load scripts, and a waiting player is more important than a preload step.
        const bool isForScripts = step == Step::XinshouLuaLzma || step == Step::GameLuaLzma;
        if (StateOf(step) != State::WaitLoad || (isForScripts && loader.IsLoadingLua())) continue;
        nextPreloadTime = Clock::RealTime() + interval;
        StateOf(step) = State::Loading;
        Run(step);
        return;
    }
}

void PreloadSteps::Run(Step step) {
    constexpr int tutorialLevel = WebGLAliasAtlas::aliasAtlasName_Xinshou0_Level;
    const int level = WebGLGameEngineEvent::roleLevel;
    std::string name = ToText(step);
    if (step == Step::MainUIAliasSpriteAtlas) name = "MainUIAliasSpriteAtals";    // the name that log readers expect
    if (step == Step::GameSceneAB) name += ", " + loader.preloadParams.gameSceneBundleName;
    WebGLLoginLog::LogStep("[WebGLLoader] UpdatePreloadStep: " + name);
    const auto loadScripts = [&](bool isXinshou) {
        loader.LoadLuaLzmaBundles(
            {}, [this, step](bool) { Complete(step); }, isXinshou);
    };
    switch (step) {
        case Step::LoginBaseLzma:
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::loginBaseresLzma);
        case Step::LoginCgAB:
            return LoadLoginCGAB();
        case Step::XinshouLuaLzma:
            return loadScripts(true);
        case Step::GameLuaLzma:
            return loadScripts(false);
        case Step::GamebaseLzma:
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::gameBaseres_lzma);
        case Step::GamebaseXinshouLzma:
            if (level > tutorialLevel) break;
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::gameBaseResXinshou_lzma);
        case Step::FontDefaultTTF:
            return StealBundle(step, "font_ttfs");
        case Step::GameAttachLzma:
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::gameAttachres_lzma);
        case Step::GameAttachXinshouLzma:
            if (level > tutorialLevel) break;
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::gameAttachresXinshou_lzma);
        case Step::SmallGameLzma:
            return LoadLzmaAndLoadAB(step, loader.smallGameLzmaName);
        case Step::MainUIAliasSpriteAtlas:
            if (level < tutorialLevel) break;
            return LoadSpriteAtlas(WebGLAliasAtlas::aliasAtlasAbName_MainUI);
        case Step::XinshouSceneLzma:
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::xinshouscene_lzma);
        case Step::GameSceneAB:
            if (loader.preloadParams.gameSceneBundleName.empty()) break;
            return StealBundle(step, loader.preloadParams.gameSceneBundleName);
        case Step::Xinshou0Lzma:
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::xinshou0_lzma);
        case Step::Xinshou1Lzma:
            return LoadLzmaAndLoadAB(step, WebGLLzmaBundles::xinshou1_lzma);
        case Step::StealXinshou:
            WebGLStealLoad::StartSteal();
            WebGLStealDownload::StartStealXinshou();
            UILods::StartSteal();
            UIMinLods::StartLoadLzmas();
            break;
        case Step::Max:
            break;
    }
    Complete(step);
}

// Requesting any bundle of a pack loads all of them.
void PreloadSteps::LoadLzmaAndLoadAB(Step step, const std::string& lzmaName) {
    const std::string bundleName =
        WebGLLzmaBundles::IsValid(lzmaName) ? WebGLLzmaBundles::GetFirstABName(lzmaName) : std::string();
    if (bundleName.empty()) {
        Complete(step);
        return;
    }
    WebGLLoginLog::LogStep(Format("[WebGLLoader] LoadLzmaAndLoadAB start, lzmaname = {0}", lzmaName));
    const auto onDone = [=, this](AssetBundle*, LoadResult result) {
        WebGLLoginLog::LogStep(Format("[WebGLLoader] LoadLzmaAndLoadAB complete,  lzmaname = {0}", lzmaName));
        if (result == LoadResult::Succ) WebGLBundleCache::TryDecAssetBundleRef(bundleName);
        Complete(step);
    };
    WebGLLoadUtility::DownloadAssetBundle(bundleName, lifeline.Tie(onDone), LoadPriority::WxSync);
}

// Loads them one after the other, so that `Stop` takes effect in between.
void PreloadSteps::LoadLoginCGAB() {
    constexpr int keepAliveTime = 30;
    std::vector<std::string>& names = loader.preloadParams.loginCgs;
    if (names.empty() || StateOf(Step::LoginCgAB) != State::Loading) {
        Complete(Step::LoginCgAB);
        return;
    }
    const std::string assetName = names.front();
    names.erase(names.begin());
    WebGLLoginLog::LogStep(Format("[WebGLLoader] LoadLoginCGAB start, assetName = {0}", assetName));
    const auto onDone = [this, assetName] {
        WebGLLoginLog::LogStep(Format("[WebGLLoader] LoadLoginCGAB complete,  assetName = {0}", assetName));
        LoadLoginCGAB();
    };
    WebGLPreLoad::LoadAsset("cg/p53_cg_xuanjue_prefab", assetName, TypeOf<SceneObject>(), lifeline.Tie(onDone),
                            LoadPriority::Steal, keepAliveTime, true);
}

void PreloadSteps::LoadSpriteAtlas(const std::string& bundleName) {
    const auto onDone = [this](int id, Object*) {
        AssetLoadPools::Release(id);
        Complete(Step::MainUIAliasSpriteAtlas);
    };
    AssetLoadPools::LoadAsset(bundleName, "images_atlas.atlas", TypeOf<SpriteAtlas>(), lifeline.Tie(onDone), LoadPriority::WxSync,
                              false);
}

void PreloadSteps::StealBundle(Step step, const std::string& bundleName) {
    constexpr int cacheTime = 60;
    WebGLLoadUtility::StealDownload(bundleName, true, lifeline.Tie([this, step](const std::string&, bool) { Complete(step); }),
                                    cacheTime);
}

void PreloadSteps::Complete(Step step) {
    StateOf(step) = State::LoadSucc;
    TryCallGameBaseCallback();
    if (step == Step::FontDefaultTTF) TextWarmup::StartWarmup(0.03f, 0.3f);
    WebGLLoginLog::LogStep(Format("[WebGLLoader] OnCompletePreloadStep: {0}", step));
}

void PreloadSteps::RegisterGameBaseCallback(const Callback<void()>& callback) {
    gameBaseLzmaLoadSuccCallback = callback;
    Add(Step::MainUIAliasSpriteAtlas);    // the callback waits for this step too, but scripts never add it
    TryCallGameBaseCallback();
}

void PreloadSteps::TryCallGameBaseCallback() {
    constexpr Step base[] = {Step::GamebaseLzma,          Step::GamebaseXinshouLzma, Step::GameAttachLzma,
                             Step::GameAttachXinshouLzma, Step::SmallGameLzma,       Step::MainUIAliasSpriteAtlas};
    const bool isThere =
        std::all_of(std::begin(base), std::end(base), [&](Step step) { return StateOf(step) == State::LoadSucc; });
    if (isThere || !SystemInfos::s_isAssetBundle) std::exchange(gameBaseLzmaLoadSuccCallback, nullptr)();
}

}    // namespace client
