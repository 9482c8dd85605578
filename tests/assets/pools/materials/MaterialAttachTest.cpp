#include <random>

#include "assets/delivery/ahead/WebGLPreLoad.h"
#include "assets/pools/SceneObjects.h"
#include "assets/pools/materials/MaterialMgr.h"
#include "assets/pools/typed/TypedPools.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/resources/Texture.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/ui/graphics/Image.h"
#include "render/optimize/SRPEffect.h"
#include "support/AllocationCounter.h"
#include "support/MaterialsFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

constexpr int actor = MaterialAttach::Actor, effect = MaterialAttach::SRPEffect;

class MaterialAttachTest : public MaterialsFixture {
protected:
    /// Creates an inactive figure with these materials.
    static MaterialAttach& Make(const std::vector<int>& ids, bool isAutoEnable) {
        SceneObject& figure = SceneObject::Create("Figure");
        figure.SetActive(false);
        MaterialAttach& attach = *figure.AddComponent<MaterialAttach>();
        for (const int id : ids) attach.materials.push_back({.materialId = id, .isAutoEnable = isAutoEnable});
        attach.CreateSharedMaterials();
        return attach;
    }
    static void Remove(MaterialAttach& attach) {
        attach.ReleaseMaterials();
        DestroyNow(&attach.owner);
    }
    static std::string TexturesOf(const Ref<Material>& material) {
        std::string names;
        for (const char* texture : {"_MainTex", "_BumpMap"})
            if (material->properties.Has(texture)) names += material->GetTexture(texture)->name + " ";
        return names;
    }
    /// The number of textures left after memory has been short for long enough.
    static int CountHeldTextures() {
        UseMemory(900);
        Pass(100, 10);
        UseMemory(0);
        return TexturePools::Instance().GetTextureCount();
    }
};

TEST_F(MaterialAttachTest, NoMaterialIsEverHalfTextured) {
    Pass();
    const int texturesBefore = Object::CountByType()["Texture"];
    TexturePools::Instance().TryGetOrLoadTexture("env_textures", "stone.png", LoadPriority::Normal, false);
    Pass(5);
    TexturePools::Instance().ReleaseTexture("env_textures", "stone.png");
    MaterialAttach& attach = Make({Stone, Sign, Lost}, true);
    const Ref<Material> wall = attach.materials[0].material, sign = attach.materials[1].material,
                        lost = attach.materials[2].material;
    const Ref<Material> before = MaterialDatas::GetClonedMaterial(wall);
    Pass(5);
    EXPECT_FALSE(attach.IsMaterialCanRendering(wall)) << "nothing is loaded for an inactive figure";
    EXPECT_FALSE(TexturePools::Instance().IsExistsTexture("env_textures", "bumps.png"));

    attach.owner.SetActive(true);
    MaterialPools::Instance().Update();
    EXPECT_TRUE(TexturePools::Instance().IsExistsTexture("env_textures", "stone.png"));
    EXPECT_EQ(TexturesOf(wall) + TexturesOf(before), "") << "only one of the two textures is loaded";
    EXPECT_FALSE(attach.IsMaterialCanRendering(wall));
    Pass(5);
    EXPECT_TRUE(attach.IsMaterialCanRendering(wall));
    for (const Ref<Material>& material : {wall, before, MaterialDatas::GetClonedMaterial(wall)})
        EXPECT_EQ(TexturesOf(material), "stone.png bumps.png ");

    Pass(5);
    const int allocations = CountAllocations();
    MaterialMgr::Instance().Update();
    MaterialDatas::Update();
    MaterialPools::Instance().Update();
    EXPECT_EQ(CountAllocations(), allocations) << "a pass without work must not allocate memory";

    EXPECT_TRUE(attach.IsMaterialCanRendering(sign)) << "it has no textures";
    EXPECT_FALSE(attach.IsMaterialCanRendering(lost) || attach.IsAllMaterialCanRendering());
    EXPECT_EQ(log.Count("[MaterialPools] GuidToPath Fail! Material Name:Test/Lit False"), 1);
    EXPECT_TRUE(attach.IsMaterialCanRendering(Material::Create(nullptr))) << "it does not manage this material";
    EXPECT_FALSE(attach.IsMaterialCanRendering(nullptr));

    attach.owner.SetActive(false);
    Pass(5);
    EXPECT_EQ(TexturesOf(wall), "stone.png bumps.png ") << "until memory is short";
    EXPECT_EQ(CountHeldTextures(), 0);
    EXPECT_EQ(TexturesOf(wall) + TexturesOf(before), "");
    EXPECT_EQ(Object::CountByType()["Texture"], texturesBefore) << "their memory is freed";
}

