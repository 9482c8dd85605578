/*
 * Turns requests for a template into copies in the scene, and keeps released copies for reuse. A
 * request is a `GoItem`: it waits in a load queue, moves to a create queue once its template is
 * there, then takes a pooled copy or a new clone, and its callback follows. From `RenderSync` up,
 * these steps run inside the request; the rest is done by `Update`. A released copy goes to the
 * pool or is destroyed, and `UpdateDestroy` later removes pooled copies whose lifetime has run
 * low. All state sits in `instances`, which accepts requests between `Initialize` and
 * `OnGameStop`.
 */
#include "assets/pools/SceneObjects.h"

#include <algorithm>
#include <deque>
#include <unordered_map>
#include <vector>

#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/resident/LifeTime.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLBaseRes.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "assets/pools/AssetWait.h"
#include "assets/pools/attach/IAssetAttach.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/MainThread.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/assets/WebGLGoProfile.h"

namespace client {
namespace {

/// A request, and later the copy created for it. It is first in the queue for what it waits for, then in `existing`.
struct GoItem : AssetWait<GoItem> {
    // `WaitLoad` waits for the template and `Creating` for the copy. `Created` is a copy in use,
    // and `CreatedButInPool` a released one whose record lives on, so its id can still be found.
    enum class State { WaitLoad, Creating, Created, CreatedButInPool };
    bool IsRetryWanted() const { return step == Step::Asked; }
    SceneObject* GetTemplate() const { return As<SceneObject>(asset.Get()); }
    /// Also false if other code has destroyed the copy in this frame, for example with its parent.
    bool HasLivingCopy() const { return go && !go->IsDestroying(); }
    // A `Ref` keeps its id when its object is gone, which tells a destroyed parent from a request
    // made without one.
    bool IsParentGone() const { return parent.GetId() != 0 && !parent; }

    int id = 0;    // 0 after the request has ended: callbacks may release it, or stop the game
    Ref<SceneObject> go;
    State state = State::WaitLoad;
    bool useGoPool = false;
    Ref<SceneObject> parent;    // not its transform, which a `RectTransform` may replace
    SceneObjects::CompleteCallback complete;
    // While this is set on a pooled copy, the copy can't be reused. `UpdateCleanup` clears it just
    // before the call.
    SceneObjects::CleanupCallback cleanup;
    // Disposed by `Forget`, unless `TryGetGoInPool` has taken it out first to show it to the next
    // requester.
    std::shared_ptr<SceneObjects::IRequester> iRequester;
    // Belongs to the copy rather than to the request: a reused copy brings it along to its new
    // request.
    LifeTime lifeTime;
};
using GoItemRef = std::shared_ptr<GoItem>;
using GoState = GoItem::State;

// The state shared by all functions here. `goItemIdDic` owns the records; `goDic` and `goPool`
// hold plain pointers to them, so a record must leave both before `Forget` lets go of it.
struct Instances {
    bool isInitialized = false;
    Ref<SceneObject> goPoolRoot;    // parent of the pooled copies
    LifeTime::Seconds lifeTimes{};

    std::unordered_map<int, GoItemRef> goItemIdDic;
    std::unordered_map<ObjectId, GoItem*> goDic;                  // by copy, in use or pooled
    std::unordered_map<ObjectId, std::vector<GoItem*>> goPool;    // pooled copies by template, oldest first
    PriorityQueues<GoItem> waitLoadLists, waitCreateQueues;
    WalkableQueue<GoItem> existing;
    // Kept between passes, so that `UpdateDestroy` goes on where it stopped.
    WalkableQueue<GoItem>::Cursor destroyIter{existing};
    std::vector<GoItemRef> createdList;    // always empty between passes; reuses its memory
    // This list and the next hold ids instead of pointers, because a request may end before its
    // turn comes. Its id is then simply not found.
    std::vector<int> delayDestroyList;
    std::deque<int> waitCleanupList;

