#pragma once

#include <string>

#include "assets/delivery/LoadPriority.h"
#include "engine/base/Callback.h"
#include "engine/object/Object.h"

namespace client {

class WebGLAssetPools;

/// Loads assets of any type for scripts, by bundle and name:
///     local id = AssetLoadPools.LoadAsset("uis/icons", "sword.png", "Texture", function(id, texture) ... end,
///                                         LoadPriority.Normal, true)
///     AssetLoadPools.Release(id)
/// Each request gets one callback, unless it is released before: with the asset, or with null if loading failed. From
/// `RenderSync` up, the callback may be called inside the request. Main thread only.
class AssetLoadPools {
public:
    using CompleteCallback = Callback<void(int id, Object* asset)>;

    static void Describe();

    static void Initialize();
    static void Update();
    static void OnGameStop();

    /// Returns the id of the request, or 0 if it is refused; the callback then gets 0 and null.
    static int LoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                         const CompleteCallback& complete, LoadPriority loadPriority, bool isRetryDownloadAgain);
    /// Like `LoadAsset`, with ids from `StringPool::LuaStringToId`.
    static int LoadAssetInId(int bundleNameId, int assetNameId, const TypeInfo& type, const CompleteCallback& complete,
                             LoadPriority loadPriority, bool isRetryDownloadAgain);
    /// Like `LoadAssetInId`, but first loads the assets that a template's attach components need.
    static int LoadAssetAttachInId(int bundleNameId, int assetNameId, const TypeInfo& type, const CompleteCallback& complete,
                                   LoadPriority loadPriority, bool isRetryDownloadAgain);
    /// Returns the asset if it can be loaded at once, otherwise null.
    static Ref<Object> TryGetAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type);
    static Ref<Object> TryGetAssetInId(int bundleNameId, int assetNameId, const TypeInfo& type);

    /// Release each request once, failed ones too.
    static void Release(int assetItemId);
    static bool ReleaseInObj(Object* asset);

    /// Sets the pool for a type of assets. Other types get their own pool when first requested.
    static void AddBuiltinAssetPool(const TypeInfo& poolType, WebGLAssetPools& pools);

    static int GetAssetCount();    // assets requested and not released
};

}    // namespace client
