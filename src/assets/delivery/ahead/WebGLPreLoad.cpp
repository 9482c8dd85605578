#include "assets/delivery/ahead/WebGLPreLoad.h"

#include <algorithm>

#include "assets/pools/AssetLoadPools.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"

namespace client {

/// State that ends with the game.
struct WebGLPreLoad::Run {
    bool isInitialized = false;
    std::vector<ItemRef> waitUnloadList;
};

WebGLPreLoad::Run WebGLPreLoad::run;

void WebGLPreLoad::Initialize() { run.isInitialized = true; }

void WebGLPreLoad::LoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                             const Callback<void()>& loadComplete, LoadPriority loadPriority, int keepAliveTime,
                             bool isIncludeAttachAssets) {
    const ItemRef item = Add(loadComplete, keepAliveTime);
    const auto onDone = [=](int id, Object* asset) {
        item->releaseTime = Clock::RealTime() + static_cast<float>(keepAliveTime);
        if (run.isInitialized && isIncludeAttachAssets) InternalLoadAttachAsset(item, As<SceneObject>(asset), loadPriority);
        OnArrived(item, id);
    };
    AssetLoadPools::LoadAsset(bundleName, assetName, type, onDone, loadPriority, false);
}

void WebGLPreLoad::LoadAttachAsset(const Ref<SceneObject>& loadedTemplate, const Callback<void()>& loadComplete,
                                   LoadPriority loadPriority, int keepAliveTime) {
    const ItemRef item = Add(loadComplete, keepAliveTime);
    InternalLoadAttachAsset(item, loadedTemplate.Get(), loadPriority);
    OnArrived(item, 0);
}

WebGLPreLoad::ItemRef WebGLPreLoad::Add(const Callback<void()>& loadComplete, int keepAliveTime) {
    const auto item = std::make_shared<PreloadItem>();
    item->waitCount = 1;    // for the asset itself
    item->releaseTime = Clock::RealTime() + static_cast<float>(keepAliveTime);
    item->loadComplete = loadComplete;
    return run.waitUnloadList.emplace_back(item);
}

void WebGLPreLoad::InternalLoadAttachAsset(const ItemRef& item, SceneObject* loadedTemplate, LoadPriority loadPriority) {
    if (!loadedTemplate || !SystemInfos::s_isAssetBundle) return;
    const std::vector<AttachAsset> assets = FindAttachAssets(*loadedTemplate);
    item->waitCount += assets.size();
    for (const AttachAsset& asset : assets)
        AssetLoadPools::LoadAsset(
            asset.bundleName, asset.assetName, *asset.type, [item](int id, Object*) { OnArrived(item, id); }, loadPriority,
            false);
}

void WebGLPreLoad::OnArrived(const ItemRef& item, int assetId) {
    if (!run.isInitialized) return;
    if (assetId > 0) item->assetIds.push_back(assetId);
    if (--item->waitCount == 0) std::exchange(item->loadComplete, nullptr)();
}

void WebGLPreLoad::Update() {
    const float now = Clock::RealTime();
    const auto isOver = [&](const ItemRef& item) { return item->waitCount == 0 && item->releaseTime <= now; };
    std::vector<ItemRef> over;
    std::copy_if(run.waitUnloadList.begin(), run.waitUnloadList.end(), std::back_inserter(over), isOver);
    std::erase_if(run.waitUnloadList, isOver);
    for (const ItemRef& item : over)
        for (const int id : item->assetIds) AssetLoadPools::Release(id);
}

void WebGLPreLoad::OnGameStop() { run = {}; }

}    // namespace client
