#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/RetryPause.h"
#include "assets/delivery/resident/LifeTime.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Loads and caches assets of one type, by bundle and name. Request an asset again in each pass until it is returned, and release
/// it after use:
///     Ref<Object> icon = pools.TryGetOrLoadAsset("uis/icons", "sword.png", LoadPriority::UISprite, true);
///     ...
///     if (icon) pools.ReleaseAsset("uis/icons", "sword.png");
/// Bundles are downloaded first, after the ones that they depend on; then as many assets per pass as the budgets allow are
/// loaded. Assets without references are kept until memory is short and their lifetime is over. Requests from `RenderSync` up
/// are handled inside the call. Main thread only.
class WebGLAssetPools {
public:
    /// Receives the events of a pool.
    class IAssetPool {
    public:
        virtual ~IAssetPool() = default;
        virtual void OnLoadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                 const Ref<AssetBundle>& /*bundle*/, Object& /*asset*/) {}
        virtual void OnUnloadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/, Object& /*asset*/) {}
    };

    struct Setting {
        /// Limits on loads that may start in a pass: in total, and per priority, by its group.
        int maxTotalLoadCountInFrame = 10;
        std::array<int, static_cast<std::size_t>(LimitCountGroup::Max)> maxLoadCountInFrames{1, 3, 5, 7, 20};
        LoadRequester loadRequester = LoadRequester::Unknown;
        IAssetPool* assetPool = nullptr;
    };

    WebGLAssetPools();
    ~WebGLAssetPools();

    void Initialize(const TypeInfo& assetType, const Setting& setting);
    bool IsInitialized() const { return assetType != nullptr; }
    /// Runs one pass.
    void Update();
    /// Drops everything, and ignores the results of running downloads. For the end of the game.
    void Destroy();
    /// The number of calls to `Destroy`. References from before the last call must not be released.
    int GetStopCount() const { return stopCount; }

    /// Returns the loaded asset and adds a reference to it, or returns null.
    Ref<Object> TryGetAsset(const std::string& bundleName, const std::string& assetName);
    /// Like `TryGetAsset`, but requests the asset if it is not loaded. `isRetryDownloadAgain` also repeats a failed download.
    Ref<Object> TryGetOrLoadAsset(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                                  bool isRetryDownloadAgain, MemoryTag memoryTag = MemoryTag::Defualt);
    /// Only requests the asset. Returns false if there was nothing to do.
    bool TryLoadAsset(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                      bool isRetryDownloadAgain, MemoryTag memoryTag = MemoryTag::Defualt);
    void ReleaseAsset(const std::string& bundleName, const std::string& assetName);
    /// Cancels the loading of an asset for all requesters. Those that still need it have to request it again.
    void TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName);
    /// Raises the priority; never lowers it.
    void TryChangeLoadPriority(const std::string& bundleName, const std::string& assetName, LoadPriority newLoadPriority);

    /// Returns the asset without adding a reference.
    Ref<Object> DetectionAsset(const std::string& bundleName, const std::string& assetName) const;
    bool IsExistsAsset(const std::string& bundleName, const std::string& assetName) const {
        return static_cast<bool>(DetectionAsset(bundleName, assetName));
    }
    /// Also true between two attempts to download the bundle.
    bool IsLoadAssetFail(const std::string& bundleName, const std::string& assetName) const;
    /// Whether the last download of the bundle has failed, and the pool's pause before the next one is not over.
    bool IsRetryPaused(const std::string& bundleName) const;

    /// Call it before each pass. Resets the budget that all pools share.
    static void ClearInEveryFrame();
    static void DestroyGlobalPoolData();
    /// The budget group of a priority. While a full-screen view hides the scene, fewer priorities are urgent.
    static LimitCountGroup GroupOf(LoadPriority loadPriority);
    /// Off while the loading screen is open, so that a pass loads everything downloaded so far.
    static bool& isUseBudgetLimit;

    // Statistics of this pool, then of all pools. Sizes are in bytes.
    std::int32_t assetCount = 0;
    std::int32_t assetSize = 0;
    std::int64_t totalLoadAssetSize = 0;
    static const std::int32_t& totalPoolLoadAssetTimes;
    static const std::int64_t& totalPoolLoadAssetSize;
    static int GetTotalPoolWaitDownloadCount();
    static int GetTotalPoolWaitLoadCount();
    /// The number of loaded assets with a policy that keeps them longer than usual.
    static int GetTotalAssetMemPolicyCount();

private:
    enum class LoadState { WaitLoad, Loading, LoadFail, LoadSucc, LoadSuccButUnloadFlase };
    struct DepAbItem;
    struct AssetBundleItem;
    struct AssetItem;

    AssetItem* Find(const std::string& bundleName, const std::string& assetName) const;
    Ref<Object> Take(AssetItem& item);
    std::shared_ptr<AssetItem> CreateItem(const std::shared_ptr<AssetBundleItem>& bundle, const std::string& assetName,
                                          LoadPriority loadPriority, MemoryTag memoryTag) const;
    void Remove(AssetItem& item);

    void WaitForDownload(AssetBundleItem& bundle, LoadPriority loadPriority);
    void UpdateDownload(LoadPriority loadPriority);
    void InternalDownload(const std::shared_ptr<AssetBundleItem>& bundle);
    void OnDownloadAssetBundleSucc(AssetBundleItem& bundle, const Ref<AssetBundle>& file);
    void OnDownloadAssetBundleFail(AssetBundleItem& bundle, bool isRetried);
    void UpdateRetryReqDownload();

    void UpdateLoadAsset(LoadPriority loadPriority);
    void FinishLoad(AssetItem& item, AssetBundleItem& bundle);

    void UpdateUnloadAssets();
    void UnloadAsset(AssetItem& item);
    void UpdateUnloadABs();
    void TryUnloadFile(AssetBundleItem& bundle);
    void Count(const AssetItem& item, int sign);

    const TypeInfo* assetType = nullptr;    // null before `Initialize`
    int stopCount = 0;
    Setting setting;
    LifeTime::Seconds lifeTimes{};
    int curTotalLoadCount = 0;

    std::unordered_map<std::string, RetryPause> retryPauses;    // by bundle; they outlive its record
    // Each record is in at most one queue, which says what it waits for. The bundles own the assets.
    std::unordered_map<std::string, std::shared_ptr<AssetBundleItem>> abDic;
    PriorityQueues<AssetBundleItem> waitDownloadList;
    WalkableQueue<AssetBundleItem> downloadFailList;    // they wait for the next attempt
    WalkableQueue<AssetBundleItem> waitUnloadABList;    // all requested assets are loaded, so the file can be unloaded
    WalkableQueue<AssetBundleItem>::Cursor unloadABIter{waitUnloadABList};
    PriorityQueues<AssetItem> waitLoadLists;
    WalkableQueue<AssetItem> waitUnloadAssetList;    // without references
    WalkableQueue<AssetItem>::Cursor unloadAssetIter{waitUnloadAssetList};

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
