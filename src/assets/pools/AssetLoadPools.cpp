#include "assets/pools/AssetLoadPools.h"

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/StringPool.h"
#include "assets/delivery/WebGLAssetBundleManifest.h"
#include "assets/delivery/WebGLAssetPools.h"
#include "assets/delivery/WebGLPreLoad.h"
#include "core/WebGLLogs.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

/// One asset that scripts have asked for, however often.
struct AssetItem : QueueLink<AssetItem>, std::enable_shared_from_this<AssetItem> {
    enum class State { WaitLoad, Loading, LoadFail, LoadSuccAndPreLoadingAttachAsset, LoadSuccAndPreLoadedAttachAsset, LoadSucc };
    bool HasAsset() const { return state > State::LoadFail; }

    int id = 0;
    std::string bundleName, assetName;
    WebGLAssetPools* pools = nullptr;
    Ref<Object> asset;
    LoadPriority loadPriority = LoadPriority::Steal;
    bool isRetryDownloadAgain = false;
    bool isPreloadAttach = false;
    State state = State::LoadFail;    // until it is queued
    int refCount = 0;
    std::vector<AssetLoadPools::CompleteCallback> completes;
};
using AssetItemRef = std::shared_ptr<AssetItem>;
using AssetState = AssetItem::State;

struct AssetRequests {
    bool isInitialized = false;
    PriorityQueues<AssetItem> waitLists;
    std::unordered_map<int, AssetItemRef> assetItemIdDic;
    std::map<std::pair<std::string, std::string>, AssetItem*> abAssetDic;    // by bundle and name
    std::unordered_map<ObjectId, int> usingAssetDic;                         // ids by loaded asset
    std::unordered_map<const TypeInfo*, WebGLAssetPools*> builtinAssetPoolsDic;
    std::map<const TypeInfo*, WebGLAssetPools> dynamicAssetPoolsDic;    // made here; a restart keeps them, as they may be at work
    int assetItemIncId = 0;
};
// Never destroyed: scripts may hold callbacks in it to the very end.
AssetRequests& requests = *new AssetRequests;

AssetItemRef FindAssetItem(int id) {
    const auto found = requests.assetItemIdDic.find(id);
    return found == requests.assetItemIdDic.end() ? nullptr : found->second;
}

WebGLAssetPools& PoolsOf(const TypeInfo& type) {
    const auto builtin = requests.builtinAssetPoolsDic.find(&type);
    if (builtin != requests.builtinAssetPoolsDic.end()) return *builtin->second;
    WebGLAssetPools& pools = requests.dynamicAssetPoolsDic[&type];
    if (!pools.IsInitialized()) pools.Initialize(type, {});
    return pools;
}

/// What an item has come to, for those who waited for it until then.
struct Outcome {
    AssetItemRef item;
    std::vector<AssetLoadPools::CompleteCallback> completes;

    void Tell() const {
        for (const auto& complete : completes)
            if (FindAssetItem(item->id) == item)    // else the one before has released it
                Guarded("Asset callback", [&] { complete(item->id, item->asset.Get()); });
    }
};

/// Moves an item on as far as it can go; true when that is the end.
bool MoveOn(AssetItem& item) {
    if (item.state == AssetState::LoadSuccAndPreLoadingAttachAsset) return false;
    if (item.state == AssetState::Loading && item.pools->IsLoadAssetFail(item.bundleName, item.assetName)) {
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            Format("[AssetLoadPool] UpdateLoadAsset, 加载资源失败： {0}, {1}", item.bundleName, item.assetName));
        item.state = AssetState::LoadFail;
        return true;
    }
    if (!item.HasAsset()) {
        item.state = AssetState::Loading;
        const Ref<Object> asset =
            item.pools->TryGetOrLoadAsset(item.bundleName, item.assetName, item.loadPriority, item.isRetryDownloadAgain);
        if (!asset) return false;
        if (!item.IsQueued()) {    // released in that call
            item.pools->ReleaseAsset(item.bundleName, item.assetName);
            return false;
        }
        item.asset = asset;
        requests.usingAssetDic.emplace(asset.GetId(), item.id);
        if (item.isPreloadAttach) {
            item.state = AssetState::LoadSuccAndPreLoadingAttachAsset;
            return false;
        }
    }
    item.state = AssetState::LoadSucc;
    return true;
}

