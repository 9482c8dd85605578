/*
 * Loads scenes from asset bundles and keeps those bundles until the scenes no longer need them.
 * Single scenes wait in a queue and load one at a time, while additive ones start at once.
 * `LoadSceneInSceneItem` requests the bundles, `OnBundle` counts them and opens the scene, and
 * `OnActive` or `Fail` reports the result. Callbacks hold weak pointers to the items, so they have
 * no effect on an item that has left the lists of `run`.
 */
#include "assets/pools/SceneLoads.h"

#include <algorithm>
#include <set>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "core/host/SystemInfos.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Describe.h"
#include "profiling/WebGLProfiles.h"
#include "render/kernel/SRPScheduler.h"

namespace client {

/// Only these lists own the items, so running loads end when the game stops.
struct SceneLoads::Run {
    bool isInitialized = false;
    std::deque<std::shared_ptr<SceneItem>> loadSingleModeQueue;    // the first one is being loaded
    std::vector<std::shared_ptr<SceneItem>> loadedSingleScenes;    // oldest first
    std::vector<std::shared_ptr<SceneItem>> additiveScenes;
    std::vector<std::shared_ptr<SceneItem>> leavingScenes;    // their objects are destroyed at the end of this frame
    std::int32_t totalLoadTimes = 0;
    std::int64_t totalLoadMeshSize = 0;
};
SceneLoads::Run SceneLoads::run;
// These refer to members of `run` itself. They stay valid after `OnGameStop`, which assigns new
// contents to the same object.
const std::int32_t& SceneLoads::totalLoadTimes = run.totalLoadTimes;
const std::int64_t& SceneLoads::totalLoadMeshSize = run.totalLoadMeshSize;

void SceneLoads::Describe() {
    Description<SceneLoads>("SceneLoads")
        .StaticOnly()
        .Static("Initialize", &SceneLoads::Initialize)
        .Static("OnGameStop", &SceneLoads::OnGameStop)
        .Static("Update", &SceneLoads::Update)
        .Static("UnloadScene", &SceneLoads::UnloadScene)
        .Static("LoadScene", &SceneLoads::LoadScene);
}

void SceneLoads::Initialize() { run.isInitialized = true; }
void SceneLoads::OnGameStop() { std::exchange(run, {}); }

void SceneLoads::UnloadScene(const std::string& engineSceneName) { Log::Error("UnloadScene 暂不支持 {0}", engineSceneName); }

// Loading, from the call to the callback.

void SceneLoads::LoadScene(const std::string& engineSceneBundleName, const std::string& engineSceneName,
                           SceneLoadMode loadSceneMode, const Callback<void(bool)>& loadComplete) {
    const auto item = std::make_shared<SceneItem>(SceneItem{engineSceneBundleName, engineSceneName, loadSceneMode, loadComplete});
    // Before `Initialize`, the request is refused and the callback runs inside this call.
    if (!run.isInitialized) return Complete(*item, false);
    if (loadSceneMode == SceneLoadMode::Additive) {
        run.additiveScenes.push_back(item);
        return LoadSceneInSceneItem(item);
    }
    run.loadSingleModeQueue.push_back(item);
    // With more than one in the queue, an earlier scene is still loading or has just failed. The
    // end of that one starts the next.
    if (run.loadSingleModeQueue.size() == 1) TryLoadNext();
}

void SceneLoads::TryLoadNext() {
    if (run.loadSingleModeQueue.empty()) return;
    const std::shared_ptr<SceneItem> item = run.loadSingleModeQueue.front();
    // The first one may have been started already: if the callback in `OnActive` requests a single
    // scene, `LoadScene` starts it, and the `TryLoadNext` that follows the callback must not start
    // it again.
    if (item->loadState != LoadState::None) return;
    TryUnloadLastLoadedSingleScenes();
    LoadSceneInSceneItem(item);
}

void SceneLoads::LoadSceneInSceneItem(const std::shared_ptr<SceneItem>& item) {
    std::vector<std::string> bundles = WebGLAssetBundleManifest::GetABDepList(item->engineSceneBundleName);
    bundles.insert(bundles.begin(), item->engineSceneBundleName);
    item->loadState = LoadState::Loading;
    // Holds the full number before the first request, so an early answer can't bring it to 0 too
    // soon. A scene bundle with two dependencies gives 3.
    item->waitCount = bundles.size();
    WebGLProfiles::OnLoadSceneBegin(item->engineSceneName);
    for (const std::string& name : bundles)
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [waiting = std::weak_ptr(item), name](AssetBundle* bundle, LoadResult result) {
                const bool ok = result == LoadResult::Succ && bundle;
                // If the item is gone, no list will release this bundle later, so it is released
                // here. A failed download leaves nothing to release.
                if (const auto loading = waiting.lock())
                    OnBundle(loading, name, ok);
                else if (ok)
                    WebGLBundleCache::ReleaseAssetBundle(name);
            },
            LoadPriority::WxSync, LoadRequester::Scene);
}