    bool isUseBudgetLimit = true;    // set by the loading screen; kept across restarts
    int goItemIncId = 0;
    int curTotalCreateCount = 0;    // copies created in this pass
};
// Never destroyed, because scripts may hold callbacks in it until the program ends.
Instances& instances = *new Instances;

// Returns a shared reference, so that the caller's record outlives any callback that ends the
// request.
GoItemRef FindGoItem(int id) {
    const auto found = instances.goItemIdDic.find(id);
    return found == instances.goItemIdDic.end() ? nullptr : found->second;
}
/// Only finds copies in use.
GoItem* FindGoItem(const SceneObject* go) {
    // A null object is looked up as id 0, which no copy has.
    const auto found = instances.goDic.find(go ? go->GetId() : 0);
    return found == instances.goDic.end() || found->second->state != GoState::Created ? nullptr : found->second;
}

/// Ends a request. Its id is no longer valid.
void Forget(GoItem& item) {
    // Makes a second call harmless, for example when a callback has already released the request.
    if (item.id == 0) return;
    item.LeaveQueue();
    // `held` keeps the record alive to the end of this function, since the map may have been its
    // last owner. Setting the id to 0 first makes the request count as ended for code that is
    // called from here.
    const auto held = instances.goItemIdDic.extract(std::exchange(item.id, 0));
    if (item.go.GetId() != 0) instances.goDic.erase(item.go.GetId());
    if (item.HasAsset()) item.pools->ReleaseAsset(item.bundleName, item.assetName);
    if (item.iRequester) item.iRequester->Dispose();
}

// Makes the callback at most once, because it is moved out of the record first. After `Forget` the
// id is 0, which is how a failure reaches the caller as (0, null).
void Tell(GoItem& item) {
    const auto complete = std::exchange(item.complete, nullptr);
    Guarded("Instance callback", [&] { complete(item.id, item.go.Get()); });
}

// The caller must hold a reference to the record, because `Forget` drops the map's one and `Tell`
// still reads it.
void Fail(GoItem& item) {
    // A destroyed parent is a normal way for a request to end, so it isn't logged.
    if (!item.IsParentGone())
        WebGLLogs::LogError(WebGLLogType::Error_One,
                            Format("[SceneObjects]UpdateLoad, 加载失败, {0}, {1}", item.bundleName, item.assetName));
    Forget(item);
    Tell(item);
}

// Moves requests with a loaded template on to the create queue of the same priority, and fails
// those whose wait has ended without one.
void UpdateLoad(LoadPriority loadPriority) {
    constexpr int keepAliveTime = 10;    // seconds
    std::vector<GoItemRef> failed;
    UpdateWaits(instances.waitLoadLists[loadPriority], keepAliveTime, [&](GoItem& item) {
        if (item.HasAsset()) {
            item.state = GoState::Creating;
            instances.waitCreateQueues[loadPriority].Add(item);
        } else {
            // Failures are only collected here. Their callbacks may add or release requests, which
            // must not happen while the queue is being walked.
            item.LeaveQueue();
            failed.push_back(item.shared_from_this());
        }
    });
    // An earlier callback in this loop may have released a later request, whose id is then 0.
    for (const GoItemRef& item : failed)
        if (item->id != 0) Fail(*item);
}

// Copies.

void UpdateAttachLoadPriority(const GoItem& item) {
    // A `Sync` request that didn't load its components' assets beforehand passes on `RenderSync`
    // instead. Other priorities are passed on unchanged, except that animators get at least
    // `ActorAnimationClip`.
    const bool isLater = item.loadPriority == LoadPriority::Sync && !item.isPreloadAttach;
    const LoadPriority priority = isLater ? LoadPriority::RenderSync : item.loadPriority;
    for (Component* component : item.go->GetComponents()) {
        if (auto* attach = As<IAssetAttach>(component)) attach->SetLoadPriority(priority);
        if (auto* animator = As<IAnimControllerAttach>(component))
            animator->SetLoadPriority(std::max(priority, LoadPriority::ActorAnimationClip));
    }
}

/// Assigns the copy to the request.
void HandOut(GoItem& item, SceneObject& go) {
    item.go = &go;
    item.state = GoState::Created;
    instances.goDic[go.GetId()] = &item;
    instances.existing.Add(item);
}

// The copy must be in the pool: neither search is checked. Call it before `Forget`, which doesn't
// touch `goPool` and would leave a dangling pointer there.
void TakeOutOfPool(GoItem& kept) {
    const auto pool = instances.goPool.find(kept.asset.GetId());
    pool->second.erase(std::find(pool->second.begin(), pool->second.end(), &kept));
    if (pool->second.empty()) instances.goPool.erase(pool);
}

/// Puts a pooled copy back into the scene, in the place and state of a new one.
void Wake(GoItem& item) {
    SceneObject& go = *item.go;
    // Without a parent, nothing else would carry the copy through a change of scene. `CreateGo`
    // does the same for new copies.
    if (!item.parent) go.isKeptAcrossScenes = true;
    item.lifeTime.OnUse(instances.lifeTimes);
    UpdateAttachLoadPriority(item);
    // Use the type of the template's transform, because scripts may have turned the copy's into a `RectTransform`.
    const Transform& place = item.GetTemplate()->GetTransform();
    CopyFields(&go.GetTransform(), &place, place.GetType());
    go.SetActive(true);
    go.SetParent(item.parent.Get(), false);
}

// Tries to serve the request with a pooled copy of the same template. Returns false if there is
// none to use, and the request then stays in `Creating` for `CreateGo`.
bool TryGetGoInPool(GoItem& item) {
    const auto pool = instances.goPool.find(item.asset.GetId());
    if (!item.useGoPool || pool == instances.goPool.end()) return false;
    // The requester that used the copy before decides who may have it next. Copies without one are
    // free for all.
    const auto isFree = [&](const GoItem* kept) {
        return !kept->iRequester || kept->iRequester->IsCanGetInObjPool(item.iRequester.get());
    };
    const auto place = std::find_if(pool->second.begin(), pool->second.end(), isFree);
    // The oldest free copy is the only candidate. If its cleanup is still to come, a new copy is
    // made instead of looking further.
    if (place == pool->second.end() || (*place)->cleanup) return false;
    // The old request ends here; its copy is passed to the new one.
    GoItem& kept = **place;
    pool->second.erase(place);
    const Ref<SceneObject> copy = kept.go;
    const bool isThere = kept.HasLivingCopy();
    // With an empty `go`, `Forget` leaves the entry in `goDic` alone; `HandOut` then points it to
    // the new request. If the copy is gone, `go` stays set and `Forget` removes the entry.
    if (isThere) kept.go = nullptr;
    // Taken out before `Forget`, which would dispose of it, although `OnGetInPool` still needs it
    // below.
    const std::shared_ptr<SceneObjects::IRequester> oldRequester = std::exchange(kept.iRequester, nullptr);
    item.lifeTime = kept.lifeTime;
    // `kept` may be freed by this call and must not be used afterwards.
    Forget(kept);

    if (isThere) {
        HandOut(item, *copy);
        Wake(item);
    } else {
        WebGLLogs::LogError(
            WebGLLogType::Error_One,
            Format("[SceneObjects] TryGetGoInPool，SceneObject已被业务层非法释放, {0}, {1}", item.bundleName, item.assetName));
    }
    if (item.iRequester) item.iRequester->OnGetInPool(oldRequester.get());
    if (oldRequester) oldRequester->Dispose();
    return isThere;
}

void CreateGo(GoItem& item) {
    // Cloning can run code of the copy's components that releases this very request. The reference
    // keeps `item` valid for the check of its id.
    const GoItemRef request = item.shared_from_this();
    SceneObject& go = Clone(*item.GetTemplate(), item.parent.Get());
    if (item.id == 0) {    // a component of the copy has released the request
        Destroy(&go);
        return;
    }
    if (!item.parent) go.isKeptAcrossScenes = true;
    // Registers the copy before `OnCreate`, so the requester's code can already find or release it
    // through this class.
    HandOut(item, go);
    if (item.iRequester) item.iRequester->OnCreate(go);
    WebGLProfiles::GetProfile<WebGLGoProfile>().OnCreateSceneObject(item.bundleName, item.assetName, go, item.loadPriority);
}

// Works in two steps: first it provides copies for as many waiting requests as the limits allow,
// then it makes their callbacks. Callbacks can thus add to the queue without disturbing the walk.
void UpdateCreateGo(LoadPriority loadPriority) {
    // The array holds the limit of each priority group for one call, the other number that of all
    // priorities together. With a group limit of 2 and five requests waiting, two are served and
    // three stay queued for a later pass.
    constexpr int maxTotalCreateCount = 10, maxCreateCountInFrames[] = {1, 1, 2, 4, 10};
    const int maxCount = maxCreateCountInFrames[static_cast<std::size_t>(WebGLAssetPools::GroupOf(loadPriority))];
    // Priorities above `UIRenderSync` are not held back, but what they create still counts towards
    // the total and so leaves less for the others.
    const bool isLimited = instances.isUseBudgetLimit && loadPriority <= LoadPriority::UIRenderSync;
    // Takes the list away while it is in use. A callback that makes an urgent request enters this
    // function again, and then works on an empty list of its own.
    std::vector<GoItemRef> created = std::exchange(instances.createdList, {});
    for (GoItem& waiting : instances.waitCreateQueues[loadPriority]) {
        const auto count = static_cast<int>(created.size());
        if (isLimited && (count >= maxCount || instances.curTotalCreateCount >= maxTotalCreateCount)) break;
        // The record must leave this queue first, because `HandOut` puts it into `existing`.
        waiting.LeaveQueue();
        ++instances.curTotalCreateCount;
        created.push_back(waiting.shared_from_this());
        // Requests that have lost their template or parent are skipped while still in `Creating`,
        // which is what makes the second loop fail them.
        if (!waiting.asset || waiting.IsParentGone() || TryGetGoInPool(waiting)) continue;
        CreateGo(waiting);
        // `go` is empty if the request was released during cloning. Pooled copies don't get here,
        // as `Wake` has already set their priority.
        if (waiting.go) UpdateAttachLoadPriority(waiting);
    }
    for (const GoItemRef& item : created) {
        // Released by an earlier callback. If that release put the copy into the pool, its state
        // matches neither line below, and there is no callback either.
        if (item->id == 0) continue;
        if (item->state == GoState::Created) Tell(*item);
        if (item->state == GoState::Creating) Fail(*item);    // other code has unloaded the template or destroyed the parent
    }
    created.clear();
    instances.createdList = std::move(created);
}

// Releasing copies.

void InternalDestoryOrBackPool(GoItem& item) {
    constexpr std::size_t maxCountInPool = 100;
    const auto pool = instances.goPool.find(item.asset.GetId());
    const std::size_t count = pool == instances.goPool.end() ? 0 : pool->second.size();
    if (!item.useGoPool || !item.HasLivingCopy() || count >= maxCountInPool) {
        Destroy(item.go);
        Forget(item);
        return;
    }
    // A pooled record isn't forgotten: it stays in `goItemIdDic`, `goDic` and `existing`, and
    // keeps its hold on the template.
    instances.goPool[item.asset.GetId()].push_back(&item);
    item.state = GoState::CreatedButInPool;
    item.lifeTime.OnUnused();
    if (item.cleanup) instances.waitCleanupList.push_back(item.id);
    item.go->SetParent(instances.goPoolRoot.Get(), false);
}

/// Checks up to ten entries, and makes at most one callback per pass.
void UpdateCleanup() {
    for (int i = 0; i < 10 && !instances.waitCleanupList.empty(); ++i) {
        const GoItemRef item = FindGoItem(instances.waitCleanupList.front());
        instances.waitCleanupList.pop_front();
        // The request may have ended since, for example because `UpdateDestroy` has removed the
        // copy. Such entries use up one of the ten tries, but not the callback.
        if (!item || !item->cleanup) continue;
        // Clearing it also makes the copy available to `TryGetGoInPool` again.
        const auto cleanup = std::exchange(item->cleanup, nullptr);
        Guarded("Instance cleanup", [&] { cleanup(item->go.Get()); });
        return;
    }
}

void UpdateDelayDestroy() {
    // The list is swapped out first, so a delayed release made during this loop waits for the next
    // pass. The state is checked because the copy may have been released directly in the meantime,
    // or be listed twice.
    for (const int id : std::exchange(instances.delayDestroyList, {}))
        if (const GoItemRef item = FindGoItem(id); item && item->state == GoState::Created) InternalDestoryOrBackPool(*item);
}

void UpdateDestroy() {
    // Each visited record costs 1, plus the extra cost of what is done to it. One pass can thus
    // look at 20 living copies in use, forget 4 (costs 0, 6, 12, 18 at their start) or destroy 2
    // (0 and 11).
    constexpr int budget = 20, costOfForgetting = 5, costOfDestroying = 10;
    for (int cost = 0; cost < budget; ++cost) {
        GoItem* next = instances.destroyIter.Next();
        if (!next) return;
        // Keeps the record alive through `Forget`, which is followed by no other owner here.
        const GoItemRef item = next->shared_from_this();
        if (item->state == GoState::Created) {
            if (item->go) continue;
            Forget(*item);    // other code has destroyed the copy
            cost += costOfForgetting;
        } else if (item->lifeTime.GetRest(instances.lifeTimes) <= WebGLMemory::curKillLessHpPercent &&
                   WebGLMemory::IsNeedDestroy(WebGLBaseRes::GetGoDestroyPolicy(item->bundleName, item->assetName))) {
            TakeOutOfPool(*item);
            Destroy(item->go);
            Forget(*item);
            cost += costOfDestroying;
        }
    }
}

// Requests.

GoItem& MakeGoItem(const std::string& bundleName, const std::string& assetName, bool useGoPool, LoadPriority loadPriority,
                   Transform* parent) {
    // Counts up before use, so the first id is 1 and 0 remains free to mean "no request".
    const int id = ++instances.goItemIncId;
    GoItemRef& item = instances.goItemIdDic[id];
    item = std::make_shared<GoItem>();
    item->id = id;
    item->pools = &TemplatePools::Instance().pools;
    item->bundleName = bundleName;
    item->assetName = assetName;
    item->useGoPool = useGoPool;
    item->loadPriority = loadPriority;
    item->parent = parent ? &parent->owner : nullptr;
    return *item;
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
    GoItem& item = MakeGoItem(bundleName, assetName, useGoPool, loadPriority, parent);
    // Remembered here, because the passes below can complete or fail the request and free `item`.
    // The returned id may therefore belong to a request that has already ended.
    const int id = item.id;
    item.complete = complete;
    item.iRequester = iRequester;
    item.isPreloadAttach = isPreloadAttach;
    instances.waitLoadLists[loadPriority].Add(item);
    // Runs both steps for the whole queue of this priority, so older requests in it may be served,
    // and get their callbacks, here too.
    if (loadPriority >= LoadPriority::RenderSync) {
        UpdateLoad(loadPriority);
        UpdateCreateGo(loadPriority);
    }
    return id;
}

}    // namespace

// `instances` is defined above in the same file, so it is initialized before this reference is
// bound to it.
bool& SceneObjects::isUseBudgetLimit = instances.isUseBudgetLimit;

void SceneObjects::Describe() {
    Description<IRequester>("SceneObjects.IRequester");
    // Function pointers carry no default arguments, so those of the header are repeated here, with
    // their types. Keep both in step.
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
                    // Scripts get the two names as further results instead of through output
                    // parameters.
                    std::string abName, assetName;
                    const bool isFound = TryGetGoAbAssetName(sceneObject, abName, assetName);
                    return std::tuple(isFound, abName, assetName);
                })
        .Static("TryGetGoTemplate", TryGetGoTemplate);
}