void UpdateLoadAsset(LoadPriority loadPriority) {
    // Calls come after the walk: they may ask for more, and would else nest as deep as the list is long.
    std::vector<AssetItemRef> preloads;
    std::vector<Outcome> outcomes;
    for (AssetItem& waiting : requests.waitLists[loadPriority]) {
        const AssetItemRef item = waiting.shared_from_this();
        const bool hadAsset = item->HasAsset();
        if (MoveOn(*item)) {
            item->LeaveQueue();
            outcomes.push_back({item, std::exchange(item->completes, {})});
        } else if (!hadAsset && item->HasAsset()) {
            preloads.push_back(item);
        }
    }
    for (const AssetItemRef& item : preloads) {
        const auto onDone = [weak = std::weak_ptr(item)] {
            const AssetItemRef loaded = weak.lock();
            if (loaded && loaded->state == AssetState::LoadSuccAndPreLoadingAttachAsset)
                loaded->state = AssetState::LoadSuccAndPreLoadedAttachAsset;
        };
        WebGLPreLoad::LoadAttachAsset(As<SceneObject>(item->asset.Get()), onDone, item->loadPriority, 1);
    }
    for (const Outcome& outcome : outcomes) outcome.Tell();
}

void WaitInList(AssetItem& item, LoadPriority loadPriority) {
    item.loadPriority = loadPriority;
    requests.waitLists[loadPriority].Add(item);
}

int InternalLoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                      const AssetLoadPools::CompleteCallback& complete, LoadPriority loadPriority, bool isRetryDownloadAgain,
                      bool isPreloadAttach) {
    if (!requests.isInitialized || bundleName.empty() || assetName.empty() || !WebGLAssetBundleManifest::IsExists(bundleName)) {
        if (requests.isInitialized)
            WebGLLogs::LogError(WebGLLogType::Error_One,
                                Format("[AssetLoadPools] LoadAsset失败, 资源不在manifest中 {0}, {1}", bundleName, assetName));
        complete(0, nullptr);
        return 0;
    }
    AssetItem*& known = requests.abAssetDic[{bundleName, assetName}];
    if (!known) {
        const auto made = std::make_shared<AssetItem>();
        known = made.get();
        made->id = ++requests.assetItemIncId;
        made->bundleName = bundleName;
        made->assetName = assetName;
        made->isRetryDownloadAgain = isRetryDownloadAgain;
        made->pools = &PoolsOf(type);
        requests.assetItemIdDic.emplace(made->id, made);
    }
    AssetItem& item = *known;
    const int id = item.id;
    item.isPreloadAttach |= isPreloadAttach;
    ++item.refCount;
    if (item.state == AssetState::LoadSucc) {
        Outcome{known->shared_from_this(), {complete}}.Tell();
        return id;
    }
    if (complete) item.completes.push_back(complete);
    if (item.state != AssetState::LoadFail) {
        if (!item.HasAsset() && loadPriority > item.loadPriority) WaitInList(item, loadPriority);
        return id;
    }
    item.state = AssetState::WaitLoad;
    WaitInList(item, loadPriority);
    if (loadPriority >= LoadPriority::RenderSync) UpdateLoadAsset(loadPriority);
    return id;
}

}    // namespace

void AssetLoadPools::Describe() {
    const auto load = [](int (*function)(int, int, const TypeInfo&, const CompleteCallback&, LoadPriority, bool)) {
        return [function](int bundleNameId, int assetNameId, std::string_view type, const CompleteCallback& complete,
                          LoadPriority priority, bool isRetry) {
            return function(bundleNameId, assetNameId, FindType(type), complete, priority, isRetry);
        };
    };
    Description<AssetLoadPools>("AssetLoadPools")
        .StaticOnly()
        .Static("Initialize", Initialize)
        .Static("Update", Update)
        .Static("OnGameStop", OnGameStop)
        .Static("LoadAsset",
                [](const std::string& bundleName, const std::string& assetName, std::string_view type,
                   const CompleteCallback& complete, LoadPriority priority,
                   bool isRetry) { return LoadAsset(bundleName, assetName, FindType(type), complete, priority, isRetry); })
        .Static("LoadAssetInId", load(LoadAssetInId))
        .Static("LoadAssetAttachInId", load(LoadAssetAttachInId))
        .Static("TryGetAssetInId",
                [](int bundleNameId, int assetNameId, std::string_view type) {
                    return TryGetAssetInId(bundleNameId, assetNameId, FindType(type));
                })
        .Static("Release", Release)
        .Static("ReleaseInObj", ReleaseInObj);
}

