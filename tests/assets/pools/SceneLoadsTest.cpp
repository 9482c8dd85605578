/*
 * Checks how scenes are loaded from bundles: the order of requests, failed loads, how long scene
 * files stay in the cache, and a restart in mid-load. Scripts ask for scenes through a Lua helper
 * whose callback appends to the list heard; Wait then runs frames by hand, and TakeLoaded reads
 * and clears that list. The services keep their state in statics, so a restart inside a test stops
 * SceneLoads before the bundle cache and starts it again after the cache.
 */
#include "assets/pools/SceneLoads.h"

#include "assets/delivery/resident/WebGLBundleCache.h"
#include "core/host/SystemInfos.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "profiling/WebGLProfiles.h"
#include "render/kernel/SRPEngine.h"
#include "support/PoolsFixture.h"

namespace client {
namespace {

using testing::HasSubstr;

// Writes into a vector owned by the caller, which must live until the last event has been
// reported.
struct EventProfile : WebGLBaseProfile {
    explicit EventProfile(std::vector<std::string>& events) : events(events) {}
    void AddEventName(const std::string& eventName) override { events.push_back(eventName); }
    std::vector<std::string>& events;
};

/// Loads scenes with one object each, a mast from the bundle "props".
class SceneLoadsTest : public ScriptPoolsFixture {
protected:
    SceneLoadsTest() {
        SystemInfos::s_isAssetBundle = true;
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        // Wait calls ExecuteUpdate itself, so the engine update runs at a known place in the
        // frame.
        SRPEngine::isAutoUpdate = false;
        SceneLoads::Initialize();
        // Each callback records the scene, and adds "?" if its object did not exist yet.
        Run(R"(
            heard = {}
            function load(name, mode, after)
                SceneLoads.LoadScene("scenes/" .. name, name, Engine.Scenes.LoadMode[mode or "Single"], function(ok)
                    heard[#heard + 1] = (ok and "" or "no ") .. name .. (Engine.SceneObject.FindByPath(name) and "" or "?")
                    if after then after() end
                end)
            end)");
        const Json mast = {{"components", {{{"type", "MeshFilter"}, {"mesh", "@mast.mesh"}}}}};
        Publish("props",
                {{"mast", "SceneObject", mast}, {"mast.mesh", "Mesh", {{"geometry", {{"block", 0}}}}, {Mesh::Cube()->Encode()}}});
    }
    ~SceneLoadsTest() override {
        SceneLoads::OnGameStop();
        Scene::Clear();
        SystemInfos::s_isAssetBundle = false;
    }

    // The single object carries the name of its scene, so finding an object by that name shows
    // whether the scene is there. Its template lies in "props", which therefore belongs among the
    // needs.
    void PublishScene(const std::string& name, const std::vector<std::string>& needs = {"props"}) {
        const Json object = {{"name", name}, {"template", "@props:mast"}};
        Publish("scenes/" + name, {{name + ".scene", "Scene", {{"objects", {object}}}}}, 1000, needs);
    }
    static void Wait(int frames = 1) {
        while (frames-- > 0) {
            Pass();
            SRPEngine::ExecuteUpdate();
            SceneLoads::Update();
            Scene::FinishLoad();
        }
    }
    std::string TakeLoaded() {
        const std::string text = Get("table.concat(heard, ' ')");
        Run("heard = {}");
        return text;
    }
};

TEST_F(SceneLoadsTest, ScenesReplaceEachOtherInOrderAndAddedOnesDoNotWait) {
    for (const char* name : {"hill", "lake", "fair"}) PublishScene(name);
    SceneObject::Create("kept").isKeptAcrossScenes = true;
    SceneObject::Create("old");
    WebGLProfiles::OpenProfile();
    std::vector<std::string> events;
    WebGLProfiles::profileList[0] = std::make_unique<EventProfile>(events);
    // Single loads queue up: hill, nowhere, lake. The additive fair starts right after hill
    // without waiting for the other two, and the second fair is requested inside lake's callback.
    // The events below show the order of starts, while heard shows the order of completion.
    Run("load('hill') load('nowhere') load('lake', 'Single', function() load('fair', 'Additive') end) load('fair', 'Additive')");
    Wait(20);
    EXPECT_EQ(TakeLoaded(), "hill no nowhere? fair lake fair") << "the last request is additive and does not wait";
    EXPECT_FALSE(Scene::Find("old"));
    EXPECT_TRUE(Scene::Find("kept"));
    EXPECT_FALSE(Scene::Find("hill"));
    EXPECT_TRUE(Scene::Find("lake"));
    EXPECT_EQ(Scene::GetName(), "lake");
    // Hill, lake and both loads of fair count, the failed nowhere does not. Each of the four has
    // one mast with the cube mesh.
    EXPECT_EQ(SceneLoads::totalLoadTimes, 4);
    EXPECT_EQ(SceneLoads::totalLoadMeshSize, 4 * WebGLMemory::CalcMeshSize(*Mesh::Cube()));
    EXPECT_EQ(log.Count("BigBug"), 0);
    EXPECT_EQ(log.Count("[SceneLoads] LoadSceneInSceneItem Fail, scenes/nowhere, nowhere, Single"), 1);
    WebGLProfiles::OnGameStop();
    EXPECT_THAT(events, testing::ElementsAre("OnLoadScene hill", "OnLoadScene fair", "OnLoadScene nowhere", "OnLoadScene lake",
                                             "OnLoadScene fair"));
}

TEST_F(SceneLoadsTest, AFailedLoadKeepsTheOldSceneAndHoldsNoBundles) {
    // Hill needs a bundle that is not published, empty has no scene in it, and the object of
    // broken has the key "nmae" where PublishScene writes "name".
    PublishScene("hill", {"props", "lost"});
    PublishScene("lake");
    Publish("scenes/empty", {});
    Publish("scenes/broken", {{"broken.scene", "Scene", {{"objects", {{{"nmae", "x"}}}}}}});
    SceneObject::Create("old");
    Run("load('hill') load('empty') load('broken') load('empty', 'Additive') load('', 'Additive')");
    Wait(30);
    // An additive request can be answered before single ones that were made earlier. The old scene
    // is still there because none of these loads succeeded.
    EXPECT_EQ(TakeLoaded(), "no ? no hill? no empty? no empty? no broken?");
    EXPECT_TRUE(Scene::Find("old"));
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 0);

