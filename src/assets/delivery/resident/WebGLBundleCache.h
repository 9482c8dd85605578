#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The loaded bundles, by name. Who loads one puts it in; who uses one takes a reference and gives it back:
///     if (const Ref<AssetBundle> bundle = WebGLBundleCache::GetAssetBundle(name)) {
///         ...
///         WebGLBundleCache::ReleaseAssetBundle(name);
///     }
/// With its last reference a bundle is unloaded, its objects too. Log lines with "BigBug" tell of somebody who gave back
/// too much, or too little. Main thread only.
class WebGLBundleCache {
public:
    static void Describe();

    static void Initialize();
    /// Gives back what has become due.
    static void Update();
    static void OnGameStop();

    /// Takes no reference.
    static void CacheAssetBundle(const std::string& bundleName, const Ref<AssetBundle>& assetBundle, std::int32_t size);
    /// Takes a reference when it answers a bundle.
    static Ref<AssetBundle> GetAssetBundle(const std::string& bundleName);
    static Ref<AssetBundle> PeekAssetBundle(const std::string& bundleName);
    static bool IsExistsBundle(const std::string& bundleName) { return static_cast<bool>(PeekAssetBundle(bundleName)); }
    static bool IsBundleDontDestory(const std::string& bundleName);

    static void ReleaseAssetBundle(const std::string& bundleName);
    /// Gives a reference back but never unloads.
    static void TryDecAssetBundleRef(const std::string& bundleName);
    /// For who has loaded all that he wanted: frees the file and keeps the objects. False when others hold the bundle too.
    static bool TryAssetBundleUnloadFalse(const std::string& bundleName);
    /// After `cacheTime` seconds gives back the caller's reference. With `isOnlyTryUnloadTrue` no reference changes hands:
    /// the bundle is unloaded when a single one is left by then.
    static void DelayReleaseAssetBundle(const std::string& bundleName, float cacheTime, bool isOnlyTryUnloadTrue);

    /// `WebGLBaseRes` has got its rules: some bundles stay until the game stops.
    static void OnBaseResInitialize();

    // Statistics: number, and bytes.
    static const std::int32_t& totalAbCount;
    static const std::int64_t& totalABMemSize;
    static const std::int64_t& totalDelayUnloadAbMemSize;    // of those that wait for their release
    static const std::int64_t& totalABSizeInMemPolicy;       // of those that stay

private:
    enum class AssetBundleState { None, Loaded, LoadedAndDontDestroy };
    struct AssetBundleItem {
        Ref<AssetBundle> assetBundle;
        AssetBundleState bundleState = AssetBundleState::None;
        std::int32_t size = 0;
        std::int32_t refCount = 0;
    };
    struct DelayReleaseItem {
        std::string bundleName;
        float unloadTime;    // frame time
        std::int32_t size;
        bool isOnlyTryUnloadTrue;
    };
    using Bundles = std::unordered_map<std::string, AssetBundleItem>;

    static void Hold(AssetBundleItem& item);
    static void InternalUnloadAB(Bundles::iterator bundle, bool unloadAllLoadedObjects);

    struct Run;
    static Run run;
};

}    // namespace client