TEST_F(MaterialAttachTest, UrgentTexturesAreLoadedInsideTheCall) {
    for (const char* name : {"small.png", "bumps.png"})
        TexturePools::Instance().TryLoadTexture("env_textures", name, LoadPriority::Normal, false);
    Pass(5);
    MaterialAttach& attach = Make({Stone}, false);
    const Ref<Material> wall = attach.materials[0].material;
    attach.owner.SetActive(true);
    attach.SetLoadPriority(LoadPriority::Sync);
    attach.EnableMaterial(wall, actor, true);
    EXPECT_EQ(TexturesOf(wall), "small.png bumps.png ") << "small textures are used if there are any";
    attach.owner.SetActive(false);
    attach.SetLoadPriority(LoadPriority::Normal);
    attach.EnableMaterial(wall, actor, false);
    attach.owner.SetActive(true);
    attach.SetLoadPriority(LoadPriority::Sync);
    MaterialPools::Instance().Update();
    EXPECT_EQ(TexturesOf(wall), "stone.png bumps.png ") << "the priority was raised while it waited";
}

TEST_F(MaterialAttachTest, EachTriggerHoldsAMaterialIndependently) {
    struct Case {
        const char* what;
        const char* steps;    // "+a" enables the material for `actor`, "-e" disables it for `effect`; "1", "0": figure on, off
        bool isShown;
    };
    const Case cases[] = {
        {"no trigger", "1", false},
        {"one of two triggers disabled", "1+a+e-a", true},
        {"both triggers disabled", "1+a+e-a-e", false},
        {"enabled twice counts once", "1+a+a-a", false},
        {"disabled before it is enabled", "1-a+a", true},
        {"enabled while the figure is off", "10+a1", true},
        {"disabled again while the figure is off", "10+a-a1", false},
        {"one of two triggers disabled while the figure is off", "10+a+e-a1", true},
        {"enabled before the figure was ever on", "+a1", true},
        {"the figure is on again", "1+a01", true},
        {"the figure is off", "1+a0", false},
    };
    for (const Case& test : cases) {
        MaterialAttach& attach = Make({Roof}, false);
        const Ref<Material> roof = attach.materials[0].material;
        for (const char* step = test.steps; *step; ++step) {
            if (*step == '0' || *step == '1') {
                attach.owner.SetActive(*step == '1');
                continue;
            }
            const bool isWanted = *step++ == '+';
            const int trigger = *step == 'a' ? actor : effect;
            isWanted ? attach.EnableMaterial(roof, trigger, false) : attach.DisableMaterial(roof, trigger);
        }
        Pass(5);
        EXPECT_EQ(attach.IsMaterialCanRendering(roof), test.isShown) << test.what;
        Remove(attach);
        Pass();
    }
    EXPECT_EQ(CountHeldTextures(), 0);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(MaterialAttachTest, AnEffectIsNotDrawnBeforeItsTexturesAreThere) {
    MaterialAttach& attach = Make({Stone, Roof}, false);
    const Ref<Material> wall = attach.materials[0].material;
    MeshRenderer& renderer = *SceneObject::Create("Dust", &attach.owner).AddComponent<MeshRenderer>();
    renderer.SetMaterial(wall);
    renderer.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInPQ);
    auto& root = *attach.owner.AddComponent<SRPEffect>();
    root.cullingRendererList = {{&renderer, 1}, {nullptr, 1}};
    const auto wait = [&] {
        int frames = 0;
        do {
            FrameCalls::RunFrame();
            EXPECT_EQ(renderer.isForcedOff, !attach.IsMaterialCanRendering(wall));
            Pass();
        } while (renderer.isForcedOff && ++frames < 100);
        EXPECT_GT(frames, 0);
        EXPECT_NE(TexturesOf(wall), "");
    };
    attach.owner.SetActive(true);
    EXPECT_TRUE(renderer.isForcedOff);
    wait();
    root.SetOverrideQualityLevel(3);
    FrameCalls::RunFrame();
    EXPECT_EQ(CountHeldTextures(), 0) << "it is not visible";
    root.SetOverrideQualityLevel(0);
    EXPECT_TRUE(renderer.isForcedOff);
    wait();

    attach.owner.SetActive(false);
    EXPECT_EQ(CountHeldTextures(), 0);
    attach.owner.SetActive(true);
    wait();
    DestroyNow(&attach);
    root.SetOverrideQualityLevel(3);
    FrameCalls::RunFrame();
}

