#include <random>

#include "actors/animation/ActorAnimController.h"
#include "actors/render/ActorRender.h"
#include "core/GameRoot.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "run/GameFixture.h"

namespace client {
namespace {

/// Creates villagers of the sample, with a camera that looks along z.
class FigureTest : public GameFixture {
protected:
    void Begin() {
        Start(R"(
            local camera = Engine.SceneObject("Camera"):AddComponent("Camera")
            camera.sceneObject.tag = "MainCamera"
            figures, scarfs = {}, {}
            function Meet(count, z)
                local crowd = Engine.SceneObject("Crowd").transform    -- they are there before anybody can place them
                crowd.position = Vector3(0, 0, z)
                for i = 1, count do
                    SceneObjects.Create("actors/villager", "villager.template", true, function(_, figure)
                        if not figure then return end
                        figures[#figures + 1] = figure
                        figure.name = "Figure" .. #figures
                        figure.transform.localPosition = Vector3(i % 10 - 5, 0, 0)
                        figure:GetComponent("ActorRender"):SetUseMeshLODLevel(0)
                        if not isClothed then figure:GetComponent("ActorRender"):SetRenderingValue(false, 7) end
                    end, LoadPriority.Normal, crowd)
                end
            end
            function ExecuteGm(command) assert(loadstring(command))() end)",
              // Without further packs, bundles are only downloaded when they are needed.
              Json::object(),
              {{"game.json", R"({"packs": {"initres": ["misc/bundle", "misc/material", "shaders", "uis/screens"]}})"},
               {"bundles/actors/villager/villager.actor.json",
                R"({"loops": ["idle", "walk"], "late": ["wave"], "parts": ["scarf.gltf"], "coarser": [0.5, 0.25]})"}});
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    }
    static void Tell(const std::string& script) { GameRoot::Instance()->ExecuteGm(script); }
    static SceneObject* Figure(int number) { return Scene::Find("Crowd/Figure" + std::to_string(number)); }
    /// Whether any renderer of the figure is visible.
    static bool IsShown(const ActorRender& look) {
        const auto isShown = [](const ActorRender::RenderItem& item) {
            return item.renderer && item.renderer->IsActiveAndEnabled() && !item.renderer->isForcedOff;
        };
        return std::any_of(look.renderList.begin(), look.renderList.end(), isShown);
    }
    static bool IsShown(int figure) { return IsShown(*Figure(figure)->GetComponent<ActorRender>()); }
    /// The number of requests for each bundle since the last call.
    std::map<std::string, int> CountRequests() {
        std::map<std::string, int> counts;
        for (const std::string& path : TakeRequests()) {
            const std::size_t md5 = path.rfind('_');
            if (path.starts_with("/actors/") || path.starts_with("/scenes/")) ++counts[path.substr(0, md5)];
        }
        return counts;
    }
};

TEST_F(FigureTest, FiguresFetchWhatIsSeenOfThem) {
    constexpr int count = 50;
    using Counts = std::map<std::string, int>;
    Begin();
    TakeRequests();
    Tell("Meet(50, -20)");
    ASSERT_TRUE(RunUntil([] { return Figure(count) != nullptr; }));
    RunFrames(3 * count);
    EXPECT_EQ(CountRequests(), (Counts{{"/actors/villager", 1}})) << "they stand behind the camera";
    EXPECT_FALSE(IsShown(1));

    Tell("for _, figure in ipairs(figures) do figure.transform.position = Vector3(0, 0, 12) end");
    ASSERT_TRUE(RunUntil([] {
        for (int i = 1; i <= count; ++i)
            if (!IsShown(i)) return false;
        return true;
    }));
    const Counts seen = CountRequests();
    EXPECT_EQ(seen.at("/actors/villager_meshes"), 1);
    EXPECT_EQ(seen.count("/actors/villager_wave"), 0u);

    Tell("for _, figure in ipairs(figures) do figure:GetComponent('Animator'):SetTrigger('wave') end");
    const ActorAnimController& late = *Figure(1)->GetComponent<ActorAnimController>();
    RunFrames(2);
    ASSERT_TRUE(RunUntil([&] { return late.setting->IsAllOVerrided(); }));
    EXPECT_EQ(CountRequests(), (Counts{{"/actors/villager_wave", 1}}));

    Tell(R"(figures[1].transform.position = Vector3(0, 0, 80)
        figures[1]:GetComponent("ActorRender"):SetIsUseLODCulling(true, 0))");
    const SkinnedMeshRenderer& skin = *Figure(1)->GetComponentInChildren<SkinnedMeshRenderer>();
    EXPECT_TRUE(RunUntil([&] { return skin.mesh && skin.mesh->name.find("_lod2") != std::string::npos; }));
}

TEST_F(FigureTest, NobodyIsSeenHalfDressed) {
    Begin();
    std::map<std::string, std::string> failures;
    for (const char* folder : {"actors/villager_meshes", "actors/villager_scarf_meshes", "scenes/map/isle/env_textures"}) {
        const Path path = this->folder / "game/server" / folder;
        for (const auto& file : std::filesystem::directory_iterator(path.parent_path()))
            if (file.path().filename().string().starts_with(path.filename().string() + "_"))
                failures["/" + (Path(folder).parent_path() / file.path().filename()).string()] = "";
    }
    ASSERT_GE(failures.size(), 3u);
    SetAnswers(failures);
    Tell(R"(isClothed = true
        Meet(1, 8)
        SceneObjects.Create("actors/villager_scarf", "scarf.template", true, function(_, part)
            part.name = "Scarf"
            part:GetComponent("ActorRender"):SetUseMeshLODLevel(0)
        end, LoadPriority.Normal))");
    ASSERT_TRUE(RunUntil([] { return Figure(1) != nullptr; }));
    RunFrames(20);
    EXPECT_FALSE(IsShown(1));
    // The parts arrive one after the other, but all show in the same frame.
    while (!failures.empty()) {
        failures.erase(failures.begin());
        SetAnswers(failures);
        SceneObject* scarf = Scene::Find("Scarf");
        if (scarf && !scarf->GetParent())
            Tell(R"(local scarf = Engine.SceneObject.FindByPath("Scarf")
                scarf.transform:SetParent(figures[1].transform, false)
                scarf:GetComponent("Bones"):BindBones(figures[1]:GetComponent("BindBones")))");
        for (int i = 0; i < 100; ++i) {
            RunFrames(1);
            if (!IsShown(1)) continue;
            const ActorRender& body = *Figure(1)->GetComponent<ActorRender>();
            for (const ActorRender* look :
                 {&body, Figure(1)->Find("Scarf") ? Figure(1)->Find("Scarf")->GetComponent<ActorRender>() : &body}) {
                EXPECT_TRUE(IsShown(*look));
                for (const Ref<SkinnedMeshRenderer>& skin : look->GetSkinnedMeshRenderers())
                    EXPECT_TRUE(skin->mesh && skin->GetMaterial()->GetTexture("_MainTex"));
            }
        }
    }
    EXPECT_TRUE(RunUntil([] { return IsShown(1); }));
}

/// Creates, dresses, fades and releases or destroys figures at random moments, a hundred before each restart. For a long run, set
/// FIGURES=2000.
TEST_F(FigureTest, TwoHundredFiguresLeaveNothingBehind) {
    Begin();
    constexpr int figures = 100;
    const char* wish = std::getenv("FIGURES");
    const int games = (wish ? std::atoi(wish) : 200) / figures;
    std::mt19937 random(games);
    const auto live = [&] {
        Tell("Meet(" + std::to_string(figures) + ", 10)");
        for (int i = 0; i < figures; ++i) {
            RunFrames(1);
            // Figures that were removed earlier are no longer in the list.
            const std::string number = std::to_string(1 + random() % figures);
            const std::string one = "local i, one = " + number + ", figures[" + number + R"(]
                if not one then return end
                local look = one:GetComponent("ActorRender")
                local function GiveBack()
                    if figures[i] == one then
                        figures[i] = nil
                        if scarfs[i] then
                            scarfs[i]:GetComponent("Bones"):UnBindBones()
                            SceneObjects.ReleaseInObj(scarfs[i])
                        end
                        look:Clear()
                        SceneObjects.ReleaseInObj(one)
                    end
                end
                local function Dress()
                    SceneObjects.Create("actors/villager_scarf", "scarf.template", true, function(_, scarf)
                        if figures[i] ~= one or scarfs[i] then return SceneObjects.ReleaseInObj(scarf) end
                        scarfs[i] = scarf
                        scarf:GetComponent("ActorRender"):SetUseMeshLODLevel(0)
                        scarf:GetComponent("Bones"):BindBones(one:GetComponent("BindBones"))
                    end, LoadPriority.Normal, one.transform)
                end )";
            const char* const acts[] = {"Dress()",
                                        "Dress()",
                                        "one:GetComponent('BindBones'):UseBoneOptimize(true)",
                                        "look:PlayFadeEffect(false, 0.1, GiveBack)",
                                        "look:PlayFadeEffect(true, 0.1, nil)",
                                        "look:TryCreateGhost()",
                                        "look:SetIsGray(true)",
                                        "look:SetMaterialQuality(3)",
                                        "one:GetComponent('Animator'):SetTrigger('wave')",
                                        "one:SetActive(not one.activeSelf)",
                                        "one.transform.position = Vector3(0, 0, -50)",
                                        "GiveBack()",
                                        "figures[i] = nil Engine.SceneObject.Destroy(one)"};
            Tell(one + acts[random() % std::size(acts)]);
        }
    };
    for (int game = 0; game < games; ++game) {
        live();
        GameRoot::Instance()->Restart();
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted() && !Figure(1); }));
        EXPECT_EQ(ActorRender::GetTotalWaitPlaneTestCount(), 0);
    }
}

}    // namespace
}    // namespace client
