#include "assets/delivery/startup/LuaPacks.h"

#include <algorithm>

#include "assets/delivery/packs/WebGLLuaLzmaBundles.h"
#include "assets/delivery/startup/LuaBundleLoader.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/ServiceCalls.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "profiling/logs/WebGLLoginLog.h"

namespace client {

bool LuaPacks::CreateLuaAssetBundleItems(bool isProfile) {
    isOpenProfile = isProfile;
    luaBundleItemList.clear();
    for (const std::string& name :
         {WebGLLoader::xinshouLuaName, WebGLLoader::miscLuaName, WebGLLoader::gameCfgLuaName, WebGLLoader::gameLuaName}) {
        const auto* pack = WebGLAssetBundleManifest::FindLuaPack(name);
        if (!pack) {
            Log::Error("[WebGLLoader] CreateLuaAssetBundleItems Fail, 清单里没有{0}", name);
            return false;
        }
        auto item = std::make_shared<WebGLLoader::LuaAssetBundleItem>();
        item->abName = isOpenProfile ? Replace(name, "lzmas/", "lzmas/profile/") : name;
        item->md5 = pack->md5;
        luaBundleItemList.push_back(std::move(item));
    }
    return true;
}

// ---- Runs --------------------------------------------------------------------------------------------------------

void LuaPacks::Run::Advance() {
    ++index;
    Tell(static_cast<float>(index) / static_cast<float>(target + 1));
    if (!IsOn()) End(true);
}

// An exception in the progress callback must not prevent the final callback, which the login waits for.
void LuaPacks::Run::Tell(float part) const {
    Guarded("Script progress callback", [&] { progress(part); });
}

void LuaPacks::Run::End(bool ok) {
    target = -1;
    progress = nullptr;
    std::exchange(complete, nullptr)(ok);
}

bool LuaPacks::Begin(Run& run, const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) const {
    run.progress = progress;
    run.complete = complete;
    const int last = static_cast<int>(luaBundleItemList.size()) - 1;    // -1 before the configuration is loaded
    run.target = isXinshou ? std::min(0, last) : last;
    if (loader.luaBundleLoader->ReadLuaFileInBundle() && run.IsOn()) return true;
    run.Tell(1);
    run.End(true);
    return false;
}

void LuaPacks::Update() {
    LoadNext();
    DecompressNext();
}

// ---- Download ----------------------------------------------------------------------------------------------------

void LuaPacks::Load(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) {
    if (!Begin(load, progress, complete, isXinshou)) return;
    WebGLLoginLog::LogStep(isXinshou ? "[WebGLLoader] LoadXinshouLuaLzmaBundles" : "[WebGLLoader] LoadGameLuaLzmaBundles");
    WebGLLoader::State& state = luaBundleItemList[load.index]->state;
    if (state == WebGLLoader::State::LoadFail) state = WebGLLoader::State::WaitLoad;    // the network may be back
    LoadNext();
}

void LuaPacks::LoadNext() {
    while (load.IsOn()) {
        const LuaItemRef item = luaBundleItemList[load.index];
        if (item->state == WebGLLoader::State::WaitLoad) Fetch(item);
        if (item->state == WebGLLoader::State::Loading) return;
        if (item->state == WebGLLoader::State::LoadFail) return load.End(false);
        load.Advance();
    }
}

void LuaPacks::Fetch(const LuaItemRef& item) {
    item->state = WebGLLoader::State::Loading;
    const std::string path = item->abName + "_" + item->md5;
    fetcher.FetchPack(
        path,
        [=, this](const std::string&, const SharedBufferRef& pack) {
            if (!WebGLLuaLzmaBundles::HasExpectedChecksum(item->abName, pack->Content())) {
                Log::Error("[WebGLLoader] LuaLzmaBundles MD5不一致， {0}", item->abName);
                WebGLSharedBuffers::Release(pack, WebGLSharedBuffers::DestroyType::Immediate);
                return false;
            }
            WebGLLoginLog::LogStep(
                Format("[WebGLLoader] LuaLzmaBundles load complete: {0}, {1}, {2}", item->abName, load.target, load.index));
            item->sharedBuffer = pack;
            item->state = WebGLLoader::State::LoadSucc;
            return true;
        },
        [item, this](const std::string&) {
            Log::Error("[WebGLLoader] TryUpdateLoadLuaLzmaBundle Fail {0}  {1}", item->abName, item->md5);
            item->state = WebGLLoader::State::LoadFail;
            loader.DropConfiguration();
        },
        [=, this](const std::string&) {
            WebGLLoginLog::LogStep(
                Format("[WebGLLoader] LuaLzmaBundles load start: {0}, {1}, {2}", item->abName, load.target, load.index));
        });
}

// ---- Decompression -----------------------------------------------------------------------------------------------

void LuaPacks::Decompress(const ProgressCallback& progress, const CompleteCallback& complete, bool isXinshou) {
    if (!Begin(decompress, progress, complete, isXinshou)) return;
    WebGLLoginLog::LogStep("[WebGLLoader] DeCompressLuaLzmaBundles");
    DecompressNext();
}

// Handles one pack per `Update`. Scripts that run at once are spread over several updates.
void LuaPacks::DecompressNext() {
    if (!decompress.IsOn()) return;
    const LuaItemRef item = luaBundleItemList[decompress.index];
    if (item->state != WebGLLoader::State::DecompressEnd && !Open(item)) {
        item->state = WebGLLoader::State::LoadFail;
        load.index = decompress.index;    // the next `Load` downloads it again
        decompress.End(false);
        return;
    }
    if (item->abName == WebGLLoader::gameCfgLuaName) {
        if (!RequireAllLuaFiles(*item)) return;
        loader.luaBundleLoader->ReleaseLuaAbBuffer(item->abName, WebGLSharedBuffers::DestroyType::Delay);
    }
    const bool isLast = decompress.index == decompress.target;
    if (isLast) WebGLLoginLog::LogStep("[WebGLLoader] AllLuaLzmaBundles decompress complete");
    decompress.Advance();
}

bool LuaPacks::Open(const LuaItemRef& item) {
    if (item->state != WebGLLoader::State::LoadSucc) return false;
    const double startTime = Clock::Seconds();
    const bool isFixedSize = isOpenProfile || item->abName == WebGLLoader::miscLuaName;
    item->lzmaBundle = WebGLLuaLzmaBundles::ReadLzma(item->abName, item->md5, std::exchange(item->sharedBuffer, nullptr),
                                                     item->abName + "_" + item->md5, isFixedSize, !isOpenProfile);
    if (!item->lzmaBundle) return false;
    item->state = WebGLLoader::State::DecompressEnd;
    loader.luaBundleLoader->TryAddLuaBundle(Replace(item->abName, "lzmas/profile/", "lzmas/"), item);
    LogIfSlow(item->abName, startTime);
    return true;
}

// Returns false if some are left for the next `Update`.
bool LuaPacks::RequireAllLuaFiles(const WebGLLoader::LuaAssetBundleItem& item) {
    constexpr double budget = 0.1;
    const double startTime = Clock::Seconds();
    const std::vector<std::string> names = item.lzmaBundle ? item.lzmaBundle->GetAllAssetNames() : std::vector<std::string>();
    while (requiredFiles < names.size()) {
        if (Clock::Seconds() - startTime > budget) return false;
        loader.luaBundleLoader->RequireLuaFile(names[requiredFiles++]);
    }
    WebGLLoginLog::LogStep(Format("[WebGLLoader] RequireAllLuaFiles: {0}, Count:{1}, Cost:{2}", item.abName, names.size(),
                                  Clock::Seconds() - startTime));
    return true;
}

}    // namespace client
