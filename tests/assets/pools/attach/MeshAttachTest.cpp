/*
 * Tests the component that fetches meshes for renderers, picks a level of detail and gives the
 * meshes back to the pool. Make builds an inactive figure with one renderer; a test activates it,
 * runs passes until the mesh has come, and compares Shown with the expected name. What a renderer
 * shows and what the component holds are separate: a mesh can stay visible after its reference has
 * gone back to the pool, so several tests also ask IsAnyMeshHeld.
 */
#include "assets/pools/attach/MeshAttach.h"

#include <random>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/tables/StringPool.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/base/Clock.h"
#include "engine/graphics/components/LineRenderer.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/components/SkinnedMeshRenderer.h"
#include "engine/object/FrameCalls.h"
#include "engine/physics/MeshCollider.h"
#include "support/AllocationCounter.h"
#include "support/AttachFixture.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

using Method = MeshAttach::LodEnableMethod;

class MeshAttachTest : public AttachFixture {
protected:
    MeshAttachTest() {
        // Index 0 is the full mesh, 1 is lod1 and 2 is lod2; Make and the tests rely on this
        // order.
        for (const char* level : {"full", "lod1", "lod2"}) numbers.push_back(NumberOf("meshes", level));
        Publish("meshes", {{"full", "Mesh", Json::object()}, {"lod1", "Mesh", Json::object()}, {"lod2", "Mesh", Json::object()}});
    }

    /// Creates an inactive object with a renderer that loads its mesh.
    MeshAttach& Make(Method method = Method::AutoEnableLevel0, int lod1 = 0, int lod2 = 0) {
        SceneObject& object = SceneObject::Create("Figure");
        // Kept inactive so that nothing is requested before the method and the meshes below are
        // set.
        object.SetActive(false);
        object.AddComponent<MeshFilter>();
        auto* renderer = object.AddComponent<MeshRenderer>();
        auto* attach = object.AddComponent<MeshAttach>();
        attach->lodEnableMethod = method;
        attach->meshs = {{renderer, numbers[0], lod1, lod2}};
        return *attach;
    }
    /// The name of the mesh that it shows.
    static std::string Shown(const MeshAttach& attach) {
        const Ref<Mesh>& mesh = attach.owner.GetComponent<MeshFilter>()->mesh;
        return mesh ? mesh->name : "";
    }

    std::vector<int> numbers;    // string ids of the full mesh and of the simpler ones
};

TEST_F(MeshAttachTest, TheMethodAndTheLevelChooseTheMesh) {
    // An automatic method falls back to the full mesh if its own level has none, even if another
    // simpler mesh exists. DynamicEnable falls back to the next finer one: level 2 without lod2
    // shows lod1, and level 1 without lod1 shows the full mesh. Level 3 shows nothing, and
    // AutoEnableLevel0 ignores a level that is set.
    const struct {
        Method method;
        int level;    // -1: not set
        bool hasLod1, hasLod2;
        const char* shown;
    } cases[] = {
        {Method::AutoEnableLevel0, -1, true, true, "full"},  {Method::AutoEnableLevel1, -1, true, true, "lod1"},
        {Method::AutoEnableLevel1, -1, false, true, "full"}, {Method::AutoEnableLevel2, -1, true, true, "lod2"},
        {Method::AutoEnableLevel2, -1, true, false, "full"}, {Method::AutoEnableLevel0, 2, true, true, "full"},
        {Method::DynamicEnable, -1, true, true, ""},         {Method::DynamicEnable, 0, true, true, "full"},
        {Method::DynamicEnable, 1, true, true, "lod1"},      {Method::DynamicEnable, 2, true, true, "lod2"},
        {Method::DynamicEnable, 2, true, false, "lod1"},     {Method::DynamicEnable, 1, false, true, "full"},
        {Method::DynamicEnable, 3, true, true, ""},
    };
    for (const auto& test : cases) {
        MeshAttach& attach = Make(test.method, test.hasLod1 ? numbers[1] : 0, test.hasLod2 ? numbers[2] : 0);
        attach.owner.SetActive(true);
        if (test.level >= 0) attach.TryDynamicEnable(test.level);
        Pass(10);
        EXPECT_EQ(Shown(attach), test.shown) << static_cast<int>(test.method) << " at level " << test.level;
        // At level 3 a figure counts as ready although it shows no mesh; a dynamic one without a
        // level does not.
        EXPECT_EQ(attach.IsCanRendering(), test.method != Method::DynamicEnable || test.level >= 0);
        Destroy(&attach.owner);
    }
    Pass();
    EXPECT_FALSE(IsAnyMeshHeld());
}

