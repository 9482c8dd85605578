/*
 * Drives the script-facing asset pool through Lua snippets and checks the ids it hands out, the
 * callbacks it makes and the references it counts. A request returns an id at once, the callback
 * `hear` notes that id later, and a release gives one reference back. Asset and bundle counts at
 * the end show whether references leaked.
 */
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/AssetLoadPools.h"
#include "engine/content/TextAsset.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

class AssetLoadPoolsTest : public ScriptPoolsFixture {
protected:
    AssetLoadPoolsTest() {
        Publish("notes", {{"song", "TextAsset", Json::object()}, {"poem", "TextAsset", Json::object()}, {"tree"}});
        Run(R"(
            function load(name, kind, priority)
                return AssetLoadPools.LoadAsset("notes", name, kind or "TextAsset", hear, LoadPriority[priority or "Normal"], true)
            end)");
    }
};

TEST_F(AssetLoadPoolsTest, AssetsOfAnyKindArriveAndAreShared) {
    EXPECT_EQ(Get("load('song')"), "1");
    EXPECT_EQ(Get("load('song')"), "1");
    EXPECT_EQ(Get("load('tree', 'SceneObject')"), "2");
    EXPECT_EQ(Get("AssetLoadPools.LoadAsset('nowhere', 'song', 'TextAsset', hear, LoadPriority.Normal, true)"), "0");
    Pass(5, 0.01);
    // The request for an unknown bundle got id 0 and is heard without an object. Both requests for
    // the song share id 1, yet each has its own callback.
    EXPECT_EQ(TakeHeard(), "0! 1 1 2") << "templates take a pass longer";
    EXPECT_EQ(Get("load('song')"), "1");
    EXPECT_EQ(TakeHeard(), "1") << "it is loaded";
    EXPECT_EQ(Get("load('poem', 'TextAsset', 'Sync')"), "3");
    EXPECT_EQ(TakeHeard(), "3") << "its bundle is loaded";

    // The song was requested three times under id 1, so it takes three releases to let it go.
    for (int i = 0; i < 3; ++i) Run("AssetLoadPools.Release(1)");
    EXPECT_EQ(Get("AssetLoadPools.ReleaseInObj(objects[3])"), "true");
    EXPECT_EQ(Get("AssetLoadPools.ReleaseInObj(objects[3])"), "false");
    Run("AssetLoadPools.Release(2)");
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 0);
    EXPECT_EQ(log.Count("BigBug") + log.Count("引用计数小于0"), 0);
    Run("AssetLoadPools.Release(1)");
    EXPECT_EQ(log.Count("BigBug，找不到对应的AssetItem: 1"), 1);
}

TEST_F(AssetLoadPoolsTest, AFailedAssetIsReportedOnceAndRetriedByTheNextRequest) {
    Publish("later", {{"song", "TextAsset", Json::object()}}, 1000, {"nowhere"});
    const std::string request = "AssetLoadPools.LoadAsset('later', 'song', 'TextAsset', hear, LoadPriority.Sync, true)";
    EXPECT_EQ(Get(request), "1");
    EXPECT_EQ(Get("load('ghost')"), "2");
    Pass(10, 0.01);
    // Ten passes run, but each failure is heard once. The song fails because its bundle needs
    // "nowhere", which is not published until the next step.
    EXPECT_EQ(TakeHeard(), "1! 2!");
    Publish("nowhere", {});
    EXPECT_EQ(Get(request), "1");
    Pass(10, 0.01);
    EXPECT_EQ(TakeHeard(), "1");
}

TEST_F(AssetLoadPoolsTest, ACallbackMayReleaseTheRequestsBehindIt) {
    // The first callback releases ids 1 to 3, so the poem and the ghost are never heard. The new
    // request for the poem gets id 4 instead of its old id 2, and uses plain `hear`, so nothing is
    // released again.
    Run(R"(
        local function releaseAll(id, asset)
            hear(id, asset)
            for other = 1, 3 do AssetLoadPools.Release(other) end
            again = load("poem", "TextAsset", "Sync")
        end
        for _, name in ipairs {"song", "poem", "ghost"} do
            AssetLoadPools.LoadAsset("notes", name, "TextAsset", releaseAll, LoadPriority.Normal, true)
        end)");
    Pass(10, 0.01);
    EXPECT_EQ(TakeHeard(), "1 4");
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 1);
    Run("AssetLoadPools.Release(again)");
    UseMemory(900);
    Pass(100, 5);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);
}

}    // namespace
}    // namespace client
