#include "assets/delivery/resident/WebGLBaseRes.h"

#include "assets/delivery/resident/AttachAssets.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/animation/AnimationClip.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"

namespace client {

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
    ForgetRules();
    if (!setting) return;
    const auto add = [](auto& policies, const std::vector<std::string>& names, auto policy) {
        for (const std::string& name : names) policies.emplace(name, policy);    // the first list that has it wins
    };
    cacheAbNameSet = {setting->cacheAbNames.begin(), setting->cacheAbNames.end()};
    add(assetUnloadPolicyDic, setting->unloadInMemWarmNames, AssetUnloadPolicy::UnloadInMemWarm);
    add(assetUnloadPolicyDic, setting->unloadInMemDangerousNames, AssetUnloadPolicy::UnloadInMemDangerous);
    add(assetUnloadPolicyDic, setting->notUnloadNames, AssetUnloadPolicy::NotUnload);
    add(goDestroyPolicyDic, setting->destoryInMemWarmNames, GoDestroyPolicy::DestroyInMemWarm);
    add(goDestroyPolicyDic, setting->destoryInMemDangerousNames, GoDestroyPolicy::DestroyInMemDangerous);
    add(goDestroyPolicyDic, setting->notDestoryNames, GoDestroyPolicy::NotDestroy);
    add(donotDestroyGoAndAttachDic, setting->notDestoryTemplateAndAttach, false);
    enterBornScenePreloadAsset = setting->enterBornScenePreloadAsset;
}

void WebGLBaseRes::ForgetRules() {
    cacheAbNameSet.clear();
    assetUnloadPolicyDic.clear();
    goDestroyPolicyDic.clear();
    donotDestroyGoAndAttachDic.clear();
    enterBornScenePreloadAsset.clear();
    enterScenePreloadAssets.clear();
}

void WebGLBaseRes::Dispose() {
    ForgetRules();
    changeAssetPolicyActions.clear();
}

template <class Policy>
Policy WebGLBaseRes::Find(const std::unordered_map<std::string, Policy>& policies, const std::string& abName,
                          const std::string& assetName) {
    auto found = policies.find(abName);
    if (found == policies.end()) found = policies.find(assetName);
    return found == policies.end() ? Policy::Normal : found->second;
}

AssetUnloadPolicy WebGLBaseRes::GetAssetUnloadPolicy(const std::string& abName, const std::string& assetName) {
    return Find(assetUnloadPolicyDic, abName, assetName);
}
GoDestroyPolicy WebGLBaseRes::GetGoDestroyPolicy(const std::string& abName, const std::string& assetName) {
    return Find(goDestroyPolicyDic, abName, assetName);
}

void WebGLBaseRes::NotifyAssetChangePolicy(const std::string& abName, const std::string& assetName, AssetUnloadPolicy policy) {
    const std::vector<PolicyListener> listeners = changeAssetPolicyActions;
    for (const PolicyListener& listener : listeners) listener(abName, assetName, policy);
}

// ---- Templates that stay -----------------------------------------------------------------------------------------

void WebGLBaseRes::SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName) {
    if (!donotDestroyGoAndAttachDic.emplace(assetName, false).second) return;
    if (const Ref<SceneObject> loaded = TemplatePools::Instance().DetectionTemplate(abName, assetName))
        TryChangeDestroyPolicy(assetName, *loaded);
    NotifyAssetChangePolicy(abName, assetName, AssetUnloadPolicy::NotUnload);
}

void WebGLBaseRes::TryChangeDestroyPolicy(const std::string& assetName, SceneObject& loadedTemplate) {
    const auto wanted = donotDestroyGoAndAttachDic.find(assetName);
    if (wanted == donotDestroyGoAndAttachDic.end() || std::exchange(wanted->second, true)) return;
    goDestroyPolicyDic.emplace(assetName, GoDestroyPolicy::NotDestroy);
    for (const AttachAsset& asset : FindAttachAssets(loadedTemplate)) {
        if (asset.type == &TypeOf<AnimationClip>()) continue;    // clips are small
        assetUnloadPolicyDic.emplace(asset.assetName, AssetUnloadPolicy::NotUnload);
        NotifyAssetChangePolicy(asset.bundleName, asset.assetName, AssetUnloadPolicy::NotUnload);
    }
}

// ---- The first scene of a new player -----------------------------------------------------------------------------

void WebGLBaseRes::TryAddBornScenePreloadAsset(int roleProf, int roleSex) {
    if (!enterScenePreloadAssets.empty()) return;
    const std::string role = Format("{0}_{1}", roleProf, roleSex);
    for (const std::string& entry : enterBornScenePreloadAsset) {
        const std::vector<std::string> parts = Split(entry, ',');
        if (parts.size() == 2) enterScenePreloadAssets.push_back({-1, -1, parts[0], parts[1]});
        if (parts.size() == 3 && parts[0] == role) enterScenePreloadAssets.push_back({roleProf, roleSex, parts[1], parts[2]});
    }
}

}    // namespace client
