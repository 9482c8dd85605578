/*
 * Keeps tables that map bundle or asset names to unload and destroy policies, and answers lookups
 * from them. `Initialize` fills the tables from the authors' lists. Later,
 * `SetDonotDestroyGoAndAttach` and `TryChangeDestroyPolicy` add entries while the game runs,
 * whether the request or the loading of the template comes first. Changes made that way are also
 * sent to the registered listeners, which would not learn of them otherwise. The same state holds
 * the list of assets to preload for a new player's first scene.
 */
#include "assets/delivery/resident/WebGLBaseRes.h"

#include <unordered_set>

#include "assets/delivery/resident/AttachAssets.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/animation/AnimationClip.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"

namespace client {

/// State that ends with the game.
struct WebGLBaseRes::Run {
    std::unordered_set<std::string> cacheAbNameSet;
    std::unordered_map<std::string, AssetUnloadPolicy> assetUnloadPolicyDic;
    std::unordered_map<std::string, GoDestroyPolicy> goDestroyPolicyDic;
    std::unordered_map<std::string, bool> donotDestroyGoAndAttachDic;    // by template; true once applied
    // Raw entries, parsed by `TryAddBornScenePreloadAsset` once the profession and sex are known.
    std::vector<std::string> enterBornScenePreloadAsset;
    std::vector<PreloadAssetItem> enterScenePreloadAssets;
    std::vector<PolicyListener> changeAssetPolicyActions;
};

WebGLBaseRes::Run WebGLBaseRes::run;
// Bound once to the member inside `run`. It stays valid because `Initialize` and `Dispose` assign
// to `run` in place instead of creating another object.
const std::vector<WebGLBaseRes::PreloadAssetItem>& WebGLBaseRes::enterScenePreloadAssets = run.enterScenePreloadAssets;

void WebGLBaseResSetting::Describe() {
    Description<WebGLBaseResSetting>("WebGLBaseResSetting")
        .Base<Object>()
        .Stored("cacheAbNames", &WebGLBaseResSetting::cacheAbNames)
        .Stored("unloadInMemWarmNames", &WebGLBaseResSetting::unloadInMemWarmNames)
        .Stored("unloadInMemDangerousNames", &WebGLBaseResSetting::unloadInMemDangerousNames)
        .Stored("notUnloadNames", &WebGLBaseResSetting::notUnloadNames)
        .Stored("destoryInMemWarmNames", &WebGLBaseResSetting::destoryInMemWarmNames)
        .Stored("destoryInMemDangerousNames", &WebGLBaseResSetting::destoryInMemDangerousNames)
        .Stored("notDestoryNames", &WebGLBaseResSetting::notDestoryNames)
        .Stored("notDestoryTemplateAndAttach", &WebGLBaseResSetting::notDestoryTemplateAndAttach)
        .Stored("enterBornScenePreloadAsset", &WebGLBaseResSetting::enterBornScenePreloadAsset);
}

void WebGLBaseRes::Initialize(const WebGLBaseResSetting* setting) {
    // Keep the listeners, because pools are initialised before the rules are loaded.
    run = {.changeAssetPolicyActions = std::move(run.changeAssetPolicyActions)};
    // Without settings the tables stay empty, so lookups give `Normal` and no bundle is held.
    if (!setting) return;
    const auto add = [](auto& policies, const std::vector<std::string>& names, auto policy) {
        for (const std::string& name : names) policies.emplace(name, policy);    // keeps the first policy of a name
    };
    run.cacheAbNameSet = {setting->cacheAbNames.begin(), setting->cacheAbNames.end()};
    // The order of these calls decides conflicts. A name in both the warm and the not-unload list
    // gets `UnloadInMemWarm`, because the later `emplace` leaves the existing entry alone.
    add(run.assetUnloadPolicyDic, setting->unloadInMemWarmNames, AssetUnloadPolicy::UnloadInMemWarm);
    add(run.assetUnloadPolicyDic, setting->unloadInMemDangerousNames, AssetUnloadPolicy::UnloadInMemDangerous);
    add(run.assetUnloadPolicyDic, setting->notUnloadNames, AssetUnloadPolicy::NotUnload);
    add(run.goDestroyPolicyDic, setting->destoryInMemWarmNames, GoDestroyPolicy::DestroyInMemWarm);
    add(run.goDestroyPolicyDic, setting->destoryInMemDangerousNames, GoDestroyPolicy::DestroyInMemDangerous);
    add(run.goDestroyPolicyDic, setting->notDestoryNames, GoDestroyPolicy::NotDestroy);
    // `false` means requested but not applied: the attached assets can only be found once the
    // template is loaded.
    add(run.donotDestroyGoAndAttachDic, setting->notDestoryTemplateAndAttach, false);
    run.enterBornScenePreloadAsset = setting->enterBornScenePreloadAsset;
}

void WebGLBaseRes::Dispose() { run = {}; }

bool WebGLBaseRes::IsHoldCacheAb(const std::string& abName) { return run.cacheAbNameSet.contains(abName); }
void WebGLBaseRes::SetAssetPolicyChangeAction(const PolicyListener& action) { run.changeAssetPolicyActions.push_back(action); }

template <class Policy>
Policy WebGLBaseRes::Find(const std::unordered_map<std::string, Policy>& policies, const std::string& abName,
                          const std::string& assetName) {
    // If the bundle "a" has the warm policy and the asset "b" in it has `NotUnload`, the result is
    // the warm policy, because the asset name is only tried when the bundle has no entry.
    auto found = policies.find(abName);
    if (found == policies.end()) found = policies.find(assetName);
    return found == policies.end() ? Policy::Normal : found->second;
}

AssetUnloadPolicy WebGLBaseRes::GetAssetUnloadPolicy(const std::string& abName, const std::string& assetName) {
    return Find(run.assetUnloadPolicyDic, abName, assetName);
}
GoDestroyPolicy WebGLBaseRes::GetGoDestroyPolicy(const std::string& abName, const std::string& assetName) {
    return Find(run.goDestroyPolicyDic, abName, assetName);
}

void WebGLBaseRes::NotifyAssetChangePolicy(const std::string& abName, const std::string& assetName, AssetUnloadPolicy policy) {
    // Iterates over a copy, so a listener may register another one or call `Dispose` without
    // invalidating the loop.
    const std::vector<PolicyListener> listeners = run.changeAssetPolicyActions;
    for (const PolicyListener& listener : listeners) listener(abName, assetName, policy);
}

// ---- Templates that are never destroyed --------------------------------------------------------------------------

void WebGLBaseRes::SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName) {
    // A name that is already known, also from the authors' list, stops here without a second
    // notification. The entry must exist before `TryChangeDestroyPolicy` is called, which looks it
    // up. If the template is not loaded yet, the entry stays `false` until the call made after
    // loading.
    if (!run.donotDestroyGoAndAttachDic.emplace(assetName, false).second) return;
    if (const Ref<SceneObject> loaded = TemplatePools::Instance().DetectionTemplate(abName, assetName))
        TryChangeDestroyPolicy(assetName, *loaded);
    NotifyAssetChangePolicy(abName, assetName, AssetUnloadPolicy::NotUnload);
}