TEST_F(MeshAttachTest, AFigureThatChangesItsLevelRequestsAMissingMeshNoMoreOften) {
    // Both levels come from the bundle whose file is removed here, so neither can be loaded.
    std::filesystem::remove(data / "meshes_m");
    MeshAttach& attach = Make(Method::DynamicEnable, numbers[1]);
    attach.owner.SetActive(true);
    const int before = WebGLLoadUtility::totaDownloadCount;
    const float start = Clock::RealTime();
    const auto walk = [&] {
        // The whole seconds of the clock switch the level between 0 and 1, so a request has a
        // second at most before the other mesh is wanted.
        attach.TryDynamicEnable(static_cast<int>(Clock::RealTime()) % 2);
        Wait(0.02);
    };
    ASSERT_TRUE(WaitUntil([&] { return Clock::RealTime() > start + 60; }, walk));
    // That allows 16 * 16 = 256 downloads in 60 seconds, while the level is set about 3000 times
    // in steps of 0.02 seconds.
    constexpr int mostRequests = 16, attempts = 16;    // two in each pause, as a change of the level may cut a request short
    EXPECT_LE(WebGLLoadUtility::totaDownloadCount - before, mostRequests * attempts);
}

TEST_F(MeshAttachTest, AnotherLevelReplacesTheMeshAndTheFarthestHidesTheFigure) {
    MeshAttach& attach = Make(Method::DynamicEnable, numbers[1]);
    // The level is remembered, but its mesh is not shown until the object is active.
    attach.TryDynamicEnable(1);    // while it is inactive
    Pass(10);
    EXPECT_EQ(Shown(attach), "");
    attach.owner.SetActive(true);
    Pass(10);
    EXPECT_EQ(Shown(attach), "lod1");
    // From here to the arrival of the full mesh the figure shows lod1 but does not count as ready.
    attach.TryDynamicEnable(0);
    EXPECT_EQ(Shown(attach), "lod1") << "until the other mesh is loaded";
    EXPECT_FALSE(attach.IsCanRendering());
    Pass(10);
    EXPECT_EQ(Shown(attach), "full");
    attach.TryDynamicEnable(3);
    EXPECT_EQ(Shown(attach), "");
    EXPECT_TRUE(attach.IsCanRendering());
    EXPECT_FALSE(IsAnyMeshHeld());
}

TEST_F(MeshAttachTest, FilterColliderAndSkinGetTheirMeshes) {
    const int body = NumberOf("bodies", "body");
    // Stone gets its mesh in filter and collider, Skin in its renderer. Line has a renderer of an
    // unsupported kind, and Bare names no mesh; neither may keep the figure from becoming ready.
    const Json components = {{{"type", "MeshAttach"},
                              {"meshs",
                               {{{"renderer", "Stone"}, {"guidStrId", numbers[0]}},
                                {{"renderer", "Skin"}, {"guidStrId", body}},
                                {{"renderer", "Line"}, {"guidStrId", body}},
                                {{"renderer", "Bare"}}}}}};
    const Json stone = {{{"type", "MeshFilter"}}, {{"type", "MeshRenderer"}}, {{"type", "MeshCollider"}}};
    const Json children = {{{"name", "Stone"}, {"components", stone}},
                           {{"name", "Skin"}, {"components", {{{"type", "SkinnedMeshRenderer"}}}}},
                           {{"name", "Line"}, {"components", {{{"type", "LineRenderer"}}}}},
                           {{"name", "Bare"}, {"components", {{{"type", "MeshFilter"}}, {{"type", "MeshRenderer"}}}}}};
    Publish("bodies", {{"body", "Mesh", Json::object()}});
    Publish("people", {{"figure.template", "SceneObject", {{"components", components}, {"children", children}}}});
    Ref<SceneObject> figure;
    const int id = SceneObjects::Create(
        "people", "figure.template", true, [&](int, SceneObject* made) { figure = made; }, LoadPriority::Normal);
    Pass(20);
    ASSERT_TRUE(figure);
    // This takes a reference of its own, which has to go back to the pool, or IsAnyMeshHeld would
    // be true at the end.
    const Ref<Mesh> full = MeshPools::Instance().TryGetOrLoadMesh("meshes", "full", LoadPriority::Normal, false);
    ASSERT_TRUE(full);
    MeshPools::Instance().ReleaseMesh("meshes", "full");
    EXPECT_EQ(figure->Find("Stone")->GetComponent<MeshFilter>()->mesh, full);
    EXPECT_EQ(figure->Find("Stone")->GetComponent<MeshCollider>()->GetMesh(), full);
    EXPECT_EQ(figure->Find("Skin")->GetComponent<SkinnedMeshRenderer>()->mesh->name, "body");
    EXPECT_TRUE(figure->GetComponent<MeshAttach>()->IsCanRendering()) << "even without a mesh for the last renderer";
    EXPECT_EQ(log.Count("不支持的Renderer类似"), 1);

    SceneObjects::Release(id);
    EXPECT_FALSE(IsAnyMeshHeld()) << "the copy is pooled, but its meshes are released";
}

