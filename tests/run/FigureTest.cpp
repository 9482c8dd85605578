#include <random>

#include "actors/animation/ActorAnimController.h"
#include "actors/bones/BindBones.h"
#include "actors/bones/Bones.h"
#include "actors/mounts/ActorAttachment.h"
#include "actors/render/ActorRender.h"
#include "assets/pools/SceneObjects.h"
#include "core/util/GameLayers.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Scene.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "render/optimize/RendererVisibles.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "support/Rounds.h"
#include "ui/order/UI3DModel.h"
#include "ui/order/UI3DShadow.h"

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
                R"({"loops": ["idle", "walk"], "late": ["wave"], "parts": ["scarf.gltf"], "coarser": [0.5, 0.25],
                    "components": [{"type": "ActorAttachment"}]})"}});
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

TEST_F(FigureTest, FiguresDownloadTheirPartsOnceTheyAreSeen) {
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
    Tell("figures[1]:GetComponent('ActorRender'):Clear()");
    EXPECT_TRUE(RunUntil([&] { return skin.mesh && skin.mesh->name.find("_lod") == std::string::npos; })) << "as new";
}

TEST_F(FigureTest, NobodyIsSeenHalfDressed) {
    Begin();
    std::map<std::string, std::string> failures;
    for (const char* bundle : {"/actors/villager_meshes", "/actors/villager_scarf_meshes", "/scenes/map/isle/env_textures"})
        failures[FindDownload(bundle)] = "";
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

    // He comes into view again. Body and scarf find this out in different frames.
    const ActorRender& scarf = *Figure(1)->Find("Scarf")->GetComponent<ActorRender>();
    for (const int frames : {5, 6}) {
        Tell("figures[1]:SetActive(false) figures[1].transform.position = Vector3(0, 0, -50) figures[1]:SetActive(true)");
        RunFrames(frames);
        EXPECT_FALSE(IsShown(1) || IsShown(scarf));
        Tell("figures[1].transform.position = Vector3(0, 0, 8)");
        EXPECT_TRUE(RunUntil([&] {
            EXPECT_EQ(IsShown(scarf), IsShown(1)) << frames;
            return IsShown(1);
        }));
    }
}

