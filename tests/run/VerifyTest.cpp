// The profile that loads all templates and all scenes once, and reports their errors to the server.

#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/SceneLoads.h"
#include "engine/base/MainThread.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/volumes/Volume.h"
#include "engine/object/Scene.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLErrorLogProfile.h"
#include "profiling/verify/WebGLVerifyProfiles.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "scene/optimize/ISceneOptimize.h"

namespace client {
namespace {

using testing::HasSubstr;
using testing::Not;
using ProfileState = WebGLVerifyProfiles::ProfileState;

class VerifyTest : public GameFixture {
protected:
    /// Starts a game with these source files, by their path below "bundles".
    void StartWith(const std::map<std::string, Json>& files) {
        std::map<std::string, std::string> sources;
        for (const auto& [path, content] : files) sources["bundles/" + path] = content.dump();
        Start("function GetLuaProfileName() return 'test' end",
              {{"useProfile", true}, {"reportUrl", ServerUrl() + "/profile/report"}}, sources);
        OpenView();
    }
    void OpenView() {
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
        RunFrames(50);    // until the start has finished its loads
        Check().Start();
    }
    static WebGLVerifyProfiles& Check() { return WebGLProfiles::GetProfile<WebGLVerifyProfiles>(); }
    /// Presses the button again after that many frames, unless the check has ended already.
    void StopAfter(int frames, void (WebGLVerifyProfiles::*press)()) {
        RunFrames(frames);
        if (Check().GetProfileState() != ProfileState::None) (Check().*press)();
    }
    testing::AssertionResult FinishCheck() {
        return RunUntil([] { return Check().GetProfileState() == ProfileState::None; });
    }
    /// Returns the part of the uploaded report between the two titles.
    std::string ReadFindings(const std::string& first, const std::string& last) {
        std::string report;
        EXPECT_TRUE(RunUntil([&] {
            for (const std::string& request : TakeRequests())
                if (request.find("test_errorlog.txt") != request.npos) report = request;
            return !report.empty();
        }));
        const std::size_t start = report.find(first), end = report.find(last);
        if (start == report.npos || end == report.npos) return "titles are missing";
        return report.substr(start, end - start);
    }
    static std::vector<std::string> RootNames() {
        std::vector<std::string> names;
        for (const SceneObject* root : Scene::Roots()) names.push_back(root->name);
        return names;
    }
    /// A template. If it is broken, it has a component in the wrong place, which logs an error when an instance is created.
    static Json Template(const char* name, bool isBroken) {
        return {{"name", name}, {"components", {{{"type", isBroken ? "SceneOptimize" : "SRPEffect"}}}}};
    }
    static Json Map(const Json& root) { return {{"objects", {root}}}; }
    static Json Main() {
        return {{"name", "Main"},
                {"components", {{{"type", "SceneOptimize"}, {"sceneDriverPos", {5, 0, 5}}}}},
                {"children", {{{"name", "Models"}}}}};
    }
};

TEST_F(VerifyTest, ABrokenTemplateStandsInTheReportAndNothingStaysBehind) {
    StartWith({{"actors/good_template/one.template.json", Template("One", false)},
               {"actors/good_template/two.template.json", Template("Two", false)},
               {"actors/empty_template/note.asset.json", {{"type", "AudioGroup"}}},
               {"actors/lost_template/lost.template.json", Template("Lost", false)},
               {"effects2/broken_template/cracked.template.json", Template("Cracked", true)}});
    SetAnswers({{FindDownload("/actors/lost_template"), ""}});
    const std::vector<std::string> roots = RootNames();
    const std::size_t bundles = AssetBundle::GetLoaded().size();

    Check().OnClickTemplateBtn();
    std::set<std::string> copies;
    ASSERT_TRUE(RunUntil([&] {
        for (const SceneObject* copy : Scene::Find("GameRoot/EffectLayer")->GetChildren()) copies.insert(copy->name);
        for (const std::string& name : RootNames())
            if (name.ends_with("(ProfileVerify)")) copies.insert(name);
        return Check().GetProfileState() == ProfileState::None;
    }));
    EXPECT_FALSE(copies.empty()) << "some copies live long enough to be seen between frames";
    EXPECT_THAT(ReadFindings("开始Template检测", "完成Template检测"), HasSubstr("Cracked(Clone)"));
    RunFrames(1);
    EXPECT_EQ(RootNames(), roots);
    EXPECT_EQ(AssetBundle::GetLoaded().size(), bundles);

    // Stop the check at different moments.
    for (int frames = 0; frames < 12; ++frames) {
        Check().OnClickTemplateBtn();
        StopAfter(frames, &WebGLVerifyProfiles::OnClickTemplateBtn);
        ASSERT_TRUE(RunUntil([&] { return AssetBundle::GetLoaded().size() == bundles; })) << "after " << frames;
        ASSERT_EQ(RootNames(), roots) << "after " << frames;
        ASSERT_TRUE(Scene::Find("GameRoot/EffectLayer")->GetChildren().empty()) << "after " << frames;
    }
}

TEST_F(VerifyTest, ABrokenMapStandsInTheReportAndThePlayerStaysWhereHeIs) {
    Json cracked = Main();
    cracked["children"] = {{{"name", "Waters"}}};
    StartWith({{"scenes/map/cove_main/cove_main.scene.json", Map(Main())},
               {"scenes/map/cracked_main/cracked_main.scene.json", Map(cracked)},
               {"scenes/map/q27_map2_main/q27_map2_main.scene.json", Map(Main())}});
    SceneObject& house = SceneObject::Create("House");    // belongs to the current scene
    house.tag = "MainCamera";
    house.AddComponent<Camera>();
    Volume& volume = *house.AddComponent<Volume>();
    const Ref<VolumeProfile> look = volume.profile = MakeAsset<VolumeProfile>();
    const std::vector<Ref<Texture>> lightmaps = RenderSettings::Current().lightmaps = {MakeAsset<Texture>()};
    const std::string scene = Scene::GetName();
    const std::size_t bundles = AssetBundle::GetLoaded().size();
    const std::vector<std::string> roots = RootNames();
    bool isLogEnded = false;    // the error log has its own button
    WebGLProfiles::GetProfile<WebGLErrorLogProfile>().Stop([&](bool, const std::string&) { isLogEnded = true; });
    ASSERT_TRUE(RunUntil([&] { return isLogEnded; }));
    TakeRequests();
    Check().OnClickSceneBtn();
    ASSERT_TRUE(FinishCheck());
    EXPECT_THAT(ReadFindings("开始Scene检测", "结束Scene检测"), AllOf(HasSubstr("cracked_main"), Not(HasSubstr("q27_map2"))));
    for (int frames = 0; frames < 9; ++frames) {
        ASSERT_TRUE(RunUntil([&] { return AssetBundle::GetLoaded().size() == bundles; })) << "before " << frames;
        EXPECT_EQ(Scene::GetName(), scene) << "before " << frames;
        EXPECT_EQ(RootNames(), roots) << "before " << frames;
        EXPECT_EQ(volume.profile, look) << "before " << frames;
        EXPECT_TRUE(RenderSettings::Current().lightmaps == lightmaps) << "before " << frames;
        Check().OnClickSceneBtn();
        StopAfter(frames, &WebGLVerifyProfiles::OnClickSceneBtn);
    }
    EXPECT_EQ(Scene::FindRoot("House"), &house);
}

TEST_F(VerifyTest, AWholeSceneIsLoadedAgainAfterTheCheck) {
    StartWith({{"scenes/map/cove_main/cove_main.scene.json", Map(Main())}, {"scenes/town/town.scene.json", Map(Main())}});
    const std::size_t bundles = AssetBundle::GetLoaded().size();
    SceneObject& hero = SceneObject::Create("Hero");
    hero.isKeptAcrossScenes = true;
    hero.GetTransform().SetPosition({1, 2, 3});
    bool isThere = false;
    SceneLoads::LoadScene("scenes/town", "town", SceneLoadMode::Single, [&](bool) { isThere = true; });
    ASSERT_TRUE(RunUntil([&] { return isThere; }));
    const auto town = [] { return Scene::Find("Main/Models")->GetComponentInParents<ISceneOptimize>(true); };
    town()->StartLoadEngineAssets("scenes/town", [](bool) {});
    town()->SetCenterPoint(&hero.GetTransform());

    for (const int frames : {0, 3, 6, 1000}) {
        Check().OnClickSceneBtn();
        bool hasSeenCove = false;
        if (frames < 1000) {
            StopAfter(frames, &WebGLVerifyProfiles::OnClickSceneBtn);
            Check().OnClickSceneBtn();    // while the town is being loaded again
            StopAfter(9, &WebGLVerifyProfiles::OnClickSceneBtn);
        } else {
            ASSERT_TRUE(RunUntil([&] {
                hasSeenCove |= hero.GetTransform().GetPosition() == Vector3(5, 0, 5);
                return Check().GetProfileState() == ProfileState::None;
            }));
            EXPECT_TRUE(hasSeenCove);
        }
        ASSERT_TRUE(RunUntil([&] { return Scene::GetName() == "town" && AssetBundle::GetLoaded().size() == bundles + 1; }))
            << "after " << frames;
        RunFrames(2);
        EXPECT_EQ(town()->GetEngineSceneBundleName(), "scenes/town") << "after " << frames;
        EXPECT_EQ(hero.GetTransform().GetPosition(), Vector3(1, 2, 3)) << "after " << frames;
    }
}

TEST_F(VerifyTest, ARestartEndsACheckAndTheNextGameHasItsOwn) {
    StartWith({{"actors/good_template/one.template.json", Template("One", false)},
               {"scenes/map/cove_main/cove_main.scene.json", Map(Main())}});
    for (int frames = 0; frames < 8; ++frames) {
        frames % 2 == 0 ? Check().OnClickTemplateBtn() : Check().OnClickSceneBtn();
        RunFrames(frames / 2 + 1);
        const Ref<GameRoot> root = GameRoot::Instance();
        MainThread::Post([&] { root->Restart(); });
        RunFrames(1);
        ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
        OpenView();
    }
    Check().OnClickTemplateBtn();
    EXPECT_TRUE(FinishCheck());
    Check().OnClickSceneBtn();
    EXPECT_TRUE(FinishCheck());
}

}    // namespace
}    // namespace client