void SceneObjects::Initialize() {
    constexpr LifeTime::Seconds seconds[] = {{240, 360, 600, 1200}, {180, 300, 600, 1200}, {60, 180, 300, 600}};
    // One row for each memory capacity. `memoryCapacity` must be set before this call, because the
    // row is copied once and not read again.
    instances.lifeTimes = seconds[static_cast<std::size_t>(WebGLMemory::memoryCapacity)];
    instances.goPoolRoot = &SceneObject::Create("WebGLGoPool");
    // The root has to outlive changes of scene, or the pooled copies below it would go with the
    // old scene.
    instances.goPoolRoot->isKeptAcrossScenes = true;
    instances.goPoolRoot->SetActive(false);
    instances.isInitialized = true;
}

void SceneObjects::Update() {
    // Cleanup comes before the delayed releases, so a copy released in this pass gets its cleanup
    // in a later one. Releases come before creation, so that copies without a cleanup can be
    // reused at once.
    UpdateCleanup();
    UpdateDelayDestroy();
    UpdateDestroy();
    // Copies made inside urgent requests since the last pass are also dropped from the count, and
    // don't reduce this pass's limit.
    instances.curTotalCreateCount = 0;
    // All priorities load before any creates, so a template that has just arrived can be copied in
    // the same pass.
    for (const LoadPriority priority : mostUrgentFirst) UpdateLoad(priority);
    for (const LoadPriority priority : mostUrgentFirst) UpdateCreateGo(priority);
}