/// Creates, dresses, fades and releases or destroys figures at random moments, a hundred before each restart.
TEST_F(FigureTest, TwoHundredFiguresLeaveNothingBehind) {
    Begin();
    constexpr int figures = 100;
    const int games = Rounds(200) / figures;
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

/// A figure that is changed, and pictures of new figures to compare it with.
class ChangedFigureTest : public FigureTest {
protected:
    using Picture = std::vector<Color32>;
    enum Colour { None, Gray, Red };
    /// What scripts have chosen for the figure.
    struct Choices {
        bool isDressed = false, isFrozen = false;
        Colour colour = None;
        auto operator<=>(const Choices&) const = default;
    };

    void Begin() {
        FigureTest::Begin();
        Tell(R"(Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading"):SetActive(false)
            Engine.RenderSettings.ambient = Color(1, 1, 1)
            local camera = Engine.SceneObject.FindByPath("Camera"):GetComponent("Camera")
            camera.clearMode, camera.background = Engine.CameraClearFlags.Color, Color(0, 0, 1))");
    }
    Ref<SceneObject> Create(const std::string& bundle, const std::string& name, bool isReused) {
        Ref<SceneObject> made;
        EXPECT_TRUE(RunUntil([&] { return (made = SceneObjects::TryGetOrCreate(bundle, name, isReused)) != nullptr; }));
        LookOf(made).SetUseMeshLODLevel(0);
        return made;
    }
    void Appear(bool isReused) {
        chosen = {};
        body = Create("actors/villager", "villager.template", isReused);
        body->GetTransform().SetLocalPosition({0, -1, 3});
        LookOf(body).SetRenderingValue(false, static_cast<int>(RendererVisibles::RenderingReason::Split));
    }
    void Dress(bool isReused, bool isBelowBody) {
        if (!scarf) scarf = Create("actors/villager_scarf", "scarf.template", isReused);
        scarf->SetActive(true);
        if (isBelowBody) scarf->SetParent(body.Get(), false);
        scarf->GetComponent<Bones>()->BindBones(body->GetComponent<BindBones>());
        chosen.isDressed = true;
        Paint();
    }
    void PutAway(Ref<SceneObject>& part) {
        if (!part) return;
        LookOf(part).Clear();
        SceneObjects::ReleaseInObj(std::exchange(part, nullptr).Get());
    }

    static ActorRender& LookOf(const Ref<SceneObject>& part) { return *part->GetComponent<ActorRender>(); }
    template <class Change>
    void ForEachLook(Change change) {
        for (const Ref<SceneObject>& part : {body, scarf})
            if (part) change(LookOf(part));
    }
    void Paint() {
        ForEachLook([this](ActorRender& look) {
            look.SetIsGray(chosen.colour == Gray);
            look.SetIsMultiColor(chosen.colour == Red, chosen.colour == Red ? Color(1, 0, 0, 1) : Color(1, 1, 1, 1));
            look.SetRenderOverrideMaterial(chosen.isFrozen ? ice : nullptr);
        });
    }

    Picture TakePicture() {
        RunFrames(20);    // until all short effects are over
        EXPECT_TRUE(RunUntil([this] { return IsShown(LookOf(body)) && (!chosen.isDressed || IsShown(LookOf(scarf))); }, 100));
        Animator& animator = *body->GetComponent<Animator>();
        animator.Rebind();
        animator.SetInteger("status", 1);    // walks
        animator.SetFloat("speed", 2);
        RunFrames(10);
        return Screen::ReadPixels();
    }
    /// Takes pictures of new figures, one for each possible choice.
    void TakePictures() {
        Appear(false);
        EXPECT_TRUE(RunUntil([this] { return IsShown(LookOf(body)); }));
        ice = LookOf(body).renderList[0].renderer->GetMaterial()->Copy();    // not from the material database
        ice->properties.SetColor("_Color", {0.3f, 1, 1, 1});
        for (const Colour colour : {None, Gray, Red})
            for (const bool isFrozen : {false, true})
                for (const bool isDressed : {false, true}) {
                    DestroyNow(body);
                    Appear(false);
                    if (isDressed) Dress(false, true);
                    chosen = {isDressed, isFrozen, colour};
                    Paint();
                    const Picture picture = TakePicture();
                    for (const auto& [other, known] : pictures)
                        EXPECT_GT(CountDifferences(picture, known), mostDifferences) << "of two different figures";
                    pictures[chosen] = picture;
                }
    }
    static int CountDifferences(const Picture& a, const Picture& b) {
        const auto isClose = [](int one, int other) { return std::abs(one - other) < 8; };
        int count = 0;
        for (std::size_t i = 0; i < a.size(); ++i)
            count += !isClose(a[i].r, b[i].r) || !isClose(a[i].g, b[i].g) || !isClose(a[i].b, b[i].b);
        return count;
    }

    static constexpr int mostDifferences = 10;    // pixels, for the rounding of positions
    Ref<SceneObject> body, scarf;
    Ref<Material> ice;
    Choices chosen;
    std::map<Choices, Picture> pictures;
};