void WebGLBaseRes::TryChangeDestroyPolicy(const std::string& assetName, SceneObject& loadedTemplate) {
    const auto wanted = run.donotDestroyGoAndAttachDic.find(assetName);
    // `std::exchange` marks the entry as applied while testing it, so loading the same template
    // again does not repeat the walk and the notifications.
    if (wanted == run.donotDestroyGoAndAttachDic.end() || std::exchange(wanted->second, true)) return;
    run.goDestroyPolicyDic.emplace(assetName, GoDestroyPolicy::NotDestroy);
    for (const AttachAsset& asset : FindAttachAssets(loadedTemplate)) {
        if (asset.type == &TypeOf<AnimationClip>()) continue;    // clips are small
        // Stored under the asset name alone, so `Find` reaches it only when the asset's bundle has
        // no rule of its own.
        run.assetUnloadPolicyDic.emplace(asset.assetName, AssetUnloadPolicy::NotUnload);
        NotifyAssetChangePolicy(asset.bundleName, asset.assetName, AssetUnloadPolicy::NotUnload);
    }
}

// ---- The first scene of a new player -----------------------------------------------------------------------------

void WebGLBaseRes::TryAddBornScenePreloadAsset(int roleProf, int roleSex) {
    // A call that matched no entry leaves the list empty, so a later call can still fill it.
    if (!run.enterScenePreloadAssets.empty()) return;
    const std::string role = Format("{0}_{1}", roleProf, roleSex);
    for (const std::string& entry : run.enterBornScenePreloadAsset) {
        // For profession 1 and sex 0, `role` is "1_0". Then "1_0,b,a" adds asset "a" of bundle
        // "b", "2_0,b,a" is skipped, and "b,a" is added with -1 for both. Entries with another
        // number of parts are ignored.
        const std::vector<std::string> parts = Split(entry, ',');
        if (parts.size() == 2) run.enterScenePreloadAssets.push_back({-1, -1, parts[0], parts[1]});
        if (parts.size() == 3 && parts[0] == role) run.enterScenePreloadAssets.push_back({roleProf, roleSex, parts[1], parts[2]});
    }
}

}    // namespace client
