// The meshes of a map: which are loaded, in which order, and which are not.

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLBundleCache.h"
#include "engine/physics/Physics.h"
#include "scene/parts/PartsFixture.h"

namespace client {
namespace {

class MeshsTest : public PartsFixture {
protected:
    static bool WasFetched(const std::string& bundle) {
        return WebGLLoadUtility::IsDownloaded("scenes/map/cove/scenemeshs/" + bundle);
    }
    int CountMeshes() {
        int count = 0;
        for (int i = 0; i < static_cast<int>(data->renderers.size()); ++i) count += MeshOf(i) ? 1 : 0;
        return count;
    }
};

TEST_F(MeshsTest, HighPriorityMeshesAreLoadedFirstAndThenHitByRays) {
    PublishMeshes("high", {"2_1"});
    PublishMeshes("base", {"0_2"});
    PublishMeshes("1_3", {"1_3"});
    RSceneData::RendererItem& ground = AddThing({0, -2, 0}, 1, 2);
    ground.renderingLayerMask |= highPriority;
    ground.useCollider = 1;
    AddThing({}, 2, 0);
    AddThing({}, 3, 1);
    AddThing({500, 0, 0}, 4, 1);    // far away
    Build();
    std::string seen;
    StartLoad();
    meshs.StartLoadMesh([&](bool ok) {
        const auto hit = Physics::Raycast({{0.3f, 5, 0.2f}, {0, -1, 0}});
        seen = Format("{0} {1} of {2} meshes, ground at {3}", ok, CountMeshes(), data->renderers.size(), hit ? hit->point.y : 0);
    });
    EXPECT_EQ(seen, "");
    Frame();
    EXPECT_EQ(seen, "True 1 of 4 meshes, ground at -2");
    Frame(3);
    EXPECT_EQ(CountMeshes(), 3);
    EXPECT_FALSE(WasFetched("1_4"));

    culling.SetCenterPosition({500, 0, 0});
    Frame(20);
    EXPECT_TRUE(RendererOf(0).isForcedOff);
    const auto hit = Physics::Raycast({{0.3f, 5, 0.2f}, {0, -1, 0}});
    EXPECT_TRUE(hit && hit->point.y == -2) << "it is still ground";
}

TEST_F(MeshsTest, OthersAreDownloadedFiveAtATimeAndCreatedFiveAFrame) {
    std::vector<std::string> names;
    for (int i = 0; i < 12; ++i) {
        PublishMeshes(Format("1_{0}", i), {Format("1_{0}", i)});
        AddThing({}, i, 1);
        names.push_back(Format("0_{0}", 100 + i));
        AddThing({}, 100 + i, 0);
    }
    PublishMeshes("base", names);
    Build();
    StartLoad();
    const auto count = [&] {
        int fetched = 0;
        for (int i = 0; i < 12; ++i) fetched += WasFetched(Format("1_{0}", i));
        return fetched + WasFetched("base");
    };
    EXPECT_EQ(count(), 5);
    int last = 0;
    for (int frame = 0; frame < 30 && last < 24; ++frame) {
        Frame();
        EXPECT_LE(CountMeshes(), last + 5);
        last = CountMeshes();
    }
    EXPECT_EQ(last, 24);
}

TEST_F(MeshsTest, ARequestIsCancelledUnlessOtherRenderersNeedTheMesh) {
    for (int i = 0; i < 8; ++i) {
        PublishMeshes(Format("1_{0}", i), {Format("1_{0}", i)});
        AddThing({}, i, 1);
    }
    AddThing({0, 0, 60}, 7, 1);    // visible from both ends
    Build();
    StartLoad();
    EXPECT_FALSE(WasFetched("1_6"));
    culling.SetCenterPosition({0, 0, 100});
    culling.Update();
    Frame(20);
    EXPECT_FALSE(WasFetched("1_6"));
    EXPECT_TRUE(MeshOf(8));
    EXPECT_FALSE(MeshOf(7));
    culling.SetCenterPosition({});
    Frame(20);
    EXPECT_EQ(CountMeshes(), 9);
}

TEST_F(MeshsTest, FailedDownloadsAreRetriedAndDoNotDelayTheMap) {
    AddThing({}, 1, 2).renderingLayerMask |= highPriority;
    AddThing({}, 2, 1);
    Build();
    StartLoad();
    EXPECT_EQ(completions, "material+ mesh+ ");
    Frame(3, 1.1);
    PublishMeshes("high", {"2_1"});
    Frame(3, 1.1);
    EXPECT_TRUE(MeshOf(0));
    Frame(30, 1.1);
    PublishMeshes("1_2", {"1_2"});
    Frame(3, 61);
    EXPECT_TRUE(MeshOf(1)) << "it comes even after a long outage";
    EXPECT_EQ(log.Count("[SceneMeshLoader] ReqDownloadAssetBundle，下载mesh失败"), 1);
}

TEST_F(MeshsTest, AfterALongOutageBundlesComeOneAtATime) {
    constexpr int things = 10;
    for (int i = 0; i < things; ++i) AddThing({}, i, 1).renderingLayerMask |= i % 2 ? highPriority : 0;
    Build();
    StartLoad();
    Frame(30, 1.1);
    for (int i = 0; i < things; ++i) PublishMeshes(Format("1_{0}", i), {Format("1_{0}", i)});
    Frame(1, 61);    // the longest pause
    int last = 0;
    for (int frame = 0; frame < 100 && last < things; ++frame) {
        Frame();
        int fetched = 0;
        for (int i = 0; i < things; ++i) fetched += WasFetched(Format("1_{0}", i));
        EXPECT_LE(fetched, last + 1);
        last = fetched;
    }
    Frame(3);
    EXPECT_EQ(CountMeshes(), things);
}

TEST_F(MeshsTest, AMissingMeshDoesNotAffectTheOthers) {
    PublishMeshes("base", {"0_1", "0_2"});
    for (const int mesh : {9, 1, 2}) AddThing({}, mesh);
    Build();
    StartLoad();
    Frame(5);
    EXPECT_EQ(CountMeshes(), 2);
    EXPECT_EQ(log.Count("[SceneMeshLoader] UpdateLoading，加载mesh失败"), 1);
}

TEST_F(MeshsTest, AReloadedMapReusesItsMeshesAndLateDownloadsAreReleased) {
    PublishMeshes("base", {"0_1", "0_2"});
    PublishMeshes("1_3", {"1_3"});
    AddThing({}, 1);
    AddThing({}, 2);
    Build();
    StartLoad();
    Frame(3);
    const Ref<Mesh> mesh = MeshOf(0);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0) << "the file is not needed any more";

    Release();
    AddThing({}, 3, 1);
    Build();
    StartLoad();
    EXPECT_EQ(MeshOf(0), mesh);
    EXPECT_EQ(CountMeshes(), 2);
    Release();    // during the download of the third one
    Frame(3);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);

    Build();
    StartLoad();
    Frame(3);
    EXPECT_EQ(CountMeshes(), 3);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

}    // namespace
}    // namespace client