void SceneLoads::OnBundle(const std::shared_ptr<SceneItem>& item, const std::string& bundleName, bool ok) {
    // Puts the scene's own bundle first and the others in order of arrival: if A, the scene's
    // bundle and B arrive in this order, the list is the scene's bundle, A, B.
    if (ok)
        item->useAbNames.insert(bundleName == item->engineSceneBundleName ? item->useAbNames.begin() : item->useAbNames.end(),
                                bundleName);
    else
        item->hasFailed = true;
    // Waits for the remaining bundles even after a failure, so that `Fail` finds every bundle that
    // has arrived in `useAbNames` and releases it.
    if (--item->waitCount > 0) return;
    const Ref<AssetBundle> bundle = item->hasFailed ? nullptr : WebGLBundleCache::PeekAssetBundle(item->engineSceneBundleName);
    if (!bundle || !bundle->LoadScene(item->engineSceneName, item->loadSceneMode)) return Fail(item);
    // Not yet `LoadSuccAndActiving`: until `OnActive` has run, `ReleaseScene` and
    // `ReleaseEndedScenes` pass over the item.
    item->loadState = LoadState::LoadSucc;
    // The objects are created at the end of this frame.
    SRPScheduler::Instance().Delay([waiting = std::weak_ptr(item)] {
        if (const auto loaded = waiting.lock()) OnActive(loaded);
    });
}

static std::int64_t CalcMeshSize(const std::string& sceneName) {
    std::set<ObjectId> known;
    std::int64_t size = 0;
    for (const Ref<SceneObject>& root : Scene::FindRootsOf(sceneName))
        if (root)
            for (const MeshFilter* filter : root->GetComponentsInChildren<MeshFilter>(true))
                if (filter->mesh && known.insert(filter->mesh->GetId()).second) size += WebGLMemory::CalcMeshSize(*filter->mesh);
    return size;
}

void SceneLoads::OnActive(const std::shared_ptr<SceneItem>& item) {
    const bool isSingle = item->loadSceneMode == SceneLoadMode::Single;
    if (isSingle) {
        // The item is the first in the queue, as only the first is ever started. It must leave
        // before the callback, or a scene requested there would find the queue occupied and not
        // start at once.
        run.loadSingleModeQueue.pop_front();
        run.loadedSingleScenes.push_back(item);
    }
    ++run.totalLoadTimes;
    run.totalLoadMeshSize += CalcMeshSize(item->engineSceneName);
    WebGLProfiles::OnLoadSceneEnd(item->engineSceneName);
    item->loadState = LoadState::LoadSuccAndActiving;
    if (WebGLMemory::memoryCapacity == MemoryCapacity::Low) TryUnloadFalseAllAb(*item);
    Complete(*item, true);
    if (isSingle) TryLoadNext();
}

void SceneLoads::Fail(const std::shared_ptr<SceneItem>& item) {
    item->loadState = LoadState::LoadFail;
    ReleaseBundles(*item);
    Log::Error("[SceneLoads] LoadSceneInSceneItem Fail, {0}, {1}, {2}", item->engineSceneBundleName, item->engineSceneName,
               EnumOf<SceneLoadMode>().NameOf(static_cast<int>(item->loadSceneMode)));
    // Concerns additive scenes only. A failed single scene stays first in the queue during the
    // callback, so a new request made there lines up behind it instead of starting inside this
    // call.
    std::erase(run.additiveScenes, item);
    Complete(*item, false);
    // Start the next one later. A caller that retries in its callback would otherwise never return.
    SRPScheduler::Instance().Delay([waiting = std::weak_ptr(item)] {
        const auto failed = waiting.lock();
        if (failed && std::erase(run.loadSingleModeQueue, failed) > 0) TryLoadNext();
    });
}

void SceneLoads::Complete(const SceneItem& item, bool ok) {
    Guarded("Scene callback", [&] { item.loadComplete(ok); });
}

// The bundles of loaded scenes.

