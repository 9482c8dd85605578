/*
 * Tests the pool that loads assets out of bundles, from the request to the unloading. `Get` asks
 * for an asset and gives nothing until it is there; `Run` alternates updates of the pool with
 * passes that let data arrive. The fixture is also the pool's listener, so it records loads and
 * unloads and can call back into the pool in the middle of them. Many tests end by checking that
 * no bundle is left, which shows that every reference to bundles was released.
 */
#include <map>
#include <set>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/delivery/tables/WebGLAssetBundleManifest.h"
#include "engine/base/Clock.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

constexpr auto High = LoadPriority::High, Normal = LoadPriority::Normal, Sync = LoadPriority::Sync;

/// Receives the events of the pool, and can call the pool from them.
class AssetPoolsTest : public PoolsFixture, protected WebGLAssetPools::IAssetPool {
protected:
    AssetPoolsTest() { pools.Initialize(TypeOf<SceneObject>(), {.assetPool = this}); }

    // The load is recorded before the hook runs, so the order in `loaded` stays right even if the
    // hook loads another asset inside this call.
    void OnLoadAsset(const std::string& bundle, const std::string& asset, const Ref<AssetBundle>&, Object&) override {
        loaded.push_back(bundle + "#" + asset);
        if (onLoad) onLoad(asset);
    }
    void OnUnloadAsset(const std::string& bundle, const std::string& asset, Object&) override {
        unloaded.push_back(bundle + "#" + asset);
    }

    // The pool is updated before data arrives, so what a pass brings in is seen by the next
    // update. That is why a load needs several passes.
    void Run(int passes, double seconds = 0.01) {
        while (passes-- > 0) {
            pools.Update();
            Pass(seconds);
        }
    }
    // A result that is not empty takes a reference, which the caller has to give back with
    // `ReleaseAsset`. An empty result takes none, so polling costs nothing.
    Ref<Object> Get(const std::string& bundle, const std::string& asset, LoadPriority priority = Normal) {
        return pools.TryGetOrLoadAsset(bundle, asset, priority, false);
    }

    WebGLAssetPools pools;
    std::vector<std::string> loaded, unloaded;
    std::function<void(const std::string& asset)> onLoad;
};

TEST_F(AssetPoolsTest, AnAssetIsLoadedOnceAndShared) {
    Publish("room", {{"chair"}, {"table"}});
    EXPECT_FALSE(Get("room", "chair"));
    EXPECT_FALSE(Get("room", "chair"));
    EXPECT_FALSE(Get("", "chair") || Get("room", ""));
    Run(5);
    EXPECT_THAT(loaded, testing::ElementsAre("room#chair"));
    const Ref<Object> chair = Get("room", "chair");
    ASSERT_TRUE(chair);
    EXPECT_EQ(Get("room", "chair"), chair);
    EXPECT_FALSE(pools.TryLoadAsset("room", "chair", Sync, false)) << "nothing to do";
    EXPECT_TRUE(Get("room", "table", Sync)) << "its bundle is loaded, so the asset is loaded at once";

    // Two references were taken, by the two calls that returned the chair. The early empty calls
    // and `TryLoadAsset` took none, so the third release is one too many and is logged.
    for (int i = 0; i < 2; ++i) pools.ReleaseAsset("room", "chair");
    EXPECT_EQ(log.Count("BigBug"), 0);
    pools.ReleaseAsset("room", "chair");
    EXPECT_EQ(log.Count("BigBug!!! room chair，引用小于0"), 1);
}

TEST_F(AssetPoolsTest, ABundleIsLoadedAfterItsDependencies) {
    Publish("wood", {{"plank"}});
    Publish("room", {{"chair"}}, 1, {"wood"});
    Publish("ruin", {{"stone"}}, 1, {"wood", "nowhere"});
    Publish("tree", {{"leaf"}});
    Publish("lamp", {{"bulb"}});
    Get("room", "chair");
    Get("tree", "leaf");
    Get("lamp", "bulb", LoadPriority::Low);
    // One update without a pass: requests go out, but nothing can arrive yet. The room therefore
    // still waits for the wood, and the tree waits behind it, while the lamp with its other
    // priority is not held up.
    pools.Update();
    const auto isAskedFor = [](const char* name) { return WebGLLoadUtility::IsDownloaded(name); };
    EXPECT_TRUE(isAskedFor("wood") && isAskedFor("lamp"));
    EXPECT_FALSE(isAskedFor("room") || isAskedFor("tree")) << "bundles of the same priority wait";
    Run(5);
    EXPECT_EQ(loaded.size(), 3u);

    Get("ruin", "stone");
    Run(5);
    // The bundle has already failed because "nowhere" is not published. A new asset from it must
    // fail without another pass instead of joining the queue.
    Get("ruin", "moss");
    EXPECT_TRUE(pools.IsLoadAssetFail("ruin", "stone") && pools.IsLoadAssetFail("ruin", "moss"));
    EXPECT_EQ(WebGLAssetPools::GetTotalPoolWaitLoadCount(), 0) << "failed assets must not wait";
    pools.Destroy();
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0) << "all references must be released";
}

