#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace client {

/// Rules of the authors for keeping content in memory. A name is that of a bundle or an asset; the first list that contains it
/// counts.
class WebGLBaseResSetting final : public Object {
public:
    static void Describe();

    std::vector<std::string> cacheAbNames;    // bundles that are never unloaded
    std::vector<std::string> unloadInMemWarmNames, unloadInMemDangerousNames, notUnloadNames;
    std::vector<std::string> destoryInMemWarmNames, destoryInMemDangerousNames, notDestoryNames;
    std::vector<std::string> notDestoryTemplateAndAttach;    // templates that are never destroyed, with the assets that they show
    /// "bundle,asset" for every player, or "1_0,bundle,asset" for those of profession 1 and sex 0.
    std::vector<std::string> enterBornScenePreloadAsset;
};

/// Tells which resources are never unloaded, and which only when memory is short. Without rules, all may be unloaded.
class WebGLBaseRes {
public:
    using PolicyListener = Callback<void(const std::string& bundleName, const std::string& assetName, AssetUnloadPolicy policy)>;

    struct PreloadAssetItem {
        int prof = -1, sex = -1;    // -1: all
        std::string bundleName, assetName;
    };

    /// Null means no rules.
    static void Initialize(const WebGLBaseResSetting* setting);
    /// Removes rules and listeners.
    static void Dispose();

    static bool IsHoldCacheAb(const std::string& abName);
    // A rule for the bundle takes precedence over one for the asset.
    static AssetUnloadPolicy GetAssetUnloadPolicy(const std::string& abName, const std::string& assetName);
    static GoDestroyPolicy GetGoDestroyPolicy(const std::string& abName, const std::string& assetName);

    /// Adds a callback for changes of an asset's policy. The asset may already be loaded.
    static void SetAssetPolicyChangeAction(const PolicyListener& action);
    static void NotifyAssetChangePolicy(const std::string& abName, const std::string& assetName, AssetUnloadPolicy policy);

    /// Never destroys this template from now on, nor the assets that it shows through its attach components.
    static void SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName);
    /// Call it when a template has been loaded. Applies `SetDonotDestroyGoAndAttach` if that was requested for it.
    static void TryChangeDestroyPolicy(const std::string& assetName, SceneObject& loadedTemplate);

    /// Selects the assets that the first scene of a new player shows. Only the first call has an effect.
    static void TryAddBornScenePreloadAsset(int roleProf, int roleSex);
    static const std::vector<PreloadAssetItem>& enterScenePreloadAssets;

private:
    template <class Policy>
    static Policy Find(const std::unordered_map<std::string, Policy>& policies, const std::string& abName,
                       const std::string& assetName);

    struct Run;
    static Run run;
};

}    // namespace client
