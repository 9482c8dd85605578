// Assets that are loaded ahead of need.

#include "assets/delivery/ahead/WebGLPreLoad.h"

#include "assets/delivery/ahead/WebGLStealDownload.h"
#include "assets/delivery/ahead/WebGLStealLoad.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/delivery/tables/WebGLDatabase.h"
#include "assets/pools/AssetLoadPools.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/host/SystemInfos.h"
#include "engine/base/Clock.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

using packs::Int16;
using packs::Int32;

// Runs preloading and the two background lists over the real pools. Their state is static and
// outlives a test, so the destructor has to clear it before the base fixture is destroyed.
class PreLoadTest : public PoolsFixture {
protected:
    PreLoadTest() {
        SystemInfos::s_isAssetBundle = true;
        WebGLPreLoad::Initialize();
    }
    ~PreLoadTest() override {
        WebGLPreLoad::OnGameStop();
        WebGLStealLoad::Clear();
        WebGLStealDownload::Clear();
        WebGLGameEngineEvent::OnGameStop();
        SystemInfos::s_isAssetBundle = false;
    }
    // Lets time go by in steps of 0.1 seconds and updates the preloader and the background loader
    // after each pass. The end is fixed at the start, so `Run(5)` is about 50 steps.
    static void Run(double seconds) {
        for (const float end = Clock::RealTime() + static_cast<float>(seconds); Clock::RealTime() < end;) {
            Pass(0.1);
            WebGLPreLoad::Update();
            WebGLStealLoad::Update();
        }
    }
};

TEST_F(PreLoadTest, ATemplateIsKeptForAWhileWithItsAssets) {
    const int guid = 1;    // 0 is not a valid id
    // The order matters: the empty text goes first so that the guid's text gets id 1, the number
    // the clip refers to.
    for (const char* text : {"", "guid of the dance"}) texts.Id(text);
    const std::string dance = texts.Id("guid of the dance") + texts.Id("dances") + texts.Id("waltz");
    Publish("dances", {{"waltz", "AnimationClip", Json::object()}});
    // The clip names its asset by guid alone. The database record made from `dance` leads from
    // that guid to the bundle "dances" and the asset "waltz".
    const Json clip = {{"assetGuidStrId", guid}, {"clipAsset", 0}};
    const Json dancer = {{"type", "TimelineAssetAttach"}, {"tracks", {{{"trackObj", "hero"}, {"clipAssetItems", {clip}}}}}};
    Publish("people", {{"dancer", "SceneObject", {{"components", {dancer}}}}});
    ASSERT_TRUE(WebGLDatabase::ReadDataInBuffer(Int32(1) + dance));
    struct Case {
        const char* what;
        std::string asset;
        bool withAttaches;
        int assets;
    };
    // The last number is how many assets the pool should hold: the dancer and the waltz, the
    // dancer alone, or the entry of the asset that is missing.
    const Case cases[] = {
        {"with its dance", "dancer", true, 2}, {"alone", "dancer", false, 1}, {"a missing asset", "nobody", true, 1}};
    for (const Case& test : cases) {
        int calls = 0;
        WebGLPreLoad::LoadAsset(
            "people", test.asset, TypeOf<SceneObject>(), [&] { ++calls; }, LoadPriority::Steal, 30, test.withAttaches);
        // Assets are kept for 30 seconds. After 5 and 20 more seconds, 25 in all, they must still
        // be there; another 10 make it 35, and they must be gone.
        Run(5);
        EXPECT_EQ(calls, 1) << test.what;
        Run(20);
        EXPECT_EQ(AssetLoadPools::GetAssetCount(), test.assets) << test.what;
        Run(10);
        EXPECT_EQ(AssetLoadPools::GetAssetCount(), 0) << test.what;
    }
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(PreLoadTest, AssetsStayAFewLevelsAheadOfThePlayer) {
    std::vector<Asset> assets;
    for (int i = 0; i < 6; ++i) assets.push_back({std::to_string(i)});
    // Builds one record of the list: ids of the bundle and the asset, then level, type and
    // profession. A profession of -1 fits any role, and a type of 0 stands for none.
    const auto add = [&](int asset, int level, int profession, int type = 3) {
        return texts.Id("people") + texts.Id(std::to_string(asset)) + Int16(level) + Int16(type) + Int16(profession) + Int16(-1);
    };
    const std::string list = add(0, 3, -1) + add(1, 4, -1) + add(2, 5, 2) + add(3, 6, 1) + add(4, 7, -1, 0) + add(5, 9, -1);
    const std::string name = texts.Id("people");
    Publish("people", assets);
    ASSERT_TRUE(WebGLStealLoad::ReadDataInBuffer(Int32(6) + Int32(0) + list, 0));
    // Puts the same bundle on the download list, which holds the loader back until that list is
    // cleared below.
    ASSERT_TRUE(WebGLStealDownload::ReadDataInBuffer(Int32(1) + Int32(0) + name + Int32(40), 0));
    WebGLGameEngineEvent::roleLevel = 4;
    WebGLStealDownload::StartStealXinshou();
    WebGLStealLoad::StartSteal();
    Run(1);
    EXPECT_EQ(WebGLStealLoad::GetStealLoadIndex(), 0) << "the role is not known yet";
    WebGLGameEngineEvent::roleProf = 1;
    WebGLGameEngineEvent::roleSex = 0;
    Run(1);
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 0) << "the bundle is not downloaded yet";
    WebGLStealDownload::Clear();
    Run(2);
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 2) << "one is for another profession, one has no type, one is for a higher level";
    WebGLGameEngineEvent::roleLevel = 5;
    // Setting the level does not start anything by itself in this test; the loader is told of it
    // here, and a third asset follows.
    WebGLStealLoad::OnRoleLevelChange();
    Run(2);
    EXPECT_EQ(AssetLoadPools::GetAssetCount(), 3);
}

