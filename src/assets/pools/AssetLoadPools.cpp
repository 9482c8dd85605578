#include "assets/pools/AssetLoadPools.h"

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/AssetWait.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"

namespace client {
namespace {

/// One asset requested by scripts, with all its requests.
struct AssetItem : AssetWait<AssetItem> {
    bool IsRetryWanted() const { return isRetryDownloadAgain; }
    bool IsLoaded() const { return step == Step::Loaded && !IsQueued(); }

    int id = 0;
    bool isRetryDownloadAgain = false;
    int refCount = 0;
    std::vector<AssetLoadPools::CompleteCallback> completes;
};
using AssetItemRef = std::shared_ptr<AssetItem>;

struct AssetRequests {
    bool isInitialized = false;
    PriorityQueues<AssetItem> waitLists;
    std::unordered_map<int, AssetItemRef> assetItemIdDic;
    std::map<std::pair<std::string, std::string>, AssetItem*> abAssetDic;    // by bundle and name
    std::unordered_map<ObjectId, int> usingAssetDic;                         // ids by loaded asset
    std::unordered_map<const TypeInfo*, WebGLAssetPools*> builtinAssetPoolsDic;
    std::map<const TypeInfo*, WebGLAssetPools> dynamicAssetPoolsDic;    // created here; kept across restarts
    int assetItemIncId = 0;
};
// Never destroyed, because scripts may hold callbacks in it until the program ends.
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

/// The result for an item, with the callbacks that were waiting for it.
struct Outcome {
    AssetItemRef item;
    std::vector<AssetLoadPools::CompleteCallback> completes;

    void Tell() const {
        for (const auto& complete : completes)
            if (FindAssetItem(item->id) == item)    // an earlier callback may have released it
                Guarded("Asset callback", [&] { complete(item->id, item->asset.Get()); });
    }
};

void UpdateLoadAsset(LoadPriority loadPriority) {
    constexpr int keepAliveTime = 1;    // seconds
    // Call back after the iteration. Callbacks may request more assets, and the calls would otherwise nest as deep as the list is
    // long.
    std::vector<Outcome> outcomes;
    UpdateWaits(requests.waitLists[loadPriority], keepAliveTime, [&](AssetItem& item) {
        item.LeaveQueue();
        if (item.HasAsset())
            requests.usingAssetDic.emplace(item.asset.GetId(), item.id);
        else
            WebGLLogs::LogError(WebGLLogType::Error_One, Format("[AssetLoadPool] UpdateLoadAsset, 加载资源失败： {0}, {1}",
                                                                item.bundleName, item.assetName));
        outcomes.push_back({item.shared_from_this(), std::exchange(item.completes, {})});
    });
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
        Guarded("Asset callback", [&] { complete(0, nullptr); });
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
    if (item.IsLoaded()) {
        Outcome{known->shared_from_this(), {complete}}.Tell();
        return id;
    }
    if (complete) item.completes.push_back(complete);
    if (item.IsQueued()) {
        if (!item.HasAsset() && loadPriority > item.loadPriority) WaitInList(item, loadPriority);
        return id;
    }
    item.step = AssetItem::Step::Asked;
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
    const auto user = requests.usingAssetDic.find(item->asset.GetId());
    if (user != requests.usingAssetDic.end() && user->second == item->id) requests.usingAssetDic.erase(user);
    item->pools->ReleaseAsset(item->bundleName, item->assetName);
}

bool AssetLoadPools::ReleaseInObj(Object* asset) {
    if (!requests.isInitialized || !asset) return false;
    const auto found = requests.usingAssetDic.find(asset->GetId());
    const AssetItemRef item = found == requests.usingAssetDic.end() ? nullptr : FindAssetItem(found->second);
    if (item && item->IsLoaded()) {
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
