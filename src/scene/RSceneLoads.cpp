#include "scene/RSceneLoads.h"

#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "scene/RSceneDownloader.h"
#include "scene/RSceneEngine.h"
#include "scene/data/RSceneDatas.h"

namespace client {

RSceneLoads::Run RSceneLoads::run;

void RSceneLoads::Describe() {
    Description<RSceneLoads>("SrpEngine.WebGL.RSceneLoads")
        .StaticOnly()
        .Static("Initialize", &RSceneLoads::Initialize)
        .Static("OnGameStop", &RSceneLoads::OnGameStop)
        .Static("LoadScene", &RSceneLoads::LoadScene);
}

void RSceneLoads::LoadScene(const std::string& sceneName, const Callback<void(bool)>& loadComplete) {
    if (!run.isInitialized) return loadComplete(false);
    run.loadSingleModeQueue.push_back(std::make_shared<LoadSceneItem>(LoadSceneItem{sceneName, LoadState::None, loadComplete}));
    if (run.loadSingleModeQueue.size() == 1) TryLoadNext();
}

void RSceneLoads::TryLoadNext() {
    if (run.loadSingleModeQueue.empty()) return;
    const std::shared_ptr<LoadSceneItem> item = run.loadSingleModeQueue.front();
    if (item->loadState != LoadState::None) return;
    item->loadState = LoadState::Loading;
    WebGLProfiles::OnLoadSceneBegin(item->sceneName);
    // Only the queue owns an item, so pending callbacks do nothing once the game has stopped.
    RSceneEngine::GetOrCreateSceneDownloader(item->sceneName)
        ->DownloadScene(item->sceneName, [waiting = std::weak_ptr(item)](bool ok) {
            if (const auto loaded = waiting.lock()) OnDownloaded(loaded, ok);
        });
}

void RSceneLoads::OnDownloaded(const std::shared_ptr<LoadSceneItem>& item, bool ok) {
    if (!ok) {
        Log::Error("[RSceneLoads] DownloadScene, 场景基础资源下载失败, {0}, {1}", item->sceneName, ok);
        item->loadState = LoadState::LoadFail;
        Complete(*item, false);
        Drop(item);
        return TryLoadNext();
    }
    item->loadState = LoadState::LoadSucc;
    RSceneEngine::TryCreateEmptyCrateEngineScene([waiting = std::weak_ptr(item)] {
        if (const auto loaded = waiting.lock()) Show(loaded);
    });
}

void RSceneLoads::Show(const std::shared_ptr<LoadSceneItem>& item) {
    RSceneEngine::InitializeScene(item->sceneName, RSceneDatas::TryGetSceneData(item->sceneName),
                                  [waiting = std::weak_ptr(item)](bool ok) {
                                      if (const auto loaded = waiting.lock()) OnShown(loaded, ok);
                                  });
}

void RSceneLoads::OnShown(const std::shared_ptr<LoadSceneItem>& item, bool ok) {
    Drop(item);
    if (!ok && RSceneEngine::HasMaps())
        Log::Error("[RSceneLoads] BigBug!!!! 场景初始化失败, {0}, {1}", item->sceneName,
                   RSceneDatas::TryGetSceneData(item->sceneName) ? "RSceneData" : "");
    WebGLProfiles::OnLoadSceneEnd(item->sceneName);
    item->loadState = LoadState::LoadSuccAndActiving;
    Complete(*item, ok);
    TryLoadNext();
}

void RSceneLoads::Drop(const std::shared_ptr<LoadSceneItem>& item) { std::erase(run.loadSingleModeQueue, item); }

void RSceneLoads::Complete(const LoadSceneItem& item, bool ok) {
    Guarded("Callback of a map change", [&] { item.loadComplete(ok); });
}

}    // namespace client