TEST_F(AssetPoolsTest, APassLoadsAsManyAsItsBudgetsAllow) {
    std::vector<Asset> assets;
    for (int i = 0; i < 60; ++i) assets.push_back({"part" + std::to_string(i)});
    Publish("machine", assets);
    // The first part brings in the bundle, so the counts below measure the loading of assets and
    // not the wait for the file.
    Get("machine", "part0", High);
    Run(3);
    int next = 1;
    // Requests ten assets per priority and counts what is loaded up to the end of a single update.
    // The passes after the count finish the rest, so each call starts with an empty queue.
    const auto loadInOnePass = [&](std::initializer_list<LoadPriority> priorities) {
        const std::size_t before = loaded.size();
        for (const LoadPriority priority : priorities)
            for (int i = 0; i < 10; ++i) Get("machine", "part" + std::to_string(next++), priority);
        WebGLAssetPools::ClearInEveryFrame();
        pools.Update();
        const std::size_t count = loaded.size() - before;
        Run(10);
        return count;
    };
    EXPECT_EQ(loadInOnePass({High}), 7u);
    EXPECT_EQ(loadInOnePass({LoadPriority::ActorAnimationClip, High}), 10u);
    EXPECT_EQ(loadInOnePass({LoadPriority::LogicSync}), 10u) << "these are not limited";
    // One part at the start, then 10, 20 and 10: the budgets delayed assets but lost none.
    EXPECT_EQ(loaded.size(), 41u);
    WebGLAssetPools::isUseBudgetLimit = false;
    EXPECT_EQ(loadInOnePass({High}), 10u);
    // The switch is static and would stay off for the tests that follow.
    WebGLAssetPools::isUseBudgetLimit = true;
}

TEST_F(AssetPoolsTest, ACancelledAssetIsNotLoaded) {
    Publish("a", {{"x"}});
    Publish("b", {{"x"}});
    Get("a", "x", High);
    Get("b", "x", High);
    // "a" is cancelled before its bundle is requested, so it must never be downloaded. "b" is
    // cancelled after that, requested again and cancelled once more, which must not leave a
    // reference to the bundle behind.
    pools.TryCancleLoadAsset("a", "x");
    pools.Update();    // requests the bundle
    pools.TryCancleLoadAsset("b", "x");
    Get("b", "x", High);    // requested again while the first download is still running
    pools.TryCancleLoadAsset("b", "x");
    Run(5);
    EXPECT_TRUE(loaded.empty());
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
    EXPECT_FALSE(WebGLLoadUtility::IsDownloaded("a"));
}

TEST_F(AssetPoolsTest, AnAssetThatIsNotThereFailsAndLetsItsBundleGo) {
    Publish("room", {{"chair"}});
    Get("room", "ghost");
    Run(5);
    EXPECT_TRUE(pools.IsLoadAssetFail("room", "ghost"));
    EXPECT_EQ(log.Count("加载失败 room, ghost"), 1);
    UseMemory(650);
    // After 200 seconds of raised memory use the pool drops both the note of the failure and the
    // bundle.
    Run(20, 10);
    EXPECT_FALSE(pools.IsLoadAssetFail("room", "ghost")) << "the next request tries again";
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
}

TEST_F(AssetPoolsTest, ABundleFileIsUnloadedOnceAllItsAssetsAreLoaded) {
    // The manifest count of 2 matches the real number of assets, so the pool can tell when the
    // file is no longer needed. The default of 1000 would keep it loaded.
    Publish("room", {{"chair"}, {"table"}}, 2);
    Get("room", "chair", High);
    Run(3);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 1);
    Get("room", "table", High);
    Get("room", "ghost", High);    // a missing asset must not keep the file
    Run(3);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
    // Takes one reference to each asset; the releases below give them back one at a time.
    EXPECT_TRUE(Get("room", "chair") && Get("room", "table"));

    // Unload one asset, then load it again. By now the pool has forgotten the missing one.
    pools.ReleaseAsset("room", "table");
    UseMemory(650);
    Run(200, 1);
    EXPECT_FALSE(pools.IsLoadAssetFail("room", "ghost"));
    // The chair is still in memory, so loading the table alone completes the bundle again and the
    // file can go. This call returns nothing and takes no reference, so the table can be unloaded
    // later without a release.
    Get("room", "table", High);
    Run(3);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);

    // Unload both assets, then load one of them again.
    pools.ReleaseAsset("room", "chair");
    Run(200, 1);
    // The table was unloaded twice and the chair once.
    EXPECT_EQ(unloaded.size(), 3u);
    EXPECT_EQ(pools.assetCount, 0);
    Get("room", "chair", High);
    Run(3);
    EXPECT_TRUE(Get("room", "chair"));
}