TEST_F(ChangedFigureTest, AfterAnyChangesAFigureLooksLikeANewOne) {
    Begin();
    TakePictures();
    std::mt19937 random(1);
    const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
    const auto isLucky = [&] { return below(2) == 0; };
    const Ref<SceneObject> saddle = &SceneObject::Create("Saddle");
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"colours", [&] { chosen.colour = static_cast<Colour>(below(3)), Paint(); }},
        {"freezes", [&] { chosen.isFrozen = !chosen.isFrozen, Paint(); }},
        {"dresses", [&] { Dress(true, isLucky()); }},
        {"hides the scarf",
         [&] {
             if (scarf) scarf->SetActive(false);
             chosen.isDressed = false;
         }},
        {"puts the scarf away",
         [&] {
             if (scarf && isLucky()) scarf->GetComponent<Bones>()->UnBindBones();
             PutAway(scarf);
             chosen.isDressed = false;
         }},
        {"optimises", [&] { body->GetComponent<BindBones>()->UseBoneOptimize(isLucky()); }},
        {"waits", [&] { RunFrames(60); }},    // until the bones are removed
        {"changes the quality",
         [&] {
             const int quality = 3 * below(2);
             ForEachLook([&](ActorRender& look) { look.SetMaterialQuality(quality); });
         }},
        {"fades",
         [&] {
             const bool isIn = isLucky();
             ForEachLook([&](ActorRender& look) { look.PlayFadeEffect(isIn, 0.1f, nullptr); });
         }},
        {"blinks", [&] { ForEachLook([](ActorRender& look) { look.PlayBlinkEffect(); }); }},
        {"dissolves for a moment",
         [&] {
             ForEachLook([](ActorRender& look) { look.PlayDissolveEffect(Texture::White()); });
             RunFrames(below(5));
             ForEachLook([](ActorRender& look) { look.StopAllRenderEffects(); });
         }},
        {"goes off and on",
         [&] {
             body->SetActive(false);
             RunFrames(below(3));
             body->SetActive(true);
         }},
        {"returns to the pool",
         [&] {
             if (isLucky()) body->GetComponent<ActorAttachment>()->AddMount(saddle.Get());
             if (isLucky()) body->GetComponent<Animator>()->speed = 0;
             RunFrames(below(3));
             if (isLucky()) PutAway(scarf);
             PutAway(body);
             PutAway(scarf);
             RunFrames(below(3));
             Appear(true);
         }},
    };
    const int rounds = Rounds(30);
    for (int round = 0; round < rounds && !HasFailure(); ++round) {
        std::string course = "Round " + std::to_string(round) + ":";
        for (int step = below(8); step >= 0; --step) {
            const auto& [name, change] = changes[random() % std::size(changes)];
            course += std::string(" ") + name + ",";
            change();
            RunFrames(below(4));
        }
        SCOPED_TRACE(course);
        EXPECT_LE(CountDifferences(TakePicture(), pictures[chosen]), mostDifferences);
    }
}

/// A window of the sample's kind, whose figure is loaded, changed and hidden at random.
class WindowTest : public ChangedFigureTest {
protected:
    void Begin() {
        ChangedFigureTest::Begin();
        const auto add = [](const char* name, SceneObject* parent) {
            SceneObject& object = SceneObject::Create(name, parent);
            object.SetLayer(5);
            return &object;
        };
        window = add("Window", Scene::Find("GameRoot/UILayer"));
        window->AddComponent<CanvasScaler>();
        auto& canvas = *window->GetComponent<Canvas>();
        canvas.SetMode(CanvasMode::Camera);
        canvas.SetWorldCamera(Scene::Find("GameRoot/UICamera")->GetComponent<Camera>());
        canvas.SetSortingOrder(100);
        ASSERT_TRUE(RunUntil([&] {
            stage = SceneObjects::TryGetOrCreate("uis/stage", "stage.template", false, &window->GetTransform());
            return static_cast<bool>(stage);
        }));
        stage->GetTransform().SetLocalPosition({0, -900, 900});
        stage->GetTransform().SetLocalScale(Vector3(900));
        Scene::Find("Camera")->GetComponent<Camera>()->cullingMask = GameLayers::MaskOf({GameLayers::Default});
    }
    UI3DModel& Model() const { return *stage->GetComponent<UI3DModel>(); }

    /// Brings a figure as scripts do, whether the window is open or not.
    void Enter(bool isReused, bool isDressed) {
        chosen = {.isDressed = isDressed};
        const auto show = [&](const Ref<SceneObject>& part) {
            LookOf(part).SetIgnorePlaneTest(true);
            LookOf(part).SetMaterialQuality(3);
        };
        SceneObject* turntable = stage->Find("Turntable");
        body = Take("actors/villager", "villager.template", isReused, turntable);
        if (isDressed) {
            scarf = Take("actors/villager_scarf", "scarf.template", isReused, body.Get());
            scarf->GetComponent<Bones>()->BindBones(body->GetComponent<BindBones>());
        } else {
            LookOf(body).SetRenderingValue(false, static_cast<int>(RendererVisibles::RenderingReason::Split));
        }
        ForEachLook([&](ActorRender& look) { show(&look.owner); });
        glitter = SceneObject::Create("Glitter", body.Get()).AddComponent<SceneObjectAttach>();
        glitter->SetBundleName("effects/glitter");
        glitter->SetAssetName("glitter");
        Model().OnAddSceneObject(body.Get());
        stage->Find("Shadow")->GetComponent<UI3DShadow>()->SetTarget(&body->GetTransform());
    }
    Ref<SceneObject> Take(const std::string& bundle, const std::string& name, bool isReused, SceneObject* parent) {
        Ref<SceneObject> made;
        EXPECT_TRUE(RunUntil(
            [&] { return (made = SceneObjects::TryGetOrCreate(bundle, name, isReused, &parent->GetTransform())) != nullptr; }));
        LookOf(made).SetUseMeshLODLevel(0);
        return made;
    }
    void Leave() {
        Model().OnRemoveSceneObject(body.Get());
        DestroyNow(&glitter->owner);
        if (scarf) scarf->GetComponent<Bones>()->UnBindBones();
        PutAway(scarf);
        PutAway(body);
    }