TEST_F(MeshAttachTest, MeshesArePreloadedOnlyOnRequest) {
    Publish("people", {{"figure.template",
                        "SceneObject",
                        {{"components",
                          {{{"type", "MeshFilter"}},
                           {{"type", "MeshRenderer"}},
                           {{"type", "MeshAttach"}, {"meshs", {{{"renderer", "."}, {"guidStrId", numbers[0]}}}}}}}}}});
    // Copies under this inactive parent are not enabled, so their meshes are loaded only on
    // explicit request.
    SceneObject& hall = SceneObject::Create("Hall");
    hall.SetActive(false);
    int made = 0;
    const SceneObjects::CompleteCallback note = [&](int, SceneObject* figure) { made += figure != nullptr; };
    SceneObjects::Create("people", "figure.template", true, note, LoadPriority::Normal, &hall.GetTransform());
    Pass(20);
    EXPECT_EQ(made, 1);
    EXPECT_EQ(MeshPools::Instance().GetMeshCount(), 0) << "it is not visible";
    // CreateAndAttachInId has the meshes loaded for an invisible copy too. The first copy is still
    // in use, so this one is another, and the count of 1 below comes from it alone.
    SceneObjects::CreateAndAttachInId(StringPool::LuaStringToId("people"), StringPool::LuaStringToId("figure.template"), true,
                                      note, LoadPriority::Normal, &hall.GetTransform());
    Pass(20);
    EXPECT_EQ(made, 2);
    EXPECT_EQ(MeshPools::Instance().GetMeshCount(), 1);
}

TEST_F(MeshAttachTest, DisablingAComponentCancelsOnlyItsOwnRequest) {
    // Both want the same mesh, so cancelling the request of first must leave that of second alone.
    MeshAttach &first = Make(), &second = Make();
    first.owner.SetActive(true);
    second.owner.SetActive(true);
    first.SetEnabled(false);
    Pass(10);
    EXPECT_EQ(Shown(first) + "," + Shown(second), ",full");
    EXPECT_TRUE(IsAnyMeshHeld());
    second.SetEnabled(false);
    EXPECT_EQ(Shown(second), "full") << "the renderer keeps its mesh";
    EXPECT_FALSE(second.IsCanRendering());
    EXPECT_FALSE(IsAnyMeshHeld());
}

