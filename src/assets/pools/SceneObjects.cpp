#include "assets/pools/SceneObjects.h"

#include <algorithm>
#include <deque>
#include <unordered_map>
#include <vector>

#include "assets/delivery/LifeTime.h"
#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/StringPool.h"
#include "assets/delivery/WebGLAssetBundleManifest.h"
#include "assets/delivery/WebGLAssetPools.h"
#include "assets/delivery/WebGLBaseRes.h"
#include "assets/delivery/WebGLMemory.h"
#include "assets/delivery/WebGLPreLoad.h"
#include "assets/pools/IAssetAttach.h"
#include "assets/pools/TypedPools.h"
#include "core/WebGLLogs.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLGoProfile.h"
#include "profiling/WebGLProfiles.h"

namespace client {
namespace {

/// A request, and later the copy that it got. It stands in one queue: that of what it waits for, and then in `existing`.
struct GoItem : QueueLink<GoItem>, std::enable_shared_from_this<GoItem> {
    enum class State {
        WaitLoad,
        Loading,
        LoadFail,
        PreLoadingAttachAsset,
        PreLoadedAttachAsset,
        Creating,
        Created,
        CreatedButInPool
    };
    /// A reference of the template pool.
    bool HasTemplate() const { return state > State::LoadFail; }

    int id = 0;
    std::string bundleName, assetName;
    Ref<SceneObject> source;    // the template
    Ref<SceneObject> go;
    State state = State::WaitLoad;
    bool useGoPool = false;
    bool isPreloadAttach = false;
    LoadPriority loadPriority = LoadPriority::Normal;
    Ref<Transform> parent;
    SceneObjects::CompleteCallback complete;
    SceneObjects::CleanupCallback cleanup;
    std::shared_ptr<SceneObjects::IRequester> iRequester;
    LifeTime lifeTime;
    GoDestroyPolicy destroyPolicy = GoDestroyPolicy::Normal;
};
using GoItemRef = std::shared_ptr<GoItem>;
using GoState = GoItem::State;

struct Instances {
    bool isInitialized = false;
    Ref<SceneObject> goPoolRoot;    // kept copies hang below it
    LifeTime::Seconds lifeTimes{};

    std::unordered_map<int, GoItemRef> goItemIdDic;
    std::unordered_map<ObjectId, int> usingGoItemDic;               // ids by copy in use
    std::unordered_map<ObjectId, std::vector<GoItemRef>> goPool;    // kept copies by template, the oldest first
    PriorityQueues<GoItem> waitLoadLists, waitCreateQueues;
    WalkableQueue<GoItem> existing;
    WalkableQueue<GoItem>::Cursor destroyIter{existing};
    std::vector<int> delayDestroyList;
    std::deque<int> waitCleanupList;