TEST_F(MaterialAttachTest, AMaterialStaysUntilTheLastPartOfAnEffectIsHidden) {
    MaterialAttach& attach = Make({Stone}, false);
    const Ref<Material> dust = attach.materials[0].material;
    auto& root = *attach.owner.AddComponent<SRPEffect>();
    for (int i = 0; i < 3; ++i) {
        MeshRenderer& renderer = *SceneObject::Create("Dust", &attach.owner).AddComponent<MeshRenderer>();
        renderer.SetMaterial(dust);
        if (i != 1) renderer.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInPQ);
        root.cullingRendererList.push_back({&renderer, 1});
    }
    attach.owner.SetActive(true);
    const auto wait = [] {
        for (int i = 0; i < 5; ++i) {
            FrameCalls::RunFrame();
            Pass();
        }
    };
    wait();
    root.SetOverrideQualityLevel(3);
    wait();
    EXPECT_NE(CountHeldTextures(), 0);
    EXPECT_NE(TexturesOf(dust), "");
    EXPECT_FALSE(root.cullingRendererList[1].renderer->isForcedOff);
    root.SetForceRendereringOff(true);
    wait();
    EXPECT_EQ(CountHeldTextures(), 0);
    Remove(attach);
}

TEST_F(MaterialAttachTest, NewMaterialsOnAFigureInUseGiveTheOldTexturesBack) {
    MaterialAttach& attach = Make({Stone}, true);
    attach.owner.SetActive(true);
    attach.AddAttachItem(3, {{.material = MaterialDatas::GetSharedMaterial(Roof),
                              .properties = MaterialDatas::GetSharedMaterialAttachTextures(Roof)}});
    Pass(5);
    EXPECT_TRUE(attach.IsAllMaterialCanRendering());
    MaterialDatas::ReleaseSharedMaterial(Stone);
    attach.materials[0].materialId = Sign;
    attach.CreateSharedMaterials();
    EXPECT_TRUE(attach.IsMaterialCanRendering(attach.materials[0].material));
    EXPECT_EQ(CountHeldTextures(), 0);

    attach.owner.SetActive(false);
    MaterialDatas::ReleaseSharedMaterial(Sign);
    attach.materials[0].materialId = Stone;
    attach.CreateSharedMaterials();
    attach.owner.SetActive(true);
    Pass(5);
    EXPECT_EQ(TexturesOf(attach.materials[0].material), "stone.png bumps.png ") << "changed while it was inactive";
    MaterialDatas::ReleaseSharedMaterial(Roof);
    Remove(attach);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

TEST_F(MaterialAttachTest, ATemplateHoldsTheMaterialsForAllItsCopies) {
    const Json attach = {{"type", "MaterialAttach"},
                         {"renderers", {{{"renderer", "Body"}, {"materialId", int{Stone}}}}},
                         {"graphics", {{{"graphic", "Badge"}, {"materialId", int{Glass}}}}},
                         {"materials", {{{"materialId", int{Stone}}}, {{"materialId", int{Lost}}, {"isAutoEnable", false}}}}};
    Publish("people", {{"villager",
                        "SceneObject",
                        {{"components", {attach}},
                         {"children",
                          {{{"name", "Body"}, {"components", {{{"type", "MeshRenderer"}}}}},
                           {{"name", "Badge"}, {"components", {{{"type", "Image"}}}}}}}}}});
    WebGLPreLoad::LoadAsset(
        "people", "villager", TypeOf<SceneObject>(), [] {}, LoadPriority::Normal, 1, true);
    Pass(10);
    EXPECT_TRUE(TexturePools::Instance().IsExistsTexture("env_textures", "bumps.png")) << "loaded ahead with the template";

    std::vector<Ref<SceneObject>> villagers;
    const auto add = [&](int, SceneObject* villager) { villagers.push_back(villager); };
    std::vector<int> requests;
    for (int i = 0; i < 3; ++i) requests.push_back(SceneObjects::Create("people", "villager", false, add, LoadPriority::Normal));
    Pass(10);
    ASSERT_EQ(villagers.size(), 3u);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 3);
    const Ref<Material> wall = villagers[0]->Find("Body")->GetComponent<MeshRenderer>()->GetMaterial();
    EXPECT_EQ(TexturesOf(wall), "stone.png bumps.png ");
    EXPECT_EQ(villagers[1]->Find("Body")->GetComponent<MeshRenderer>()->GetMaterial(), wall);
    EXPECT_EQ(villagers[2]->Find("Badge")->GetComponent<Image>()->GetMaterial()->GetRenderQueue(), 3000);

    for (const int request : requests) SceneObjects::Release(request);
    EXPECT_EQ(CountHeldTextures(), 0);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0) << "the template is unloaded, too";
    EXPECT_THAT(log.WarningsAndErrors(), testing::Each(testing::HasSubstr("lost.png"))) << "logged once in the process";
}

