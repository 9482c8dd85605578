#include "engine/base/Random.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Json.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/JxFeaturesSettings.h"
#include "render/features/JxPipelineResources.h"
#include "render/features/terrain/TerrainData.h"
#include "render/features/water/JxGrassPos.h"
#include "render/features/water/ProjectorStartup.h"
#include "render/features/water/SceneWaterDepthCom.h"
#include "render/features/water/UnderWaterStartup.h"
#include "render/optimize/SilentPipelineFixture.h"

namespace client {
namespace {

class BubbleTest : public SilentPipelineFixture {
protected:
    BubbleTest() {
        Clock::SetStep(0.05);
        Random::SetSeed(7);
        small->AddComponent<JxSmallBubbleBehaviour>();
        bubble->AddComponent<JxBubbleBehaviour>()->smallBubble = small;
        bubble->GetTransform().SetLocalScale(Vector3(0.06f));
    }
    ~BubbleTest() override { Clock::SetStep(0); }

    UnderWaterStartup& Dive(int bubbles) {
        SceneObject& object = SceneObject::Create("Diver");
        object.SetActive(false);
        UnderWaterStartup& diver = *object.AddComponent<UnderWaterStartup>();
        diver.maximumBubbleCount = bubbles;
        diver.spawnBubbles = true;
        diver.bubble = bubble;
        diver.waterLevel = 3;
        object.SetActive(true);
        return diver;
    }
    static void RunFrame() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FinishDestroys();
    }
    template <class T>
    static std::vector<T*> Find() {
        SceneObject* const container = Scene::Find("Bubble Container");
        return container ? container->GetComponentsInChildren<T>() : std::vector<T*>();
    }