    int goItemIncId = 0;
    int curTotalCreateCount = 0;    // in this pass
};
// Never destroyed: scripts may hold callbacks in it to the very end.
Instances& instances = *new Instances;

GoItemRef FindGoItem(int id) {
    const auto found = instances.goItemIdDic.find(id);
    return found == instances.goItemIdDic.end() ? nullptr : found->second;
}
GoItemRef FindGoItem(const SceneObject* go) {
    const auto found = instances.usingGoItemDic.find(go ? go->GetId() : 0);
    return found == instances.usingGoItemDic.end() ? nullptr : FindGoItem(found->second);
}
/// Calls may release a request, or stop the game.
bool IsCurrent(const GoItemRef& item) { return FindGoItem(item->id) == item; }

/// The end of a request: its id is unknown from now on.
void Forget(const GoItemRef& item) {
    if (!IsCurrent(item)) return;
    item->LeaveQueue();
    instances.goItemIdDic.erase(item->id);
    instances.usingGoItemDic.erase(item->go.GetId());
    if (item->HasTemplate()) TemplatePools::Instance().ReleaseTemplate(item->bundleName, item->assetName);
    if (item->iRequester) item->iRequester->Dispose();
}

void Tell(const GoItemRef& item, int id, SceneObject* go) {
    const auto complete = std::exchange(item->complete, nullptr);
    Guarded("Instance callback", [&] { complete(id, go); });
}

void Fail(const GoItemRef& item) {
    WebGLLogs::LogError(WebGLLogType::Error_One,
                        Format("[SceneObjects]UpdateLoad, 加载失败, {0}, {1}", item->bundleName, item->assetName));
    Forget(item);
    Tell(item, 0, nullptr);
}

// Templates.

/// Moves a request on as far as it can go; true when its template is there, with all that it needs.
bool MoveOn(GoItem& item) {
    TemplatePools& templates = TemplatePools::Instance();
    if (item.state == GoState::PreLoadingAttachAsset) return false;
    if (item.state == GoState::PreLoadedAttachAsset) return true;
    if (item.state == GoState::Loading && templates.IsLoadTemplateFail(item.bundleName, item.assetName)) {
        item.state = GoState::LoadFail;
        return false;
    }
    const bool isRetryDownloadAgain = item.state == GoState::WaitLoad;
    item.state = GoState::Loading;
    const Ref<SceneObject> source =
        templates.TryGetOrLoadTemplate(item.bundleName, item.assetName, item.loadPriority, isRetryDownloadAgain);
    if (!source) return false;
    if (!item.IsQueued()) {    // released in that call
        templates.ReleaseTemplate(item.bundleName, item.assetName);
        return false;
    }
    item.source = source;
    item.state = GoState::PreLoadingAttachAsset;
    return !item.isPreloadAttach;
}

void UpdateLoad(LoadPriority loadPriority) {
    constexpr int keepAliveTime = 10;    // seconds
    std::vector<GoItemRef> preloads, failed;
    for (GoItem& waiting : instances.waitLoadLists[loadPriority]) {
        const GoItemRef item = waiting.shared_from_this();
        const bool hadTemplate = item->HasTemplate();
        if (MoveOn(*item)) {
            item->state = GoState::Creating;
            instances.waitCreateQueues[loadPriority].Add(*item);
        } else if (item->state == GoState::LoadFail) {
            item->LeaveQueue();
            failed.push_back(item);
        } else if (!hadTemplate && item->HasTemplate()) {
            preloads.push_back(item);
        }
    }
    for (const GoItemRef& item : preloads) {
        const auto onDone = [weak = std::weak_ptr(item)] {
            const GoItemRef loaded = weak.lock();
            if (loaded && loaded->state == GoState::PreLoadingAttachAsset) loaded->state = GoState::PreLoadedAttachAsset;
        };
        WebGLPreLoad::LoadAttachAsset(item->source, onDone, item->loadPriority, keepAliveTime);
    }
    for (const GoItemRef& item : failed)
        if (IsCurrent(item)) Fail(item);
}

// Copies.

void UpdateAttachLoadPriority(const GoItem& item) {
    const bool isLater = item.loadPriority == LoadPriority::Sync && !item.isPreloadAttach;
    const LoadPriority priority = isLater ? LoadPriority::RenderSync : item.loadPriority;
    for (Component* component : item.go->GetComponents()) {
        if (auto* attach = As<IAssetAttach>(component)) attach->SetLoadPriority(priority);
        if (auto* animator = As<IAnimControllerAttach>(component))
            animator->SetLoadPriority(std::max(priority, LoadPriority::ActorAnimationClip));
    }
}

/// The copy belongs to the request from now on.
void HandOut(GoItem& item, SceneObject& go) {
    item.go = &go;
    item.state = GoState::Created;
    if (!item.parent) go.isKeptAcrossScenes = true;
    instances.usingGoItemDic[go.GetId()] = item.id;
    instances.existing.Add(item);
}

void TakeOutOfPool(const GoItemRef& kept) {
    const auto pool = instances.goPool.find(kept->source.GetId());
    std::erase(pool->second, kept);
    if (pool->second.empty()) instances.goPool.erase(pool);
}

bool TryGetGoInPool(GoItem& item) {
    const auto pool = instances.goPool.find(item.source.GetId());
    if (!item.useGoPool || pool == instances.goPool.end()) return false;
    const auto isFree = [&](const GoItemRef& kept) {
        return !kept->iRequester || kept->iRequester->IsCanGetInObjPool(item.iRequester.get());
    };
    const auto place = std::find_if(pool->second.begin(), pool->second.end(), isFree);
    if (place == pool->second.end() || (*place)->cleanup) return false;
    const GoItemRef kept = *place;
    TakeOutOfPool(kept);

    const bool isThere = static_cast<bool>(kept->go);
    if (isThere) {
        SceneObject& go = *kept->go;
        item.lifeTime = kept->lifeTime;
        item.lifeTime.OnUse(instances.lifeTimes);
        HandOut(item, go);
        UpdateAttachLoadPriority(item);
        // Where and how a new copy would stand.
        CopyFields(&go.GetTransform(), &item.source->GetTransform(), go.GetTransform().GetType());
        go.SetActive(true);
        go.SetParent(item.parent ? &item.parent->owner : nullptr, false);
    } else {
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            Format("[SceneObjects] TryGetGoInPool，SceneObject已被业务层非法释放, {0}, {1}", kept->bundleName, kept->assetName));
    }
    kept->go = nullptr;
    if (item.iRequester) item.iRequester->OnGetInPool(kept->iRequester.get());
    Forget(kept);
    return isThere;
}

void CreateGo(GoItem& item) {
    const GoItemRef request = item.shared_from_this();
    SceneObject& go = Clone(*item.source, item.parent ? &item.parent->owner : nullptr);
    if (!IsCurrent(request)) {    // released by a component of the copy
        Destroy(&go);
        return;
    }
    HandOut(item, go);
    if (item.iRequester) item.iRequester->OnCreate(go);
    WebGLProfiles::GetProfile<WebGLGoProfile>().OnCreateSceneObject(item.bundleName, item.assetName, go, item.loadPriority);
}

void UpdateCreateGo(LoadPriority loadPriority) {
    constexpr int maxTotalCreateCount = 10;
    constexpr int maxCreateCountInFrames[] = {1, 1, 2, 4, 10};
    const int maxCount = maxCreateCountInFrames[static_cast<std::size_t>(WebGLAssetPools::GroupOf(loadPriority))];
    const bool isLimited = SceneObjects::isUseBudgetLimit && loadPriority <= LoadPriority::UIRenderSync;
    std::vector<GoItemRef> created;
    for (GoItem& waiting : instances.waitCreateQueues[loadPriority]) {
        const auto count = static_cast<int>(created.size());
        if (isLimited && (count >= maxCount || instances.curTotalCreateCount >= maxTotalCreateCount)) break;
        const GoItemRef item = waiting.shared_from_this();
        item->LeaveQueue();
        ++instances.curTotalCreateCount;
        created.push_back(item);
        if (!item->source || TryGetGoInPool(*item)) continue;
        CreateGo(*item);
        if (item->go) UpdateAttachLoadPriority(*item);
    }
    for (const GoItemRef& item : created) {
        if (!IsCurrent(item)) continue;
        if (item->state == GoState::Created) Tell(item, item->id, item->go.Get());
        if (item->state == GoState::Creating) Fail(item);    // somebody has unloaded the template meanwhile
    }
}

// Giving back.

void InternalDestoryOrBackPool(const GoItemRef& item) {
    constexpr std::size_t maxCountInPool = 100;
    instances.usingGoItemDic.erase(item->go.GetId());
    const auto pool = instances.goPool.find(item->source.GetId());
    const std::size_t count = pool == instances.goPool.end() ? 0 : pool->second.size();
    if (!item->useGoPool || !item->go || count >= maxCountInPool) {
        Destroy(item->go);
        Forget(item);
        return;
    }
    instances.goPool[item->source.GetId()].push_back(item);
    item->state = GoState::CreatedButInPool;
    item->lifeTime.OnUnused();
    if (item->cleanup) instances.waitCleanupList.push_back(item->id);
    item->go->SetParent(instances.goPoolRoot.Get(), false);
}

/// Ten entries and one call a pass.
void UpdateCleanup() {
    for (int i = 0; i < 10 && !instances.waitCleanupList.empty(); ++i) {
        const GoItemRef item = FindGoItem(instances.waitCleanupList.front());
        instances.waitCleanupList.pop_front();
        if (!item || !item->cleanup) continue;
        const auto cleanup = std::exchange(item->cleanup, nullptr);
        Guarded("Instance cleanup", [&] { cleanup(item->go.Get()); });
        return;
    }
}

void UpdateDelayDestroy() {
    for (const int id : std::exchange(instances.delayDestroyList, {}))
        if (const GoItemRef item = FindGoItem(id); item && item->state == GoState::Created) InternalDestoryOrBackPool(item);
}

void UpdateDestroy() {
    constexpr int budget = 20, costOfForgetting = 5, costOfDestroying = 10;
    for (int cost = 0; cost < budget; ++cost) {
        GoItem* next = instances.destroyIter.Next();
        if (!next) return;
        const GoItemRef item = next->shared_from_this();
        if (item->state == GoState::Created) {
            if (item->go) continue;
            Forget(item);    // somebody else has destroyed the copy
            cost += costOfForgetting;
        } else if (item->lifeTime.GetRest(instances.lifeTimes) <= WebGLMemory::curKillLessHpPercent &&
                   WebGLMemory::IsNeedDestroy(item->destroyPolicy)) {
            TakeOutOfPool(item);
            Destroy(item->go);
            Forget(item);
            cost += costOfDestroying;
        }
    }
}

// Requests.

GoItemRef MakeGoItem(const std::string& bundleName, const std::string& assetName, bool useGoPool, LoadPriority loadPriority,
                     Transform* parent) {
    const auto item = std::make_shared<GoItem>();
    item->id = ++instances.goItemIncId;
    item->bundleName = bundleName;
    item->assetName = assetName;
    item->useGoPool = useGoPool;
    item->loadPriority = loadPriority;
    item->parent = parent;
    item->destroyPolicy = WebGLBaseRes::GetGoDestroyPolicy(bundleName, assetName);
    instances.goItemIdDic.emplace(item->id, item);
    return item;
}

int InternalCreate(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                   const SceneObjects::CompleteCallback& complete, LoadPriority loadPriority, Transform* parent,
                   const std::shared_ptr<SceneObjects::IRequester>& iRequester, bool isPreloadAttach) {
    if (!instances.isInitialized) return 0;
    if (bundleName.empty() || assetName.empty() || !WebGLAssetBundleManifest::IsExists(bundleName)) {
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            Format("[SceneObjects] Create失败, 资源不在manifest中 {0}, {1}", bundleName, assetName));
        return 0;
    }
    const GoItemRef item = MakeGoItem(bundleName, assetName, useGoPool, loadPriority, parent);
    item->complete = complete;
    item->iRequester = iRequester;
    item->isPreloadAttach = isPreloadAttach;
    instances.waitLoadLists[loadPriority].Add(*item);
    if (loadPriority >= LoadPriority::RenderSync) {
        UpdateLoad(loadPriority);
        UpdateCreateGo(loadPriority);
    }
    return item->id;
}

}    // namespace