    Run("local function again() load('hill', 'Single', again) end again() load('lake')");
    Wait(30);
    EXPECT_TRUE(Scene::Find("lake")) << "a callback that retries for ever must not block other scenes";
}

TEST_F(SceneLoadsTest, TheMemoryOfTheDeviceDecidesHowManyOldScenesKeepTheirFiles) {
    const std::vector<std::string> names = {"a", "empytscene", "b", "c", "d", "e"};
    for (const std::string& name : names) PublishScene(name);
    PublishScene("last");
    const struct {
        MemoryCapacity capacity;
        std::string left;
    } cases[] = {{MemoryCapacity::Big, "a b c d e last"}, {MemoryCapacity::Normal, "c d e last"}, {MemoryCapacity::Low, ""}};
    // Big memory leaves five old scenes besides last, normal leaves three, and low leaves nothing,
    // not even the current one. The files of "empytscene" are gone even with big memory, although
    // those of the older "a" remain, so it takes no place among the five.
    for (const auto& test : cases) {
        WebGLMemory::memoryCapacity = test.capacity;
        for (const std::string& name : names) Run("load('" + name + "')");
        Run("load('last')");
        Wait(100);
        EXPECT_THAT(TakeLoaded(), HasSubstr("e last"));
        std::string left;
        for (const std::string name : {"a", "empytscene", "b", "c", "d", "e", "last"})
            if (WebGLBundleCache::IsExistsBundle("scenes/" + name)) left += (left.empty() ? "" : " ") + name;
        EXPECT_EQ(left, test.left);
        EXPECT_TRUE(Scene::Find("last")->GetComponent<MeshFilter>()->mesh) << "the mesh outlives its file";
        // A restart empties the cache, so bundles kept in one case do not count in the next.
        SceneLoads::OnGameStop();
        WebGLBundleCache::OnGameStop();
        WebGLBundleCache::Initialize();
        SceneLoads::Initialize();
    }
}

TEST_F(SceneLoadsTest, AddedScenesGiveTheirFilesBackWhenTheyHaveEnded) {
    for (const char* name : {"hill", "fair", "lake"}) PublishScene(name);
    Run("load('hill', 'Single', function() load('fair', 'Additive') end)");
    Wait(20);
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("scenes/fair"));
    Scene::Find("fair")->isKeptAcrossScenes = true;
    Run("load('lake')");
    Wait(20);
    EXPECT_EQ(TakeLoaded(), "hill fair lake");
    EXPECT_FALSE(WebGLBundleCache::IsExistsBundle("scenes/fair"));
    EXPECT_TRUE(WebGLBundleCache::IsExistsBundle("scenes/hill")) << "its bundle is kept for a while";
    EXPECT_TRUE(Scene::Find("fair")->GetComponent<MeshFilter>()->mesh) << "the kept object still has its mesh";
}

TEST_F(SceneLoadsTest, ARestartDuringALoadCallsNoCallbackAndHoldsNoBundles) {
    for (const char* name : {"hill", "lake"}) PublishScene(name);
    // The restart comes after 0 to 7 frames, so it meets the three loads at different stages.
    for (int frames = 0; frames < 8; ++frames) {
        Run("load('hill') load('lake') load('hill', 'Additive')");
        Wait(frames);
        SceneLoads::OnGameStop();
        WebGLBundleCache::OnGameStop();
        // Callbacks that ran before the stop are legitimate and are dropped here; from now on the
        // list must stay empty.
        TakeLoaded();
        WebGLBundleCache::Initialize();
        SceneLoads::Initialize();
        Wait(10);
        EXPECT_EQ(TakeLoaded(), "") << frames;
        EXPECT_EQ(WebGLBundleCache::totalAbCount, 0) << frames << ": what comes late is given back";
        EXPECT_EQ(SceneLoads::totalLoadTimes, 0);
    }
}

}    // namespace
}    // namespace client
