#include "assets/delivery/download/WebGLUpdateUrl.h"
#include "core/WebGLGameEngineEvent.h"
#include "engine/graphics/resources/Mesh.h"
#include "engine/graphics/resources/Texture.h"
#include "profiling/assets/ReportsFixture.h"
#include "profiling/assets/WebGLABProfile.h"
#include "profiling/assets/WebGLAssetProfile.h"
#include "profiling/assets/WebGLDownloadProfile.h"
#include "profiling/assets/WebGLGoProfile.h"
#include "profiling/assets/WebGLLoadProfile.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/SRPEffect.h"

namespace client {
namespace {

using testing::ElementsAre;

/// The time of an event, as the tables show it.
std::string TimeAfter(double start, double seconds) { return Format("{0:0.000}", static_cast<float>(start + seconds)); }

using ContentReportsTest = ReportsFixture;

TEST_F(ContentReportsTest, LoadsAreCountedAndTheirTimesAveraged) {
    auto& bundles = Start<WebGLABProfile>();
    auto& assets = Start<WebGLAssetProfile>();
    const Ref<Texture> texture = Texture::Create(4, 4, TextureFormat::Rgb565);
    const auto load = [&](int size) {
        bundles.OnCacheAssetBundle("props", size);
        assets.OnLoadAsset("props", "bark.png", texture.Get(), size);
    };
    const auto use = [&] {
        bundles.OnUseBundle("props");
        assets.OnUseAsset("props", "bark.png");
    };
    const auto unload = [&] {
        bundles.OnUnloadAssetBundle("props");
        assets.OnUnloadAsset("props", "bark.png");
    };
    use();
    unload();
    load(1536);
    bundles.OnCacheAssetBundle("trees", 0);
    assets.OnLoadAsset("trees", "oak.mesh", Mesh::Cube().Get(), 1024);
    assets.OnLoadAsset("props", "mast", &SceneObject::Create("mast"), 99);
    Wait(2);
    use();
    use();
    unload();
    Wait(100);
    load(999999);
    Wait(5);

    EXPECT_EQ(Generate(bundles), "\n【Res-AssetBundle】\n待完善\n");
    EXPECT_EQ(host["title_ab.csv"],
              "Name, LoadCount, UseCount, Mem(kb), ExistTime(s), Active\n"
              "props, 2, 2, 1.5, 3.5, True\ntrees, 1, 0, 0.0, 107.0, True\n");
    unload();
    EXPECT_EQ(Generate(assets), "\n【Res-Asset】\n待完善\n");
    EXPECT_EQ(host["title_asset.csv"],
              "Name, AssetBundle, Mem(kb), Format, Triangle, LoadCount, ExistTime(s), UseCount, Active\n"
              "bark.png, props, 1.5, Rgb565, -, 2, 3.5, 2, False\nmast, props, -, -, -, 1, 107.0, 0, True\n"
              "oak.mesh, trees, 1.0, -, 12, 1, 107.0, 0, True\n");
}

TEST_F(ContentReportsTest, DownloadsAreListedOnceInTheOrderOfTheirRequests) {
    auto& profile = Start<WebGLDownloadProfile>();
    const double start = Clock::Seconds();
    profile.OnDownloadStart("http://cdn.test/early", 0, LoadPriority::Normal);    // before the server's address is known
    WebGLUpdateUrl::Init("http://cdn.test/a", "http://other.test", nullptr);
    WebGLGameEngineEvent::roleLevel = 7;
    profile.OnDownloadStart("props", 3, LoadPriority::High);
    profile.AddEventName("OnLoadScene Town, north");
    Wait(0.5);
    WebGLGameEngineEvent::roleLevel = 8;
    for (const char* name : {"file:///data/props", "http://cdn.test/a/lzma_town", "props", "http://cdn.test/a/music/sea.ogg",
                             "http://other.test/music/sea.ogg", "http://cdn.test/a"})
        profile.OnDownloadStart(name, 0, LoadPriority::Steal);
    profile.AddEventName("OnLoadScene Town, north");
    profile.OnDownloadComplete("props", 2048);
    profile.OnDownloadComplete("nobody asked for it", 5);
    Wait(0.25);
    profile.OnDownloadComplete("props", 1);
    profile.OnDownloadComplete("http://other.test/music/sea.ogg", 51);
    for (const char* pack : {"town_0000000000000012", "town_0000000000000013", "town_0123456789abcdef"})
        profile.OnUnCompressLzma(pack, "roof", 1024);

    EXPECT_EQ(Generate(profile), "\n【Download】\n待完善\n");
    EXPECT_TRUE(host["title_download.csv"].starts_with(
        "Index, Name, Time(s), CostTime(s), WaitFrameInQueue, Size(kb), Priority, RoleLevel, Count\n"));
    const std::string first = TimeAfter(start, 0), second = TimeAfter(start, 0.5), third = TimeAfter(start, 0.75);
    EXPECT_THAT(RowsOf("title_download.csv"),
                ElementsAre("0, http://cdn.test/early, " + first + ", 0.000, 0, 0.0, Normal, Lv.-1, 0",
                            "1, props, " + first + ", 0.500, 3, 2.0, High, Lv.7, 2",
                            "2, 【Event】OnLoadScene Town  north, " + first + ", -, -, -, -, Lv.7, -",
                            "3, music/sea.ogg, " + second + ", 0.250, 0, 0.0, Steal, Lv.8, 1",
                            "4, http://cdn.test/a, " + second + ", 0.000, 0, 0.0, Steal, Lv.8, 0",
                            "5, town, " + third + ", -, -, 1.0, -, Lv.8, -",
                            "6, town_0123456789abcdef, " + third + ", -, -, 1.0, -, Lv.8, -"));
}

TEST_F(ContentReportsTest, LoadsKeepTheirFirstRequestAndTheirFirstCompletion) {
    auto& profile = Start<WebGLLoadProfile>();
    const std::string first = TimeAfter(Clock::Seconds(), 0), second = TimeAfter(Clock::Seconds(), 1);
    profile.OnLoadStart("props", "oak", LoadPriority::Steal, true);
    profile.AddEventName("quest \"One\"\nstarts");
    profile.ChangeLoadPriority("props", "oak", LoadPriority::Sync);
    profile.ChangeLoadPriority("props", "elm", LoadPriority::Sync);
    Wait(1);
    profile.AddEventName("quest \"One\"\nstarts");
    profile.OnLoadStart("props", "oak", LoadPriority::Low, false);
    profile.OnLoadStart("trees", "oak", LoadPriority::Low, false);
    profile.OnLoadComplete("props", "oak", 4, 2);
    profile.OnLoadComplete("props", "oak", 9, 9);
    profile.OnLoadComplete("props", "elm", 9, 9);
    profile.ChangeLoadPriority("props", "oak", LoadPriority::WxSync);

    profile.Stop(nullptr);
    profile.OnLoadStart("late", "oak", LoadPriority::Low, false);
    profile.AddEventName("late");
    EXPECT_EQ(Generate(profile), "\n【Load】\n待完善\n");
    EXPECT_EQ(host["title_load.csv"],
              "Index, Name, AssetBundle, Time(s), WaitDownloadFrame, WaitLoadFrame, Async, Priority, RoleLevel, "
              "Count\n0, oak, props, " +
                  first + ", 4, 2, True, Sync, Lv.-1, 2\n1, 【Event】quest 'One' starts, -, " + first +
                  ", -, -, -, -, Lv.-1, -\n2, oak, trees, " + second + ", 0, 0, False, Low, Lv.-1, 0\n");
}

TEST_F(ContentReportsTest, CopiesAreCountedByTemplate) {
    auto& profile = Start<WebGLGoProfile>();
    EXPECT_EQ(Generate(profile), "\n【Res-SceneObject】\n待完善\n");
    EXPECT_EQ(host["title_go.csv"], "Name, AssetBundle, InstantCount, Priority, ParticleCount, frame\n");
    SceneObject& fire = SceneObject::Create("fire");
    fire.AddComponent<SRPEffect>()->cullingRendererList.resize(3);
    profile.OnCreateSceneObject("effects", "fire", fire, LoadPriority::Low);
    profile.OnCreateSceneObject("props", "oak", SceneObject::Create("oak"), LoadPriority::High);
    const std::string frame = ToText(SRPEngine::FrameCount);
    Wait(1);
    profile.OnCreateSceneObject("effects", "fire", SceneObject::Create("other"), LoadPriority::Sync);
    Generate(profile);
    EXPECT_THAT(RowsOf("title_go.csv"),
                ElementsAre("fire, effects, 2, Low, 3, " + ToText(SRPEngine::FrameCount), "oak, props, 1, High, 0, " + frame));
}

}    // namespace
}    // namespace client