void SceneObjects::Describe() {
    Description<IRequester>("SceneObjects.IRequester");
    Transform* const noParent = nullptr;
    const CleanupCallback noCleanup;
    Description<SceneObjects>("SceneObjects")
        .StaticOnly()
        .Static("Initialize", Initialize)
        .Static("OnGameStop", OnGameStop)
        .Static("Update", Update)
        .Static("Create", Create, noParent)
        .Static("CreateInId", CreateInId, noParent)
        .Static("CreateInIdWithRequester", CreateInIdWithRequester)
        .Static("CreateAndAttachInId", CreateAndAttachInId, noParent)
        .Static("CreateAndAttachInIdWithRequester", CreateAndAttachInIdWithRequester)
        .Static("TryGetOrCreateInId", TryGetOrCreateInId, noParent)
        .Static("ReleaseInObj", ReleaseInObj, noCleanup)
        .Static("Release", Release, noCleanup, false)
        .Static("TryGetGoAbAssetName",
                [](SceneObject* sceneObject) {
                    std::string abName, assetName;
                    const bool isFound = TryGetGoAbAssetName(sceneObject, abName, assetName);
                    return std::tuple(isFound, abName, assetName);
                })
        .Static("TryGetGoTemplate", TryGetGoTemplate);
}

void SceneObjects::Initialize() {
    constexpr LifeTime::Seconds seconds[] = {{240, 360, 600, 1200}, {180, 300, 600, 1200}, {60, 180, 300, 600}};
    instances.lifeTimes = seconds[static_cast<std::size_t>(WebGLMemory::memoryCapacity)];
    instances.goPoolRoot = &SceneObject::Create("WebGLGoPool");
    instances.goPoolRoot->isKeptAcrossScenes = true;
    instances.goPoolRoot->SetActive(false);
    instances.isInitialized = true;
}

