#pragma once

#include <memory>
#include <string>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/resident/AttachAssets.h"
#include "engine/base/Callback.h"

namespace client {

/// Loads assets before they are needed, and keeps them for some seconds.
class WebGLPreLoad {
public:
    static void Initialize();
    static void Update();
    /// Drops all requests without calling back.
    static void OnGameStop();

    /// Calls back when everything has been loaded or has failed, maybe inside the call. `isIncludeAttachAssets` also loads the
    /// assets that a template shows through its attach components. `keepAliveTime` is in seconds and starts when the asset has
    /// been loaded.
    static void LoadAsset(const std::string& bundleName, const std::string& assetName, const TypeInfo& type,
                          const Callback<void()>& loadComplete, LoadPriority loadPriority, int keepAliveTime,
                          bool isIncludeAttachAssets);
    /// Loads only the assets that an already loaded template shows through its attach components.
    static void LoadAttachAsset(const Ref<SceneObject>& loadedTemplate, const Callback<void()>& loadComplete,
                                LoadPriority loadPriority, int keepAliveTime);

private:
    struct PreloadItem {
        std::vector<int> assetIds;    // to release
        std::size_t waitCount = 0;    // assets still being loaded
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