void SceneLoads::TryUnloadLastLoadedSingleScenes() {
    if (!SystemInfos::s_isAssetBundle) return;
    const MemoryCapacity capacity = WebGLMemory::memoryCapacity;
    // The number of older single scenes whose bundles stay loaded, so that going back to them
    // needs less loading.
    const int kept = capacity == MemoryCapacity::Big ? 10 : capacity == MemoryCapacity::Normal ? 3 : 0;
    int tooMany = static_cast<int>(run.loadedSingleScenes.size()) - kept;
    std::erase_if(run.loadedSingleScenes, [&](const std::shared_ptr<SceneItem>& item) {
        constexpr const char* emptyScene = "empytscene";    // the games' name for it
        // With normal memory and five scenes, `tooMany` is 2: the two oldest go and three stay.
        // With two scenes it is -1 and both stay. The empty scene goes in any case, and because
        // its name is tested first, it does not use up the count.
        if (item->engineSceneName != emptyScene && tooMany-- <= 0) return false;
        ReleaseBundles(*item);
        return true;
    });
}

void SceneLoads::ReleaseBundles(SceneItem& item) {
    // Empties the list before releasing, so that each name is released once even if this is called
    // again for the same item.
    for (const std::string& name : std::exchange(item.useAbNames, {})) WebGLBundleCache::ReleaseAssetBundle(name);
}

void SceneLoads::ReleaseScene(const std::string& engineSceneBundleName) {
    std::erase_if(run.additiveScenes, [&](const std::shared_ptr<SceneItem>& item) {
        // An additive scene that is still loading is left alone.
        if (item->engineSceneBundleName != engineSceneBundleName || item->loadState != LoadState::LoadSuccAndActiving)
            return false;
        if (Scene::UnloadAfterFrame(item->engineSceneName))
            for (const Ref<SceneObject>& root : Scene::FindRootsOf(item->engineSceneName))
                if (root && !root->isKeptAcrossScenes) root->SetActive(false);    // so that it does nothing more in this frame
        // The objects live until the end of the frame and may still need their bundles, so the
        // item is kept here instead of being released now.
        run.leavingScenes.push_back(item);
        return true;
    });
    if (!run.leavingScenes.empty())
        SRPScheduler::Instance().Delay([] {    // after its objects have been destroyed
            // Takes all waiting items at once. If `ReleaseScene` was called twice before this
            // runs, the first of the two delayed calls releases everything and the second finds an
            // empty list.
            for (const std::shared_ptr<SceneItem>& item : std::exchange(run.leavingScenes, {})) ReleaseBundles(*item);
        });
    std::erase_if(run.loadedSingleScenes, [&](const std::shared_ptr<SceneItem>& item) {
        // A single scene that is still loaded keeps its bundles; only those kept from earlier
        // scenes are given up.
        if (item->engineSceneBundleName != engineSceneBundleName || Scene::IsLoaded(item->engineSceneName)) return false;
        ReleaseBundles(*item);
        return true;
    });
}

void SceneLoads::TryUnloadFalseAllAb(SceneItem& item) {
    // Goes from the back to the front, so that erasing an entry does not move those still to be
    // visited: after entry 2 of 4 is erased, entries 1 and 0 are where they were. An empty list
    // ends the loop at once.
    for (std::size_t i = item.useAbNames.size(); i-- > 0;)
        if (WebGLBundleCache::TryAssetBundleUnloadFalse(item.useAbNames[i]))
            item.useAbNames.erase(item.useAbNames.begin() + static_cast<std::ptrdiff_t>(i));
}

/// Additive scenes end when another scene replaces all. Assets still used elsewhere stay loaded.
void SceneLoads::ReleaseEndedScenes() {
    std::erase_if(run.additiveScenes, [](const std::shared_ptr<SceneItem>& item) {
        // The state is tested first because a scene that is still loading is not loaded in the
        // engine either, and would be taken for one that has ended.
        if (item->loadState != LoadState::LoadSuccAndActiving || Scene::IsLoaded(item->engineSceneName)) return false;
        TryUnloadFalseAllAb(*item);
        ReleaseBundles(*item);
        return true;
    });
}

void SceneLoads::Update() {
    ReleaseEndedScenes();
    if (WebGLMemory::memoryCapacity != MemoryCapacity::Low) return;
    // Repeated on each update with low memory, for the bundles that could not be unloaded in
    // `OnActive` or in earlier passes.
    for (const std::shared_ptr<SceneItem>& item : run.loadedSingleScenes) TryUnloadFalseAllAb(*item);
}

}    // namespace client