TEST_F(AssetPoolsTest, CallbacksMayCallThePool) {
    std::vector<Asset> assets;
    for (int i = 0; i < 8; ++i) assets.push_back({std::to_string(i)});
    const auto cancelRest = [this] {
        for (int i = 1; i < 8; ++i) pools.TryCancleLoadAsset("bag", std::to_string(i));
    };
    // Each case gives the number of loads expected and what the callback of asset "0" does.
    // Cancelling the rest or destroying the pool leaves one load; an urgent request, a change of
    // priority or a nested update must still give eight.
    const std::pair<std::size_t, std::function<void()>> cases[] = {
        {8, [this] { Get("bag", "7", Sync); }},
        {8, [this] { pools.TryChangeLoadPriority("bag", "1", Sync); }},
        {1, cancelRest},
        {8, [this] { pools.Update(); }},
        {1, [this] { pools.Destroy(); }},
    };
    for (const auto& [count, act] : cases) {
        Publish("bag", assets);
        loaded.clear();
        for (int i = 0; i < 8; ++i) Get("bag", std::to_string(i), High);
        onLoad = [&](const std::string& asset) {
            if (asset == "0") act();
        };
        Run(10);
        EXPECT_EQ(loaded.size(), count) << &act - &cases[0].second;
        // A set drops duplicates, so equal sizes mean that no asset was loaded twice by the nested
        // call.
        EXPECT_EQ(std::set<std::string>(loaded.begin(), loaded.end()).size(), count) << "each asset once";
        EXPECT_EQ(WebGLAssetPools::GetTotalPoolWaitLoadCount(), 0);
        // In the last case the callback has already destroyed the pool, so this also checks that a
        // second `Destroy` does no harm. A new start then gives the next case an empty pool.
        pools.Destroy();
        EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
        pools.Initialize(TypeOf<SceneObject>(), {.assetPool = this});
    }
}

// Usage swings around a threshold, which would make a naive pool unload and reload the same assets
// over and over. An asset may be loaded again only 30 seconds or more after its last load, but
// unused ones must still go.
TEST_F(AssetPoolsTest, MemoryAroundAThresholdLoadsNothingTwiceInHalfAMinute) {
    constexpr int assetCount = 40;
    std::vector<Asset> assets;
    for (int i = 0; i < assetCount; ++i) assets.push_back({std::to_string(i)});
    Publish("world", assets);

    const std::map<MemoryCapacity, std::vector<int>> thresholds = {{MemoryCapacity::Big, {600, 800, 1200}},
                                                                   {MemoryCapacity::Normal, {300, 360, 450}},
                                                                   {MemoryCapacity::Low, {240, 300, 350}}};
    for (const auto& [capacity, megabytes] : thresholds) {
        for (const int threshold : megabytes) {
            WebGLMemory::memoryCapacity = capacity;
            WebGLMemory::Initialize();
            pools.Initialize(TypeOf<SceneObject>(), {.assetPool = this});
            unloaded.clear();
            std::map<std::string, float> loadTimes;
            onLoad = [&](const std::string& asset) {
                const float now = Clock::RealTime();
                const auto last = loadTimes.find(asset);
                if (last != loadTimes.end()) {
                    EXPECT_GE(now - last->second, 30) << threshold;
                }
                loadTimes[asset] = now;
            };
            // Asset n is used for a second every n * 10 seconds; asset 0 is used all the time.
            Get("world", "0", Sync);
            Run(3);
            // This reference is held until the pool is destroyed, so asset 0 must survive all the
            // pressure.
            ASSERT_TRUE(Get("world", "0"));
            for (int second = 0; second < 900; ++second) {
                // For a threshold of 600 the usage is 605 MB for five seconds, then 595 MB for
                // five.
                UseMemory(threshold + (second % 10 < 5 ? 5 : -5));
                for (int i = 1; i < assetCount; ++i) {
                    const std::string name = std::to_string(i);
                    // Asset 3 is due at seconds 0, 30, 60 and so on, asset 39 every 390 seconds.
                    // The reference is given back at once, and when `Get` returns nothing there is
                    // none to give back.
                    if (second % (i * 10) == 0 && Get("world", name, Sync)) pools.ReleaseAsset("world", name);
                }
                Run(1, 1);
            }
            // Without this check, a pool that never unloads would pass the test.
            EXPECT_FALSE(unloaded.empty()) << threshold << ": unused ones must go";
            EXPECT_EQ(std::count(unloaded.begin(), unloaded.end(), "world#0"), 0) << "it is in use";
            pools.Destroy();
        }
    }
}

}    // namespace
}    // namespace client
