#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Client.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// The loaded bundles, by name. Loaders add them with `CacheAssetBundle`. Users take a reference and release it:
///     if (const Ref<AssetBundle> bundle = WebGLBundleCache::GetAssetBundle(name)) {
///         ...
///         WebGLBundleCache::ReleaseAssetBundle(name);
///     }
/// Releasing the last reference unloads the bundle with its objects. Log lines with "BigBug" report a caller that has released
/// too often, or not often enough. Main thread only.
class WebGLBundleCache {
public:
    static void Describe();

    static void Initialize();
    /// Releases the references whose delay has ended.
    static void Update();
    static void OnGameStop();

    /// Adds a bundle without taking a reference.
    static void CacheAssetBundle(const std::string& bundleName, const Ref<AssetBundle>& assetBundle, std::int32_t size);
    /// Returns the bundle and adds a reference to it, or returns null.
    static Ref<AssetBundle> GetAssetBundle(const std::string& bundleName);
    static Ref<AssetBundle> PeekAssetBundle(const std::string& bundleName);
    static bool IsExistsBundle(const std::string& bundleName) { return static_cast<bool>(PeekAssetBundle(bundleName)); }
    static bool IsBundleDontDestory(const std::string& bundleName);

    static void ReleaseAssetBundle(const std::string& bundleName);
    /// Releases a reference, but never unloads the bundle.
    static void TryDecAssetBundleRef(const std::string& bundleName);
    /// Frees the file but keeps the loaded objects, for a caller that has loaded all it needs. Returns false if others hold the
    /// bundle, too.
    static bool TryAssetBundleUnloadFalse(const std::string& bundleName);
    /// Releases the caller's reference after `cacheTime` seconds. With `isOnlyTryUnloadTrue`, it instead unloads the bundle if
    /// only one reference is left then.
    static void DelayReleaseAssetBundle(const std::string& bundleName, float cacheTime, bool isOnlyTryUnloadTrue);

    /// Call it when `WebGLBaseRes` has its rules: some bundles then stay loaded until the game stops.
    static void OnBaseResInitialize();

    // Statistics: number, and bytes.
    static const std::int32_t& totalAbCount;
    static const std::int64_t& totalABMemSize;
    static const std::int64_t& totalDelayUnloadAbMemSize;    // of the bundles in delayed release
    static const std::int64_t& totalABSizeInMemPolicy;       // of the bundles that stay loaded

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
        float unloadTime;    // in seconds, by the frame's clock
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
