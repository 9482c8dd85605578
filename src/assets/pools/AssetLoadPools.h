#pragma once

#include <string>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/Callback.h"
#include "engine/object/Object.h"

namespace client {

class WebGLAssetPools;

/// Assets of any kind for scripts, by bundle and name:
///     local id = AssetLoadPools.LoadAsset("uis/icons", "sword.png", "Texture", function(id, texture) ... end,
///                                         LoadPriority.Normal, true)
///     AssetLoadPools.Release(id)
/// Each request gets one call, unless it is released before: with the asset, or with nothing when it failed. From
/// `RenderSync` on it may come inside the request. Main thread only.
class AssetLoadPools {
public:
    using CompleteCallback = Callback<void(int id, Object* asset)>;

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();

    /// The id of the request. 0 when it is refused; the callback then gets 0 and nothing.
    static int LoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                         const CompleteCallback& complete, LoadPriority loadPriority, bool isRetryDownloadAgain);
    /// The same with numbers of the string pool.
    static int LoadAssetInId(int bundleNameId, int assetNameId, const TypeInfo& type, const CompleteCallback& complete,
                             LoadPriority loadPriority, bool isRetryDownloadAgain);
    /// The same; the assets that a template's components will fetch are loaded first.
    static int LoadAssetAttachInId(int bundleNameId, int assetNameId, const TypeInfo& type, const CompleteCallback& complete,
                                   LoadPriority loadPriority, bool isRetryDownloadAgain);
    /// At once or not at all.
    static Ref<Object> TryGetAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type);
    static Ref<Object> TryGetAssetInId(int bundleNameId, int assetNameId, const TypeInfo& type);

    /// Each request is released once, a failed one too.
    static void Release(int assetItemId);
    static bool ReleaseInObj(Object* asset);

    /// The pool that serves a kind of assets. Other kinds get one of their own when first asked for.
    static void AddBuiltinAssetPool(const TypeInfo& poolType, WebGLAssetPools& pools);

    static int GetAssetCount();    // assets asked for and not released
};

}    // namespace client