TEST_F(PreLoadTest, AssetsForNewPlayersAreLoadedAtOnce) {
    // Publishes a bundle with one asset and returns its record for the list. The profession is
    // written into both of the last two fields.
    const auto add = [&](const char* bundle, const char* asset, int level, int profession) {
        const std::string names = texts.Id(bundle) + texts.Id(asset);
        Publish(bundle, {{asset}});
        return names + Int16(level) + Int16(3) + Int16(profession) + Int16(profession);
    };
    const std::string list = add("swords", "his", 1, 1) + add("bows", "other", 1, 2) + add("actors/monster1", "rat", 1, -1) +
                             add("uis/bag", "bag", 3, -1) + add("uis/later", "later", 4, -1);
    WebGLStealLoad::useStealLoadProfSexXinshou0 = true;
    // First only the switch for the role's own assets is on, which gives "his". With all switches
    // on, "rat" and "bag" join it, while "other" is for profession 2 and "later" is for level 4.
    for (const auto& [isForAll, count] : {std::pair(false, 1), std::pair(true, 3)}) {
        WebGLStealLoad::useStealLoadMonsterXinshou0 = WebGLStealLoad::useStealLoadUIXinshou0 = isForAll;
        ASSERT_TRUE(WebGLStealLoad::ReadDataInBuffer(Int32(5) + Int32(0) + list, 0));
        WebGLGameEngineEvent::OnSetNowRole(1, 1, 1);
        WebGLStealLoad::StartSteal();
        // One update and no pass: the count must be reached in this single step, not spread over
        // several.
        WebGLStealLoad::Update();
        EXPECT_EQ(AssetLoadPools::GetAssetCount(), count);
        // The second round has to start without the assets of the first, so the preloader and the
        // services are stopped and started again, and the list is cleared.
        WebGLPreLoad::OnGameStop();
        StopServices();
        StartServices();
        WebGLPreLoad::Initialize();
        WebGLStealLoad::Clear();
    }
    // These switches are static too, and the fixture's destructor does not reset them.
    WebGLStealLoad::useStealLoadProfSexXinshou0 = WebGLStealLoad::useStealLoadMonsterXinshou0 =
        WebGLStealLoad::useStealLoadUIXinshou0 = false;
}

}    // namespace
}    // namespace client
