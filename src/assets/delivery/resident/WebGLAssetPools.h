#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "assets/delivery/LoadPriority.h"
#include "assets/delivery/PriorityQueues.h"
#include "assets/delivery/resident/LifeTime.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "engine/content/AssetBundle.h"

namespace client {

/// Loads and keeps the assets of one kind, by bundle and name. Asking is all it takes; who gets nothing asks again in
/// the next pass, and who gets an asset gives it back:
///     Ref<Object> icon = pools.TryGetOrLoadAsset("uis/icons", "sword.png", LoadPriority::UISprite, true);
///     ...
///     if (icon) pools.ReleaseAsset("uis/icons", "sword.png");
/// Bundles come first, those that they depend on before them; then as many assets a pass as the budgets allow. What
/// nobody holds any more stays until memory is short and its time has come. From `RenderSync` on a request is worked
/// on inside the call. Main thread only.
class WebGLAssetPools {
public:
    /// Who wants to know what happens to the assets of a pool.
    class IAssetPool {
    public:
        virtual ~IAssetPool() = default;
        virtual void OnLoadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/,
                                 const Ref<AssetBundle>& /*bundle*/, Object& /*asset*/) {}
        virtual void OnUnloadAsset(const std::string& /*bundleName*/, const std::string& /*assetName*/, Object& /*asset*/) {}
    };

    struct Setting {
        /// Loads that may start in a pass: in all, and of each priority by its group.
        int maxTotalLoadCountInFrame = 10;
        std::array<int, static_cast<std::size_t>(LimitCountGroup::Max)> maxLoadCountInFrames{1, 3, 5, 7, 20};
        LoadRequester loadRequester = LoadRequester::Unknown;
        IAssetPool* assetPool = nullptr;
    };

    WebGLAssetPools();
    ~WebGLAssetPools();

    void Initialize(const TypeInfo& assetType, const Setting& setting);
    bool IsInitialized() const { return assetType != nullptr; }
    /// One pass.
    void Update();
    /// Forgets everything; downloads under way come to nothing. The game stops.
    void Destroy();
    /// The number of calls to `Destroy`: references from before the last one are not given back.
    int GetRun() const { return runNumber; }

    /// The loaded asset with one reference, or nothing.
    Ref<Object> TryGetAsset(const std::string& bundleName, const std::string& assetName);
    /// The same, and asks for it when it is not there. `isRetryDownloadAgain` asks anew for a bundle that failed.
    Ref<Object> TryGetOrLoadAsset(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                                  bool isRetryDownloadAgain, MemoryTag memoryTag = MemoryTag::Defualt);
    /// Only asks for it. False when there was nothing to do.
    bool TryLoadAsset(const std::string& bundleName, const std::string& assetName, LoadPriority loadPriority,
                      bool isRetryDownloadAgain, MemoryTag memoryTag = MemoryTag::Defualt);
    void ReleaseAsset(const std::string& bundleName, const std::string& assetName);
    /// Withdraws a request, for everybody who waits for the asset: those who still want it ask again.
    void TryCancleLoadAsset(const std::string& bundleName, const std::string& assetName);
    /// Only ever raises it.
    void TryChangeLoadPriority(const std::string& bundleName, const std::string& assetName, LoadPriority newLoadPriority);

    /// Takes no reference.
    Ref<Object> DetectionAsset(const std::string& bundleName, const std::string& assetName) const;
    bool IsExistsAsset(const std::string& bundleName, const std::string& assetName) const {
        return static_cast<bool>(DetectionAsset(bundleName, assetName));
    }
    /// Also between two attempts to download its bundle.
    bool IsLoadAssetFail(const std::string& bundleName, const std::string& assetName) const;

    /// Before each pass: all pools together have a budget too.
    static void ClearInEveryFrame();
    static void DestroyGlobalPoolData();
    /// Which budget a priority counts for; fewer things are urgent behind a screen that hides the scene.
    static LimitCountGroup GroupOf(LoadPriority loadPriority);
    /// Off while the loading screen is open: then a pass loads all that has arrived.
    static bool& isUseBudgetLimit;

    // Statistics: of this pool, in bytes where it says size, and of all.
    std::int32_t assetCount = 0;
    std::int32_t assetSize = 0;
    std::int64_t totalLoadAssetSize = 0;
    static const std::int32_t& totalPoolLoadAssetTimes;
    static const std::int64_t& totalPoolLoadAssetSize;
    static int GetTotalPoolWaitDownloadCount();
    static int GetTotalPoolWaitLoadCount();
    /// Loaded assets that memory pressure alone does not unload.
    static int GetTotalAssetMemPolicyCount();

private:
    enum class LoadState { WaitLoad, Loading, LoadFail, LoadSucc, LoadSuccButUnloadFlase };
    struct DepAbItem;
    struct AssetBundleItem;
    struct AssetItem;

    AssetItem* Find(const std::string& bundleName, const std::string& assetName) const;
    Ref<Object> Take(AssetItem& item);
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

    const TypeInfo* assetType = nullptr;    // null: not initialised
    int runNumber = 0;
    Setting setting;
    LifeTime::Seconds lifeTimes{};
    int curTotalLoadCount = 0;

    // Each record stands in the one queue that tells what it waits for. The bundles own the assets.
    std::unordered_map<std::string, std::shared_ptr<AssetBundleItem>> abDic;
    PriorityQueues<AssetBundleItem> waitDownloadList;
    WalkableQueue<AssetBundleItem> downloadFailList;    // for the next attempt
    WalkableQueue<AssetBundleItem> waitUnloadABList;    // all that is wanted has been loaded: the file may go
    WalkableQueue<AssetBundleItem>::Cursor unloadABIter{waitUnloadABList};
    PriorityQueues<AssetItem> waitLoadLists;
    WalkableQueue<AssetItem> waitUnloadAssetList;    // nobody holds them
    WalkableQueue<AssetItem>::Cursor unloadAssetIter{waitUnloadAssetList};

    struct Run;
    static Run run;
    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