void SceneObjects::Update() {
    UpdateCleanup();
    UpdateDelayDestroy();
    UpdateDestroy();
    instances.curTotalCreateCount = 0;
    for (const LoadPriority priority : mostUrgentFirst) UpdateLoad(priority);
    for (const LoadPriority priority : mostUrgentFirst) UpdateCreateGo(priority);
}

void SceneObjects::OnGameStop() {
    instances.isInitialized = false;
    // Walks may be under way, and hold records.
    instances.waitLoadLists.Clear();
    instances.waitCreateQueues.Clear();
    instances.existing.Clear();
    const auto dropped = std::exchange(instances.goItemIdDic, {});
    for (const auto& [id, item] : dropped) Destroy(item->go);    // some would outlive the scene
    instances.usingGoItemDic.clear();
    instances.goPool.clear();
    instances.delayDestroyList.clear();
    instances.waitCleanupList.clear();
    instances.goItemIncId = instances.curTotalCreateCount = 0;
    Destroy(instances.goPoolRoot);
}

int SceneObjects::Create(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                         const CompleteCallback& complete, LoadPriority loadPriority, Transform* parent) {
    return InternalCreate(bundleName, assetName, useGoPool, complete, loadPriority, parent, nullptr, false);
}
int SceneObjects::CreateInId(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                             LoadPriority loadPriority, Transform* parent) {
    return InternalCreate(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), useGoPool, complete,
                          loadPriority, parent, nullptr, false);
}
int SceneObjects::CreateInIdWithRequester(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                                          LoadPriority loadPriority, const std::shared_ptr<IRequester>& iRequester) {
    return InternalCreate(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), useGoPool, complete,
                          loadPriority, nullptr, iRequester, false);
}
int SceneObjects::CreateAndAttachInId(int bundleNameId, int assetNameId, bool useGoPool, const CompleteCallback& complete,
                                      LoadPriority loadPriority, Transform* parent) {
    return InternalCreate(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), useGoPool, complete,
                          loadPriority, parent, nullptr, true);
}
int SceneObjects::CreateAndAttachInIdWithRequester(int bundleNameId, int assetNameId, bool useGoPool,
                                                   const CompleteCallback& complete, LoadPriority loadPriority,
                                                   const std::shared_ptr<IRequester>& iRequester) {
    return InternalCreate(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), useGoPool, complete,
                          loadPriority, nullptr, iRequester, true);
}