    Ref<SceneObject> small = SceneObject::CreateTemplate("Small"), bubble = SceneObject::CreateTemplate("Bubble");
};

TEST_F(BubbleTest, ABurstOfBubblesRisesAndEachLeavesTwoSmallOnesBehind) {
    UnderWaterStartup& diver = Dive(10);
    float widest = 0;
    std::size_t most = 0;
    for (int frame = 0; frame < 20; ++frame) {
        RunFrame();
        for (const JxBubbleBehaviour* each : Find<JxBubbleBehaviour>()) {
            const Vector3 place = each->GetTransform().GetPosition();
            widest = std::max({widest, std::abs(place.x), std::abs(place.z)});
            EXPECT_GE(place.y, -0.4f);
            EXPECT_NEAR(each->averageUpdrift, 1, 0.3f);
            EXPECT_NEAR(each->GetTransform().GetLocalScale().x, 0.09f, 0.031f);
        }
        most = std::max(most, Find<JxBubbleBehaviour>().size());
    }
    EXPECT_GT(widest, 1);
    EXPECT_LE(widest, 3);
    EXPECT_GT(most, 5u);

    diver.spawnBubbles = false;
    RunFrame();
    RunFrame();
    EXPECT_EQ(Find<JxSmallBubbleBehaviour>().size(), 2 * Find<JxBubbleBehaviour>().size());
    // All bubbles disappear at the surface.
    for (int frame = 0; frame < 600; ++frame) {
        RunFrame();
        for (const JxBubbleBehaviour* each : Find<JxBubbleBehaviour>()) EXPECT_LE(each->GetTransform().GetPosition().y, 3);
    }
    EXPECT_TRUE(Find<JxBubbleBehaviour>().empty());
    EXPECT_TRUE(Find<JxSmallBubbleBehaviour>().empty());
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

TEST_F(BubbleTest, WithoutTemplatesOrWithWildNumbersNothingRises) {
    Dive(-5).bubble = nullptr;
    bubble = nullptr;
    Dive(0);
    bubble = SceneObject::CreateTemplate("Without behaviour");
    Dive(std::numeric_limits<int>::max());
    for (int frame = 0; frame < 5; ++frame) RunFrame();
    EXPECT_TRUE(Find<JxBubbleBehaviour>().empty());
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

TEST_F(BubbleTest, GrassKnowsWhereItsObstacleIs) {
    SceneObject& hero = SceneObject::Create("Hero");
    hero.GetTransform().SetPosition({1, 2, 3});
    hero.AddComponent<JxGrassPos>();
    RunFrame();
    const auto count = [] { return ShaderGlobals::Properties().GetFloat("_PositionArray"); };
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(ShaderGlobals::Properties().GetVector("_ObstaclePositions"), Vector4(1, 2, 3, 0));
    hero.SetActive(false);
    EXPECT_EQ(count(), 0);
}

TEST_F(BubbleTest, WaterIsAtItsBestWhileTheCameraIsNear) {
    const Ref<Material> plain = Paint(green), fine = Paint(blue);
    MeshRenderer& sea = Add("Sea", Mesh::Plane(), plain, {});
    SceneWaterDepthCom& water = *SceneObject::Create("Water").AddComponent<SceneWaterDepthCom>();
    water.waterItems = {{&sea, plain, fine}, {nullptr, plain, fine}, {&sea, nullptr, nullptr}};
    const auto isFineAt = [&](float x) {
        camera.GetTransform().SetPosition({x, 0, 0});
        Draw();
        RunFrame();
        PipelineContext context(asset);
        context.AssemblySetting();
        context.SetCamera(camera);
        const bool hasDepth = Has(Features::Instance().GetAttributeFlag(context), AttributeFlag::DepthMap);
        EXPECT_EQ(hasDepth, sea.GetMaterial() == fine);
        return hasDepth;
    };
    EXPECT_FALSE(isFineAt(0)) << "nowhere";
    water.areas = {{{0, 0, 0}, {4, 2, 2}}, {{2, 0, 0}, {4, 2, 2}}, {{9, 0, 0}, {-1, -1, -1}}};
    EXPECT_TRUE(isFineAt(-2)) << "on its face";
    EXPECT_TRUE(isFineAt(1)) << "in two boxes";
    EXPECT_TRUE(isFineAt(3));
    EXPECT_FALSE(isFineAt(4.1f));
    EXPECT_FALSE(isFineAt(9));
    EXPECT_TRUE(isFineAt(0));
    SceneWaterDepthCom::forceNoDepth = true;
    EXPECT_FALSE(isFineAt(0));
    SceneWaterDepthCom::forceNoDepth = false;
    EXPECT_TRUE(isFineAt(0));
    // A cutscene far away switches the camera off.
    camera.SetEnabled(false);
    Camera& other = AddCamera();
    other.GetTransform().SetPosition({9, 0, 0});
    Draw();
    RunFrame();
    EXPECT_EQ(sea.GetMaterial(), plain);
    DestroyNow(&other.owner);
    camera.SetEnabled(true);
    EXPECT_TRUE(isFineAt(0));
    water.owner.SetActive(false);
    EXPECT_FALSE(isFineAt(0));
}

TEST_F(BubbleTest, ScenesMayCarryTheDataOfTerrainTools) {
    SceneObject& object = SceneObject::Create("Terrain");
    for (const char* type : {"WaterDepth", "WaterReflection", "JxTMDataBase", "JxTMData", "JxTMTemplate", "TerrainBillBObjSC",
                             "TerrainPartSC", "TerrainPlantObjSC"})
        EXPECT_TRUE(object.AddComponent(FindType(type))) << type;
    JxTerrainObjSC& terrain = *object.AddComponent<JxTerrainObjSC>();
    ReadFields(&terrain, TypeOf<JxTerrainObjSC>(),
               ParseJson(R"({"ConvertType": "Grass", "listGrass": [{"listStatus": [[1, 2, 3]]}], "selectedLayer": 2})"),
               NoReferences());
    EXPECT_EQ(terrain.ConvertType, "Grass");
    EXPECT_EQ(terrain.listGrass.at(0).listStatus.at(0), Vector3(1, 2, 3));
}

TEST_F(BubbleTest, FeaturesAreSwitchedByTheirNames) {
    const Ref<JxFeaturesSettings> settings = MakeAsset<JxFeaturesSettings>();
    settings->lensFare.enable = settings->waterDepth.enable = true;
    settings->OnLoaded();
    EXPECT_TRUE(settings->IsQualityEnable("LensFare"));
    EXPECT_TRUE(settings->IsQualityEnable("WaterDepth"));
    EXPECT_FALSE(settings->IsQualityEnable("HightFog"));
    EXPECT_FALSE(settings->IsQualityEnable("Unheard"));

    const Ref<JxPipelineResources> resources = MakeAsset<JxPipelineResources>();
    for (int i = 0; i < 20; ++i) resources->renderingLayerMaskNames.push_back(std::to_string(i));
    std::vector<std::string> names(32, "Built in");
    resources->GetRenderingLayerMaskNames(names);
    EXPECT_EQ(names[14], "Built in");
    EXPECT_EQ(names[15], "0");
    EXPECT_EQ(names[31], "16");
    names.resize(3);
    resources->GetRenderingLayerMaskNames(names);
    EXPECT_EQ(names.back(), "Built in");
}

/// A floor below the water surface, with a box on it.
class SeabedTest : public PictureFixture {
protected:
    SeabedTest() {
        DescribeFeatures();
        camera.GetTransform().SetPosition({0, 6, -6});
        camera.GetTransform().SetEuler({40, 0, 0});
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
        asset->builtinResources->builtinShaders.copyDepthCS = SampleShader("CopyDepth");
        floor.GetTransform().SetLocalScale({3, 1, 3});
        for (const char* type : {"SrpEngine.UnderWater", "SrpEngine.ProjectorEx"}) {
            const auto component = std::make_shared<SrpFeaturesComponent>();
            component->typeFeatureFullName = type;
            asset->srpFeaturesSetting->components.push_back(component);
        }
        Draw();    // from here on there is a main camera
    }
    /// The point of the floor in the centre of a pixel.
    Vector3 FloorAt(int x, int y) const {
        const Ray ray = camera.ScreenToRay({x + 0.5f, y + 0.5f});
        return ray.At(-ray.origin.y / ray.direction.y);
    }
    static Ref<Texture> Plain(Color32 color) {
        Ref<Texture> texture = Texture::Create(1, 1);
        texture->SetPixels(std::array{color});
        return texture;
    }

    MeshRenderer& floor = Add("Floor", Mesh::Plane(), Paint({0.2f, 0.4f, 0.4f, 1}), {});
};

TEST_F(SeabedTest, GrassBendsAwayFromACharacter) {
    Clock::SetStep(1e-6);    // so short that the wind does not move the grass
    RenderSettings::Current().ambient = white;
    const Ref<Material> grass =
        Material::Create(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "sample" / "shaders" / "Meadow.shader")));
    grass->properties.SetColor("_Color", red);
    const Ref<Mesh> blade = Mesh::Quad();
    Add("Grass", blade, grass, {0, 1, 0}).GetTransform().SetLocalScale({0.3f, 2, 1});
    // The horizontal position of the grass's tip in the picture.
    const auto findTip = [&] {
        const std::vector<Color32> picture = Picture("grass");
        float sum = 0, count = 0;
        for (int y = height - 1; y >= 0 && count == 0; --y)
            for (int x = 0; x < width; ++x)
                if (picture[y * width + x].r > 150) sum += static_cast<float>(x), ++count;
        return sum / count;
    };
    const float upright = findTip();
    SceneObject& hero = SceneObject::Create("Hero");
    hero.AddComponent<JxGrassPos>();
    const auto tipBeside = [&](float x) {
        hero.GetTransform().SetPosition({x, 1, 0});
        FrameCalls::RunFrame();
        return findTip();
    };
    EXPECT_GT(tipBeside(-0.5f), upright + 2);
    EXPECT_LT(tipBeside(0.5f), upright - 2);
    EXPECT_NEAR(tipBeside(3), upright, 0.5f);
    tipBeside(0.5f);
    hero.SetActive(false);
    EXPECT_NEAR(findTip(), upright, 0.5f);
    Clock::SetStep(0);
}

TEST_F(SeabedTest, AProjectorAnimatesLightOnWhatIsInFrontOfIt) {
    Clock::SetStep(0.05);
    floor.owner.SetLayer(4);
    Add("Lit", Mesh::Cube(), Paint({0.2f, 0.2f, 0.2f, 1}), {-1, 0.5f, 0});
    Add("Beside", Mesh::Cube(), Paint({0.2f, 0.2f, 0.2f, 1}), {2, 0.5f, 0});
    SceneObject& lamp = SceneObject::Create("Lamp");
    lamp.GetTransform().SetPosition({-1, 3, 0});
    lamp.GetTransform().SetEuler({90, 0, 0});
    Projector& projector = *lamp.AddComponent<Projector>();
    projector.material = Material::Create(SampleShader("LightPattern"));
    projector.orthographicSize = 1;
    projector.fieldOfView = 170;    // ignored, as the projected volume is always a box
    projector.ignoredLayers = {1 << 4};
    camera.SetEnabled(false);    // maps appear before their camera
    Draw();
    ProjectorStartup& light = *lamp.AddComponent<ProjectorStartup>();
    camera.SetEnabled(true);
    light.fps = 10;

    const auto seen = [&](const std::vector<Color32>& picture, Vector3 point) {
        const Vector3 pixel = camera.WorldToScreen(point);
        return picture[static_cast<int>(pixel.y) * width + static_cast<int>(pixel.x)];
    };
    const std::vector<Color32> dark = Picture("seabed without light");
    light.frames = {Plain({100, 0, 0, 255}), Plain({0, 100, 0, 255}), Plain({0, 0, 100, 255})};
    light.NextFrame();
    std::string colors;
    for (int frame = 0; frame < 8; ++frame) {
        const std::vector<Color32> picture = Picture("seabed with light");
        const Color32 color = seen(picture, {-1, 1, 0});
        colors += color == Color32(151, 51, 51)   ? 'r'
                  : color == Color32(51, 151, 51) ? 'g'
                  : color == Color32(51, 51, 151) ? 'b'
                                                  : '?';
        EXPECT_EQ(seen(picture, {2, 1, 0}), Color32(51, 51, 51));
        EXPECT_EQ(seen(picture, {0.5f, 0, 0}), seen(dark, {0.5f, 0, 0})) << "its layer is left out";
        FrameCalls::RunFrame();
    }
    EXPECT_THAT(colors, testing::AnyOf("rrggbbrr", "rggbbrrg"));
    Renderer& lit = *Scene::Find("Lit")->GetComponent<MeshRenderer>();
    lit.renderingLayers = static_cast<std::uint32_t>(RenderingLayerMask::DefaultLimitInPQ | RenderingLayerMask::ShadowReceive);
    asset->quality.qualityLevel = SRPQualityLevel::Low;
    const Color32 above = seen(Picture("seabed at a lower level"), {-1, 1, 0});
    lit.SetEnabled(false);
    EXPECT_EQ(above, seen(Picture("seabed without the box"), {-1, 1, 0})) << "light on a hidden object";
    lit.SetEnabled(true);
    lit.renderingLayers = 1;
    projector.material = nullptr;
    EXPECT_TRUE(Picture("seabed without material") == dark);
    light.fps = -1;
    light.frames.clear();
    FrameCalls::RunFrame();
    Clock::SetStep(0);
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

TEST_F(SeabedTest, ThingsFadeWithTheirDistanceInTheViewUnderWater) {
    const Ref<Material> material = Material::Create(SampleShader("UnderWater"));
    material->properties.SetFloat("_Waves", 0);
    material->properties.SetFloat("_Sight", 12);
    material->properties.SetColor("_Color", {0, 0, 1, 1});
    const std::vector<Color32> before = Picture("seabed");
    SceneObject& diver = SceneObject::Create("Diver");
    diver.SetActive(false);
    diver.AddComponent<UnderWaterStartup>()->material = material;
    camera.SetEnabled(false);    // maps appear before their camera
    Draw();
    diver.SetActive(true);
    camera.SetEnabled(true);
    const std::vector<Color32> picture = Picture("view under water");
    int wrong = 0;
    for (int y = 0; y < height / 2; y += 3)
        for (int x = 0; x < width; x += 3) {
            const float way = glm::distance(FloorAt(x, y), camera.GetTransform().GetPosition()), left = std::exp(-way / 6);
            const Color32 pixel = picture[y * width + x];
            wrong += std::abs(pixel.r - 51 * left) > 3 || std::abs(pixel.b - (255 + (102 - 255) * left)) > 3;
        }
    EXPECT_EQ(wrong, 0);
    diver.SetActive(false);
    EXPECT_TRUE(Picture("above water again") == before);
}

}    // namespace
}    // namespace client