void SceneObjects::OnGameStop() {
    // Comes first, so that code run by the destruction below can't make new requests.
    instances.isInitialized = false;
    // Iterations in progress may keep records alive, so remove them from their queues.
    instances.waitLoadLists.Clear();
    instances.waitCreateQueues.Clear();
    instances.existing.Clear();
    // The map is emptied before anything is destroyed, so a `Release` from a dying copy finds no
    // request. `dropped` keeps the records alive for the plain pointers in `goDic` and `goPool`
    // until those are cleared.
    const auto dropped = std::exchange(instances.goItemIdDic, {});
    for (const auto& [id, item] : dropped) {
        item->id = 0;
        Destroy(item->go);    // needed for objects that survive a change of scene
    }
    instances.goDic.clear();
    instances.goPool.clear();
    instances.delayDestroyList.clear();
    instances.waitCleanupList.clear();
    // Ids start again at 1, which is why the lists of ids above must be empty: an old entry would
    // otherwise hit a new request.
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

// Skips both queues and makes no callback. Null is returned if the template isn't available at
// once, or if the copy's own components release it while it is being cloned.
Ref<SceneObject> SceneObjects::TryGetOrCreate(const std::string& bundleName, const std::string& assetName, bool useGoPool,
                                              Transform* parent) {
    if (!instances.isInitialized) return nullptr;
    const Ref<SceneObject> source =
        TemplatePools::Instance().TryGetOrLoadTemplate(bundleName, assetName, LoadPriority::LogicSync, false);
    if (!source) return nullptr;
    const GoItemRef item = MakeGoItem(bundleName, assetName, useGoPool, LoadPriority::LogicSync, parent).shared_from_this();
    // Brings the record by hand to the point that a queued request has reached when its turn for a
    // copy comes.
    item->asset = source;
    item->step = GoItem::Step::Loaded;
    item->state = GoState::Creating;
    if (!TryGetGoInPool(*item)) CreateGo(*item);
    return item->go;
}
Ref<SceneObject> SceneObjects::TryGetOrCreateInId(int bundleNameId, int assetNameId, bool useGoPool, Transform* parent) {
    return TryGetOrCreate(StringPool::IdToLuaString(bundleNameId), StringPool::IdToLuaString(assetNameId), useGoPool, parent);
}

void SceneObjects::Release(int goItemId, const CleanupCallback& cleanup, bool isDelayDestroy) {
    const GoItemRef item = FindGoItem(goItemId);
    // Pooled copies can still be found by their old id, so a repeated release must stop here or
    // the copy would enter the pool twice.
    if (!item || item->state == GoState::CreatedButInPool) return;
    // There is no copy yet, so this cancels the request. `UpdateLoad` and `UpdateCreateGo` skip it
    // by its id of 0.
    if (item->state != GoState::Created) {
        Forget(*item);
        return;
    }
    // The copy can exist before its callback has run, for example if the callback of another
    // request in the same pass releases it.
    item->complete = nullptr;
    // A release without a cleanup doesn't erase one given by an earlier, delayed release.
    if (cleanup) item->cleanup = cleanup;
    if (isDelayDestroy)
        instances.delayDestroyList.push_back(goItemId);
    else
        InternalDestoryOrBackPool(*item);
}

bool SceneObjects::ReleaseInObj(Object* obj, const CleanupCallback& cleanup) {
    auto* go = As<SceneObject>(obj);
    // Outside a running game there are no records, so the object is destroyed directly and the
    // result is false.
    if (go && !instances.isInitialized) Destroy(go);
    const GoItem* item = FindGoItem(go);
    // `Release` may free the record, so afterwards `item` is only compared with null.
    if (item) Release(item->id, cleanup);
    return item != nullptr;
}

bool SceneObjects::TryGetGoAbAssetName(SceneObject* sceneObject, std::string& abName, std::string& assetName) {
    const GoItem* item = FindGoItem(sceneObject);
    abName = item ? item->bundleName : "";
    assetName = item ? item->assetName : "";
    return item != nullptr;
}

Ref<SceneObject> SceneObjects::TryGetGoTemplate(SceneObject* sceneObject) {
    const GoItem* item = FindGoItem(sceneObject);
    return item ? item->GetTemplate() : nullptr;
}

// `existing` holds a record from `HandOut` to `Forget`, which includes its time in the pool.
int SceneObjects::GetGoCount() { return instances.existing.Count(); }

int SceneObjects::GetGoCountInPool() {
    int count = 0;
    for (const auto& [source, pool] : instances.goPool) count += static_cast<int>(pool.size());
    return count;
}

int SceneObjects::GetGoMemPolicyCountInPool() {
    int count = 0;
    // `TryGetGoInPool` can leave an empty list behind, hence the check before `pool[0]`. The
    // copies in a list share one template, so the first one's policy stands for all.
    for (const auto& [source, pool] : instances.goPool)
        if (!pool.empty() && WebGLBaseRes::GetGoDestroyPolicy(pool[0]->bundleName, pool[0]->assetName) != GoDestroyPolicy::Normal)
            count += static_cast<int>(pool.size());
    return count;
}

int SceneObjects::GetWaitCreatCount() { return instances.waitCreateQueues.Count(); }

}    // namespace client