void AssetLoadPools::Initialize() { requests.isInitialized = true; }

void AssetLoadPools::Update() {
    for (const LoadPriority priority : mostUrgentFirst) UpdateLoadAsset(priority);
    for (auto& [type, pools] : requests.dynamicAssetPoolsDic) pools.Update();
}

void AssetLoadPools::OnGameStop() {
    requests.isInitialized = false;
    requests.waitLists.Clear();
    const auto dropped = std::exchange(requests.assetItemIdDic, {});
    requests.abAssetDic.clear();
    requests.usingAssetDic.clear();
    requests.builtinAssetPoolsDic.clear();
    for (auto& [type, pools] : requests.dynamicAssetPoolsDic) pools.Destroy();
    requests.assetItemIncId = 0;
}

int AssetLoadPools::LoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                              const CompleteCallback& complete, LoadPriority loadPriority, bool isRetryDownloadAgain) {
    return InternalLoadAsset(bundleName, assetName, type, complete, loadPriority, isRetryDownloadAgain, false);
}
int AssetLoadPools::LoadAssetInId(int bundleNameId, int assetNameId, const TypeInfo& type, const CompleteCallback& complete,
                                  LoadPriority loadPriority, bool isRetryDownloadAgain) {
    return InternalLoadAsset(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), type, complete,
                             loadPriority, isRetryDownloadAgain, false);
}
int AssetLoadPools::LoadAssetAttachInId(int bundleNameId, int assetNameId, const TypeInfo& type, const CompleteCallback& complete,
                                        LoadPriority loadPriority, bool isRetryDownloadAgain) {
    return InternalLoadAsset(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), type, complete,
                             loadPriority, isRetryDownloadAgain, true);
}

Ref<Object> AssetLoadPools::TryGetAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type) {
    const AssetItemRef item = FindAssetItem(LoadAsset(bundleName, assetName, type, nullptr, LoadPriority::LogicSync, false));
    if (item && item->asset) return item->asset;
    Log::Error("[AssetLoadPool] TryGetAsset 失败，AB包资源可能未在池中！ {0}, {1}, {2}", bundleName, assetName, type.name);
    return nullptr;
}
Ref<Object> AssetLoadPools::TryGetAssetInId(int bundleNameId, int assetNameId, const TypeInfo& type) {
    return TryGetAsset(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), type);
}

void AssetLoadPools::Release(int assetItemId) {
    if (assetItemId <= 0 || !requests.isInitialized) return;
    const AssetItemRef item = FindAssetItem(assetItemId);
    if (!item) {
        Log::Error("[AssetLoadPools] Release, BigBug，找不到对应的AssetItem: {0}", assetItemId);
        return;
    }
    if (--item->refCount > 0) return;
    item->LeaveQueue();
    requests.abAssetDic.erase({item->bundleName, item->assetName});
    requests.assetItemIdDic.erase(item->id);
    if (!item->HasAsset()) return;
    requests.usingAssetDic.erase(item->asset.GetId());
    item->pools->ReleaseAsset(item->bundleName, item->assetName);
}

bool AssetLoadPools::ReleaseInObj(Object* asset) {
    if (!requests.isInitialized || !asset) return false;
    const auto found = requests.usingAssetDic.find(asset->GetId());
    const AssetItemRef item = found == requests.usingAssetDic.end() ? nullptr : FindAssetItem(found->second);
    if (item && item->state == AssetState::LoadSucc) {
        Release(item->id);
        return true;
    }
    Log::Error("[AssetLoadPools] ReleaseInOb, assetItem未在使用中 {0}, {1}, {2}", item ? item->bundleName : "",
               item ? item->assetName : "", asset->name);
    return false;
}

void AssetLoadPools::AddBuiltinAssetPool(const TypeInfo& poolType, WebGLAssetPools& pools) {
    requests.builtinAssetPoolsDic[&poolType] = &pools;
}

int AssetLoadPools::GetAssetCount() { return static_cast<int>(requests.assetItemIdDic.size()); }

}    // namespace client
