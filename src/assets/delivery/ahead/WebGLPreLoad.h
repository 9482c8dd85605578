#pragma once

#include <memory>
#include <string>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/resident/AttachAssets.h"
#include "engine/base/Callback.h"

namespace client {

/// Loads assets before anybody asks for them, and keeps them for some seconds, so that they are there when needed.
class WebGLPreLoad {
public:
    static void Initialize();
    static void Update();
    /// Forgets everything; no callback comes any more.
    static void OnGameStop();

    /// The callback comes when all has arrived or failed, maybe inside the call. With `isIncludeAttachAssets` what a template
    /// shows through its attaches is loaded too. The time counts from the arrival of the asset.
    static void LoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                          const Callback<void()>& loadComplete, LoadPriority loadPriority, int keepAliveTime,
                          bool isIncludeAttachAssets);
    /// Only what a template shows that is already there.
    static void LoadAttachAsset(const Ref<SceneObject>& loadedTemplate, const Callback<void()>& loadComplete,
                                LoadPriority loadPriority, int keepAliveTime);

private:
    struct PreloadItem {
        std::vector<int> assetIds;    // to give back
        std::size_t waitCount = 0;    // assets that have yet to arrive
        float releaseTime = 0;
        Callback<void()> loadComplete;
    };
    using ItemRef = std::shared_ptr<PreloadItem>;

    static ItemRef Add(const Callback<void()>& loadComplete, int keepAliveTime);
    static void InternalLoadAttachAsset(const ItemRef& item, SceneObject* loadedTemplate, LoadPriority loadPriority);
    static void OnArrived(const ItemRef& item, int assetId);

    struct Run;
    static Run run;
};

}    // namespace client