TEST_F(MaterialAttachTest, AnEffectChangesTheMaterialsOfItsRendererAlone) {
    MaterialMgr& manager = MaterialMgr::Instance();
    const Ref<Material> wall = MaterialDatas::GetSharedMaterial(Stone), window = MaterialDatas::GetSharedMaterial(Glass);
    const auto make = [](const std::vector<Ref<Material>>& materials) {
        Ref<Renderer> renderer = SceneObject::Create("House").AddComponent<MeshRenderer>();
        renderer->materials = materials;
        return renderer;
    };
    const std::vector<Ref<Material>> shown = {wall, nullptr, window};
    const Ref<Renderer> house = make(shown), neighbour = make(shown), empty = make({});
    EXPECT_FALSE(manager.TryGetClonedMaterials(house) || manager.TryGetSharedMaterials(house));

    const std::vector<Ref<Material>> clones = manager.GetClonedMaterials(house);
    EXPECT_EQ(clones.size(), 2u);
    EXPECT_EQ(house->materials, clones);
    EXPECT_EQ(manager.GetClonedMaterials(house), clones) << "the next effect uses the same clones";
    manager.GetClonedMaterial(house)->properties.SetColor("_Color", {0, 0, 0, 1});
    EXPECT_EQ(neighbour->materials, shown);
    EXPECT_EQ(wall->GetColor("_Color").r, 1);
    EXPECT_EQ(manager.GetSharedMaterial(house), wall);
    EXPECT_EQ(manager.GetSharedMaterials(house), shown);
    manager.ResumeSharedMaterials(house);
    EXPECT_EQ(house->materials, shown);

    manager.GetClonedMaterials(house);
    manager.SetSharedMaterial(house, window);
    EXPECT_EQ(house->materials, std::vector<Ref<Material>>{window});
    EXPECT_FALSE(manager.GetClonedMaterial(empty) || manager.GetClonedMaterial(nullptr));

    const Ref<Material> own = Material::Create(wall->GetShader());    // not from the material database
    own->properties.SetColor("_Color", {0, 0, 1, 1});
    manager.SetSharedMaterial(house, own);
    const Ref<Material> copy = manager.GetClonedMaterial(house);
    ASSERT_TRUE(copy && copy != own && copy == house->GetMaterial());
    EXPECT_EQ(Look(copy), Look(own));
    manager.ResumeSharedMaterials(house);
    EXPECT_EQ(house->GetMaterial(), own);
    manager.SetSharedMaterial(house, window);

    for (const Ref<Renderer>& renderer : {house, neighbour}) {
        manager.GetClonedMaterials(renderer);
        DestroyNow(&renderer->owner);
    }
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 2 + 3);
    manager.Update();
    EXPECT_THAT(MaterialDatas::GetUsingMaterialCount(), testing::AnyOf(2 + 1, 2 + 2)) << "one renderer per frame";
    manager.Update();
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 2);
    EXPECT_EQ(log.WarningsAndErrors(), std::vector<std::string>());
}