TEST_F(MeshAttachTest, FramesWithLoadedMeshesAllocateNothing) {
    MeshAttach& attach = Make();
    attach.owner.SetActive(true);
    // Loading may allocate, so it has to be over before the count is taken.
    Pass(10);
    ASSERT_TRUE(attach.IsCanRendering());
    const int before = CountAllocations();
    for (int frame = 0; frame < 3; ++frame) {
        MeshPools::Instance().Update();
        FrameCalls::RunFrame();
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(MeshAttachTest, ANewMeshIdReplacesTheMeshOfItsRendererAlone) {
    MeshAttach& attach = Make();
    const Renderer* renderer = attach.meshs[0].renderer.Get();
    attach.owner.SetActive(true);
    Pass(10);
    // Neither call may start a load: the first names no renderer, and the second gives the id that
    // is already in use.
    attach.ChangeRendererUseMeshData(nullptr, numbers[2], 0, 0);
    attach.ChangeRendererUseMeshData(renderer, numbers[0], 0, 0);
    EXPECT_TRUE(attach.IsCanRendering()) << "nothing has changed";
    attach.ChangeRendererUseMeshData(renderer, numbers[1], 0, 0);
    EXPECT_FALSE(attach.IsCanRendering());
    Pass(10);
    EXPECT_EQ(Shown(attach), "lod1");
    EXPECT_EQ(attach.GetMeshItem(renderer)->guidStrId, numbers[1]);
    std::set<std::string> bundles;
    attach.GetAttachABNames(bundles);
    EXPECT_EQ(bundles, std::set<std::string>{"meshes"});
    // Id 0 means no mesh. Unlike disabling the component, this clears the filter at once.
    attach.ChangeRendererUseMeshData(renderer, 0, 0, 0);
    EXPECT_EQ(Shown(attach), "") << "the old mesh can be unloaded at any time";
}

/// After random changes, no mesh and no request is left over.
TEST_F(MeshAttachTest, AfterRandomStepsNothingIsHeld) {
    constexpr int steps = 10000, mostFigures = 20;
    const int missing = NumberOf("meshes", "missing");
    static int unknown = 1000000;    // another one in each run, as it is logged once in the process
    ++unknown;
    // missing has a number but no published asset, unknown belongs to no asset, and 0 means no
    // mesh. These three make up half of the six numbers that are drawn below.
    numbers.insert(numbers.end(), {missing, unknown, 0});
    std::mt19937 random(1);
    const auto pick = [&](std::size_t count) { return static_cast<std::size_t>(random() % count); };
    std::vector<Ref<MeshAttach>> figures;
    const auto destroyAll = [&] {
        // std::exchange empties figures first, so the list holds no destroyed figure.
        // FinishDestroys then carries out the pending destruction before the pool starts again.
        for (const Ref<MeshAttach>& attach : std::exchange(figures, {})) Destroy(&attach->owner);
        FinishDestroys();
    };
    for (int step = 0; step < steps; ++step) {
        // Steps 999, 1999 and so on to 9999 restart the pool, ten times in all. Components that
        // still hold meshes go away while the pool is stopped, which must not disturb its next
        // start.
        if (step % 1000 == 999) {    // a restart: the figures are destroyed after the pools have stopped
            MeshPools::Instance().OnGameStop();
            destroyAll();
            MeshPools::Instance().Initialize();
        }
        if (figures.size() < mostFigures && pick(3) == 0) {
            constexpr Method methods[] = {Method::AutoEnableLevel0, Method::AutoEnableLevel1, Method::DynamicEnable,
                                          Method::AutoEnableLevel2};
            figures.push_back(&Make(methods[pick(4)], numbers[pick(numbers.size())], numbers[pick(numbers.size())]));
        }
        if (figures.empty()) continue;
        const std::size_t place = pick(figures.size());
        MeshAttach& attach = *figures[place];
        // Two of the nine numbers change the activity, two run a frame, and the other five do one
        // thing each.
        switch (pick(9)) {
            case 0:
            case 1:
                attach.owner.SetActive(pick(3) > 0);
                break;
            case 2:
                attach.SetEnabled(pick(3) > 0);
                break;
            case 3:
                attach.TryDynamicEnable(static_cast<int>(pick(4)));
                break;
            case 4:
                attach.SetLoadPriority(static_cast<LoadPriority>(pick(static_cast<std::size_t>(LoadPriority::MaxPriorityCount))));
                break;
            case 5:
                attach.ChangeRendererUseMeshData(attach.meshs[0].renderer.Get(), numbers[pick(numbers.size())], 0, numbers[0]);
                break;
            case 6:
                Destroy(&attach.owner);
                // The figure leaves the list in the same step, so that no later step picks it
                // while it waits to be destroyed.
                figures.erase(figures.begin() + static_cast<std::ptrdiff_t>(place));
                break;
            default:
                Pass();
        }
    }
    destroyAll();
    // Gives requests still on their way time to end before the counts are checked.
    Pass(50);
    EXPECT_FALSE(IsAnyMeshHeld());
    EXPECT_EQ(WebGLAssetPools::GetTotalPoolWaitDownloadCount() + WebGLAssetPools::GetTotalPoolWaitLoadCount(), 0);
    EXPECT_EQ(log.Count("BigBug"), 0);
    EXPECT_EQ(log.Count("GuidToPath"), 1) << "an unknown id is logged once";
}

}    // namespace
}    // namespace client