Ref<SceneObject> SceneObjects::TryGetOrCreate(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                                              Transform* parent) {
    if (!instances.isInitialized) return nullptr;
    const Ref<SceneObject> source =
        TemplatePools::Instance().TryGetOrLoadTemplate(bundleName, assetName, LoadPriority::LogicSync, false);
    if (!source) return nullptr;
    const GoItemRef item = MakeGoItem(bundleName, assetName, useGoPool, LoadPriority::LogicSync, parent);
    item->source = source;
    item->state = GoState::Creating;
    if (!TryGetGoInPool(*item)) CreateGo(*item);
    return item->go;
}
Ref<SceneObject> SceneObjects::TryGetOrCreateInId(int bundleNameId, int assetNameId, bool useGoPool, Transform* parent) {
    return TryGetOrCreate(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), useGoPool, parent);
}

void SceneObjects::Release(int goItemId, const CleanupCallback& cleanup, bool isDelayDestroy) {
    const GoItemRef item = FindGoItem(goItemId);
    if (!item || item->state == GoState::CreatedButInPool) return;
    if (item->state != GoState::Created) {
        Forget(item);
        return;
    }
    item->complete = nullptr;
    if (cleanup) item->cleanup = cleanup;
    if (isDelayDestroy)
        instances.delayDestroyList.push_back(goItemId);
    else
        InternalDestoryOrBackPool(item);
}

bool SceneObjects::ReleaseInObj(Object* obj, const CleanupCallback& cleanup) {
    auto* go = As<SceneObject>(obj);
    if (go && !instances.isInitialized) Destroy(go);
    const GoItemRef item = FindGoItem(go);
    if (item) Release(item->id, cleanup);
    return item != nullptr;
}

bool SceneObjects::TryGetGoAbAssetName(SceneObject* sceneObject, std::string& abName, std::string& assetName) {
    const GoItemRef item = FindGoItem(sceneObject);
    abName = item ? item->bundleName : "";
    assetName = item ? item->assetName : "";
    return item != nullptr;
}

Ref<SceneObject> SceneObjects::TryGetGoTemplate(SceneObject* sceneObject) {
    const GoItemRef item = FindGoItem(sceneObject);
    return item ? item->source : nullptr;
}

int SceneObjects::GetGoCount() { return instances.existing.Count(); }

int SceneObjects::GetGoCountInPool() {
    int count = 0;
    for (const auto& [source, pool] : instances.goPool) count += static_cast<int>(pool.size());
    return count;
}

int SceneObjects::GetGoMemPolicyCountInPool() {
    int count = 0;
    for (const auto& [source, pool] : instances.goPool)
        for (const GoItemRef& item : pool) count += item->destroyPolicy != GoDestroyPolicy::Normal;
    return count;
}

int SceneObjects::GetWaitCreatCount() { return instances.waitCreateQueues.Count(); }

}    // namespace client
