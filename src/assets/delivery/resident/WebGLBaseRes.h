#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/base/Callback.h"
#include "engine/object/SceneObject.h"

namespace client {

/// The rules of the content's authors. A name is that of a bundle or of an asset; the first list that has it wins.
class WebGLBaseResSetting final : public Object {
public:
    static void Describe();

    std::vector<std::string> cacheAbNames;    // bundles that stay loaded
    std::vector<std::string> unloadInMemWarmNames, unloadInMemDangerousNames, notUnloadNames;
    std::vector<std::string> destoryInMemWarmNames, destoryInMemDangerousNames, notDestoryNames;
    std::vector<std::string> notDestoryTemplateAndAttach;    // templates that stay, with what they show
    /// "bundle,asset" for every player, or "1_0,bundle,asset" for those of profession 1 and sex 0.
    std::vector<std::string> enterBornScenePreloadAsset;
};

/// Says which resources stay, and which go only when memory is short. Without rules all may go.
class WebGLBaseRes {
public:
    using PolicyListener = Callback<void(const std::string& bundleName, const std::string& assetName, AssetUnloadPolicy policy)>;

    struct PreloadAssetItem {
        int prof = -1, sex = -1;    // -1: all
        std::string bundleName, assetName;
    };

    /// Null: no rules.
    static void Initialize(const WebGLBaseResSetting* setting);
    /// Forgets rules and listeners.
    static void Dispose();

    static bool IsHoldCacheAb(const std::string& abName);
    // What is said of the bundle counts before what is said of the asset.
    static AssetUnloadPolicy GetAssetUnloadPolicy(const std::string& abName, const std::string& assetName);
    static GoDestroyPolicy GetGoDestroyPolicy(const std::string& abName, const std::string& assetName);

    /// Called when the policy of an asset changes that may be loaded by now.
    static void SetAssetPolicyChangeAction(const PolicyListener& action);
    static void NotifyAssetChangePolicy(const std::string& abName, const std::string& assetName, AssetUnloadPolicy policy);

    /// Keeps a template from now on, with the assets that its attaches show.
    static void SetDonotDestroyGoAndAttach(const std::string& abName, const std::string& assetName);
    /// A template has been loaded; if it is one that was to be kept, this does it.
    static void TryChangeDestroyPolicy(const std::string& assetName, SceneObject& loadedTemplate);

    /// Picks what a new player's first scene shows. The first call counts.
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