    /// In each frame, the camera of the screens has to see all that is shown.
    void Watch(int frames) {
        while (frames-- > 0) {
            RunFrames(1);
            if (!window->IsActive()) continue;
            for (const Renderer* renderer : stage->GetComponentsInChildren<Renderer>()) {
                if (!renderer->IsActiveAndEnabled() || renderer->isForcedOff || !renderer->GetMaterial()) continue;
                EXPECT_GE(renderer->GetMaterial()->GetRenderQueue(), 3000) << renderer->owner.name;
            }
        }
    }
    Picture TakePicture() {
        Watch(20);
        EXPECT_TRUE(RunUntil(
            [this] { return glitter->AttachIsLoaded() && IsShown(LookOf(body)) && (!scarf || IsShown(LookOf(scarf))); }, 200));
        Watch(1);
        for (const Renderer* renderer : glitter->owner.GetComponentsInChildren<Renderer>(true))
            EXPECT_EQ(renderer->owner.GetLayer(), static_cast<int>(GameLayers::UI3DEffect)) << "the camera of the world draws it";
        glitter->owner.SetActive(false);    // its particles differ
        body->GetComponent<Animator>()->Rebind();
        body->GetComponent<Animator>()->speed = 0;
        RunFrames(3);
        glitter->owner.SetActive(true);
        return Screen::ReadPixels();
    }

    Ref<SceneObject> window, stage;
    Ref<SceneObjectAttach> glitter;
};

TEST_F(WindowTest, AfterAnyChangesAWindowShowsAFigureLikeANewOne) {
    Begin();
    std::map<bool, Picture> fresh;
    for (const bool isDressed : {false, true}) {
        Enter(false, isDressed);
        fresh[isDressed] = TakePicture();
        Leave();
        RunFrames(3);
    }
    ASSERT_GT(CountDifferences(fresh[false], fresh[true]), mostDifferences);
    std::mt19937 random(3);
    const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"opens or closes the window", [&] { window->SetActive(!window->IsActiveSelf()); }},
        {"pauses the game or goes on", [&] { Clock::SetScale(1 - Clock::GetScale()); }},
        {"switches the figure", [&] { body->SetActive(!body->IsActiveSelf()); }},
        {"changes the materials",
         [&] {
             ForEachLook([&](ActorRender& look) {
                 look.SetMaterialQuality(0);
                 look.SetMaterialQuality(3);
             });
         }},
        {"fades",
         [&] {
             if (Clock::GetScale() == 0 || !body->IsActive()) return;    // it would not end
             ForEachLook([](ActorRender& look) { look.PlayFadeEffect(true, 0.1f, nullptr); });
             Watch(10);
         }},
        {"brings another figure",
         [&] {
             Leave();
             RunFrames(below(3));
             Enter(below(3) > 0, below(2) == 0);
         }},
    };
    Enter(true, false);
    const int rounds = Rounds(20);
    for (int round = 0; round < rounds && !HasFailure(); ++round) {
        std::string course = "Round " + std::to_string(round) + ":";
        SCOPED_TRACE(testing::Message() << "Round " << round);
        for (int step = below(8); step >= 0; --step) {
            const auto& [name, change] = changes[random() % std::size(changes)];
            course += std::string(" ") + name + ",";
            change();
            Watch(below(4));
        }
        SCOPED_TRACE(course);
        window->SetActive(true);
        body->SetActive(true);
        if (Clock::GetScale() == 0 && below(2) == 0) Clock::SetScale(1);
        EXPECT_LE(CountDifferences(TakePicture(), fresh[chosen.isDressed]), mostDifferences);
        body->GetComponent<Animator>()->speed = 1;
    }
    Clock::SetScale(1);
    Leave();
}

}    // namespace
}    // namespace client