/// Creates, switches and destroys figures, enables their materials and colours them with effects, while textures arrive late or
/// not at all, and the game restarts.
TEST_F(MaterialAttachTest, NothingIsLeftOverAfterAnyCourseOfEvents) {
    struct Shown {
        int id = 0;
        bool isAutoEnable = false, isEnabled = false, wasEnabled = false;
        int triggers = 0, waiting = 0;
    };
    struct Figure {
        int request = 0;
        Ref<SceneObject> object;
        bool isOn = true, wasOn = true;
        std::vector<Shown> materials;
    };
    std::vector<std::vector<Shown>> templates = {{{Stone, true}, {Roof, false}},
                                                 {{Stone, false}, {Glass, true}},
                                                 {{Sign, true}, {Lost, true}},
                                                 {{Gone, true}, {Roof, true}}};
    for (std::size_t i = 0; i < templates.size(); ++i) {
        Json renderers = Json::array(), materials = Json::array(), bodies = Json::array();
        for (const Shown& shown : templates[i]) {
            const std::string body = "Body" + std::to_string(shown.id);
            bodies.push_back({{"name", body}, {"components", {{{"type", "MeshRenderer"}}}}});
            renderers.push_back({{"renderer", body}, {"materialId", shown.id}});
            materials.push_back({{"materialId", shown.id}, {"isAutoEnable", shown.isAutoEnable}});
        }
        const Json attach = {{"type", "MaterialAttach"}, {"renderers", renderers}, {"materials", materials}};
        Publish("people" + std::to_string(i), {{"figure", "SceneObject", {{"components", {attach}}, {"children", bodies}}}});
    }
    Pass();
    Stop();
    FinishDestroys();
    const int aliveBefore = Object::CountAlive();
    Start();

    std::mt19937 random(1);
    const auto pick = [&](std::size_t count) { return random() % count; };
    std::map<int, Figure> figures;
    const auto switchOn = [](Figure& figure, bool isOn) {
        figure.object->SetActive(figure.isOn = isOn);
        figure.wasOn = true;
        for (Shown& shown : figure.materials) {
            shown.triggers |= isOn ? shown.waiting : 0;
            shown.isEnabled = isOn && (shown.isAutoEnable || shown.wasEnabled || shown.waiting);
            shown.wasEnabled |= shown.isEnabled;
            shown.waiting = 0;
        }
    };
    const auto want = [](Figure& figure, Shown& shown, int trigger, bool isWanted, bool isSmall) {
        MaterialAttach& attach = *figure.object->GetComponent<MaterialAttach>();
        const auto item = std::find_if(attach.materials.begin(), attach.materials.end(),
                                       [&](const auto& each) { return each.materialId == shown.id; });
        isWanted ? attach.EnableMaterial(item->material, trigger, isSmall) : attach.DisableMaterial(item->material, trigger);
        int& holders = figure.isOn ? shown.triggers : shown.waiting;
        if (isWanted)
            holders |= trigger;
        else if (!figure.isOn || shown.isEnabled)
            holders &= ~trigger;
        if (!figure.isOn) return;
        shown.isEnabled = isWanted || (shown.isEnabled && holders != 0);
        shown.wasEnabled |= shown.isEnabled;
    };
    int shownCount = 0, restarts = 0;
    for (int step = Rounds(3000); step > 0; --step) {
        if (pick(3) == 0) Pass();
        if (figures.size() < 5 || pick(8) == 0) {
            const std::size_t kind = pick(templates.size());
            const auto add = [&, kind](int id, SceneObject* object) {
                Figure& figure = figures[id] = {.request = id, .object = object, .materials = templates[kind]};
                for (Shown& shown : figure.materials) shown.isEnabled = shown.wasEnabled = shown.isAutoEnable;
            };
            SceneObjects::Create("people" + std::to_string(kind), "figure", false, add, static_cast<LoadPriority>(pick(18)));
            continue;
        }
        Figure& figure = std::next(figures.begin(), static_cast<int>(pick(figures.size())))->second;
        const std::size_t place = pick(figure.materials.size());
        Shown& shown = figure.materials[place];
        const Ref<Renderer> renderer = figure.object->GetChildren()[place]->GetComponent<MeshRenderer>();
        switch (pick(10)) {
            case 0:
            case 1:
                switchOn(figure, !figure.isOn);
                break;
            case 2:
            case 3:
            case 4:
                want(figure, shown, pick(2) ? actor : effect, pick(2), pick(2));
                break;
            case 5:
                EXPECT_EQ(MaterialMgr::Instance().GetClonedMaterials(renderer).size(), 1u);
                break;
            case 6:
                MaterialMgr::Instance().ResumeSharedMaterials(renderer);
                EXPECT_FALSE(MaterialDatas::IsCloneMaterial(renderer->GetMaterial()));
                break;
            case 7:
                figure.object->GetComponent<MaterialAttach>()->SetLoadPriority(static_cast<LoadPriority>(pick(18)));
                break;
            case 8:
                if (pick(2)) Destroy(figure.object);    // as other code might
                SceneObjects::Release(figure.request);
                figures.erase(figure.request);
                break;
            case 9:
                if (pick(50) != 0) break;
                ++restarts;
                Stop();
                StopServices();
                Scene::Clear();    // its components make calls after the services have stopped
                figures.clear();
                StartServices();
                Start();
        }
        if (step % 50 != 0) continue;
        Pass(10);
        for (const auto& [id, each] : figures)
            for (const Shown& material : each.materials) {
                const MaterialAttach& attach = *each.object->GetComponent<MaterialAttach>();
                const auto item = std::find_if(attach.materials.begin(), attach.materials.end(),
                                               [&](const auto& one) { return one.materialId == material.id; });
                const bool isShown = material.isEnabled && material.id != Lost && material.id != Gone;
                EXPECT_EQ(attach.IsMaterialCanRendering(item->material), isShown)
                    << "step " << step << ", material " << material.id;
                shownCount += isShown;
            }
    }
    EXPECT_GT(shownCount, 100);
    EXPECT_GT(restarts, 1);
    Pass(50);    // so that the last requests end
    for (const auto& [id, figure] : figures) SceneObjects::Release(id);
    Pass(200);
    EXPECT_EQ(CountHeldTextures(), 0);
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
    EXPECT_EQ(WebGLAssetPools::GetTotalPoolWaitDownloadCount() + WebGLAssetPools::GetTotalPoolWaitLoadCount(), 0);
    Stop();
    FinishDestroys();
    EXPECT_EQ(Object::CountAlive(), aliveBefore);
    EXPECT_EQ(log.Count("BigBug") + log.Count("引于小于0"), 0);
}

}    // namespace
}    // namespace client
