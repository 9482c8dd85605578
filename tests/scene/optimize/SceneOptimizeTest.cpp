// Scenes that are loaded as a whole: what is visible, and when.

#include <random>

#include "assets/delivery/resident/WebGLBundleCache.h"
#include "assets/pools/meshes/SceneMeshPools.h"
#include "assets/pools/typed/TypedPools.h"
#include "core/host/WebGLPlatSetting.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/volumes/Volume.h"
#include "render/features/environment/BackgroundDome.h"
#include "render/pipeline/Cameras.h"
#include "scene/light/RSceneLightmap.h"
#include "scene/light/RSceneSkybox.h"
#include "scene/optimize/WholeSceneFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

using Picture = std::vector<Color32>;

Picture TakePicture() {
    Graphics::Render();
    return Screen::ReadPixels();
}

/// A rock and a wall in front of the sky, lit by a lightmap, and a tower that is too far away.
class SceneOptimizeTest : public WholeSceneFixture {
protected:
    SceneOptimizeTest() {
        LoadSkyMaterial();
        PublishDome();
        PublishMeshes("high", {"2_3"});
        PublishMeshes("1_2", {"1_2"});
        Publish("effects", {{"fire.template"}});
        rock = AddMaterial(AddPicture("rock", {200, 0, 0}), AddPicture("env_textures_lod1", {100, 0, 0}));
        wall = AddMaterial(AddPicture("wall", {0, 200, 0}), AddPicture("b_env_textures_lod1", {0, 100, 0}));
        data->lightmapGuidStrIds = {AddPicture("light", {240, 240, 240})};
        data->lightmapGuidStrIdsLod = {AddPicture("light_lod1", {120, 120, 120})};
        data->skyboxTextureGuidStrId = AddPicture("sky", {0, 0, 200});
        data->skyboxTextureGuidStrIdLod = AddPicture("sky_lod1", {0, 0, 100});
        data->skyboxMeshGuidStrId = NumberOf("dome", "dome");
        StartMaterials();
    }

    /// Pictures of the same objects as a streamed map: when it appears, and when all is loaded.
    std::pair<Picture, Picture> ShowStreamed() {
        Release();    // resets the parts, which earlier frames have already updated
        const auto add = [this](Vector3 position, int meshId, int meshSizeType, int material) {
            RSceneData::RendererItem& thing = AddThing(position, meshId, meshSizeType);
            thing.materialId = static_cast<std::int16_t>(material);
            thing.lightmapScaleOffsetId = ColorOf({1, 1, 0, 0});
            return &thing;
        };
        add(rockPlace, 1, 0, rock);
        add(wallPlace, 2, 1, wall)->renderingLayerMask |= highPriority;
        add(towerPlace, 3, 2, rock);
        Build();
        for (const auto& node : nodeTree.GetRendererNodes()) node->transform->SetEuler(ahead);
        RSceneLightmap lightmap;
        RSceneSkybox skybox;
        lightmap.Initialize(data);
        skybox.Initialize(data);
        const auto note = [this](bool ok) { completions += ok ? "other+ " : "other- "; };
        StartLoad();
        lightmap.LoadLightmaps(true, note);
        skybox.LoadSkyboxAsset(true, note);
        const auto step = [&] {
            Step();
            lightmap.Update();
            skybox.Update();
        };
        for (int frame = 0; frame < 10; ++frame) step();
        std::pair<Picture, Picture> pictures;
        pictures.first = TakePicture();
        materials.StartLoadMaterial(false, nullptr);
        lightmap.LoadLightmaps(false, nullptr);
        skybox.LoadSkyboxAsset(false, nullptr);
        for (int frame = 0; frame < 10; ++frame) step();
        pictures.second = TakePicture();
        Release();
        lightmap.Release();
        skybox.Release();
        RenderSettings::Current().lightmaps.clear();
        completions.clear();
        return pictures;
    }

    /// The same objects as a complete scene.
    Json WriteScene() const {
        Json paint = Json::array();
        for (const auto& [path, material] : {std::pair("Models/Rock", rock), {"Waters/Wall", wall}, {"Models/Tower", rock}})
            paint.push_back({{"renderer", path}, {"materialId", material}});
        const Json usual = {{"lightmap", 0}};
        return {
            {"name", "Main"},
            {"components",
             {{{"type", "MaterialAttach"},
               {"renderers", paint},
               {"materials", {{{"materialId", rock}, {"isAutoEnable", false}}, {{"materialId", wall}, {"isAutoEnable", false}}}}},
              {{"type", "SceneOptimize"},
               {"cullingDisTypes", {"Cull30", "Cull30", "Cull30", "Cull30", "Cull30", "Cull30"}},
               {"meshSizeTypes", {0, 2, 1}},
               {"meshIds", {1, 3, 2}},
               {"materialIds", {rock, rock, wall}},
               {"skyboxData",
                {{"backgroundDome", "Sky"},
                 {"meshGuidStrId", data->skyboxMeshGuidStrId},
                 {"textureGuidStrId", data->skyboxTextureGuidStrId},
                 {"textureGuidStrIdLod", data->skyboxTextureGuidStrIdLod}}},
               {"lightmapGuidStrIds", data->lightmapGuidStrIds},
               {"lightmapGuidStrIdsLod", data->lightmapGuidStrIdsLod},
               {"effectCullingDisTypes", {"Cull30", "Cull30"}},
               {"sceneDriverPos", {1, 2, 3}}}}},
            {"children",
             {Group("Models", {Thing("Rock", rockPlace, usual), Thing("Tower", towerPlace, usual)}),
              Group("Waters", {Thing("Wall", wallPlace, {{"lightmap", 0}, {"renderingLayers", 1 | highPriority}})}),
              Group("Effects", {Effect("Fire", {0, 0, 20}), Effect("FarFire", {0, 0, 40})}),
              {{"name", "Sky"}, {"components", {{{"type", "BackgroundDome"}}}}}}}};
    }
    ISceneOptimize& EnterScene(const Json& json) {
        ISceneOptimize& scene = Enter(json);
        auto* dome = At("Sky").GetComponent<BackgroundDome>();
        dome->shader = Shader::Create(skyShader);
        dome->TryInitMaterial();
        return scene;
    }

    int rock = 0, wall = 0;
    const Vector3 rockPlace{-3, 0, 12}, wallPlace{3, 0, 20}, towerPlace{0, 9, 75};
};

TEST_F(SceneOptimizeTest, ACompleteSceneLooksLikeTheSameStreamedMapAndLeavesNothingBehind) {
    ISceneOptimize& scene = EnterScene(WriteScene());
    EXPECT_EQ(scene.GetSceneDriverPos(), Vector3(1, 2, 3));
    Load(scene);
    EXPECT_EQ(scene.GetEngineSceneBundleName(), "scenes/map/cove_main");
    FinishLoads();
    EXPECT_EQ(completions, "+");
    const Picture small = TakePicture();
    for (int frame = 0; frame < 10; ++frame) Step();
    const Picture full = TakePicture();
    EXPECT_EQ(At("Effects/Fire").GetChildren().size(), 1u);
    EXPECT_EQ(At("Effects/FarFire").GetChildren().size(), 0u);
    EXPECT_FALSE(At("Models/Tower").GetComponent<MeshFilter>()->mesh);

    player.GetTransform().SetPosition({0, 0, 60});
    for (int frame = 0; frame < 10; ++frame) Step();
    EXPECT_EQ(At("Effects/Fire").GetChildren().size(), 0u);
    EXPECT_EQ(At("Effects/FarFire").GetChildren().size(), 1u);
    EXPECT_TRUE(At("Models/Tower").GetComponent<MeshFilter>()->mesh);

    Leave();
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
    EXPECT_EQ(ShowStreamed(), std::pair(small, full));
    EXPECT_FALSE(IsAnyMeshHeld());
    for (const char* bundle : {"rock", "wall", "light", "light_lod1", "sky", "sky_lod1"})
        EXPECT_FALSE(IsLoaded(bundle)) << bundle;
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 1) << "the material of all skies stays";
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(SceneOptimizeTest, EachLoadCallsBackEvenDuringAnotherOne) {
    ISceneOptimize& scene = EnterScene(WriteScene());
    Load(scene);
    Load(scene);    // during the first load
    FinishLoads();
    EXPECT_EQ(completions, "++");
    for (int frame = 0; frame < 10; ++frame) Step();
    const Picture picture = TakePicture();
    Load(scene);    // all is loaded, and the player does not move
    FinishLoads();
    for (int frame = 0; frame < 3; ++frame) Step();
    EXPECT_EQ(completions, "+++");
    EXPECT_EQ(TakePicture(), picture);
}

TEST_F(SceneOptimizeTest, LateAssetsDoNotDelayTheSceneAndAreAppliedLater) {
    ISceneOptimize& scene = EnterScene(WriteScene());
    Load(scene);
    Frame(1, WebGLPlatSetting::Get().sceneAssetsTimeout + 1);
    EXPECT_EQ(completions, "-");
    for (int frame = 0; frame < 10; ++frame) Step();
    const Picture late = TakePicture();
    Load(scene);    // now all assets are available
    FinishLoads();
    EXPECT_EQ(completions, "-+");
    for (int frame = 0; frame < 3; ++frame) Step();
    EXPECT_EQ(TakePicture(), late);
    Leave();
    EXPECT_EQ(ShowStreamed().second, late);
}

TEST_F(SceneOptimizeTest, AnObjectDestroyedBeforeTheLoadDoesNotAffectTheOthers) {
    Json root = WriteScene();
    Json& models = root["children"][0]["children"];
    models.insert(models.begin(), Thing("Sign", {}));    // not included in the lists
    ISceneOptimize& scene = EnterScene(root);
    DestroyNow(&At("Models/Sign"));
    Load(scene);
    FinishLoads();
    EXPECT_EQ(completions, "+");
    for (int frame = 0; frame < 10; ++frame) Step();
    const Picture picture = TakePicture();
    Leave();
    EXPECT_EQ(ShowStreamed().second, picture);
}

TEST_F(SceneOptimizeTest, ASceneDestroyedDuringALoadCallsNothingAndReleasesAll) {
    for (int frames = 0; frames < 6; ++frames) {
        ISceneOptimize& scene = EnterScene(WriteScene());
        scene.SetCenterPoint(&player.GetTransform());
        scene.StartLoadEngineAssets("scenes/map/cove_main", [&](bool) { EXPECT_GT(frames, 1); });
        for (int frame = 0; frame < frames; ++frame) Step();
        Leave();
    }
    EXPECT_FALSE(IsAnyMeshHeld());
    EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0);
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 1);
    EXPECT_EQ(log.Count("BigBug"), 0);
}

TEST_F(SceneOptimizeTest, ASceneThatOutlivesTheGameIsDestroyedWithoutErrors) {
    for (const int frames : {1, 20}) {
        Load(EnterScene(WriteScene()));
        for (int frame = 0; frame < frames; ++frame) Step();
        StopMaterials();
        SceneMeshPools::Instance().OnGameStop();
        MeshPools::Instance().OnGameStop();
        StopServices();
        log.Clear();
        Leave();
        EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
        StartServices();
        MeshPools::Instance().Initialize();
        SceneMeshPools::Instance().Initialize();
        StartMaterials();
    }
}

TEST_F(SceneOptimizeTest, WhateverTheListsSayEachLoadCallsBack) {
    const int count = Rounds(300);
    std::mt19937 random(static_cast<unsigned>(count));
    const auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    Log::SetEnabled(false);
    for (int step = 0; step < count && !HasFailure();) {
        Json root = WriteScene();
        Json& lists = root["components"][1];
        for (const char* name : {"cullingDisTypes", "meshSizeTypes", "meshIds", "materialIds", "lightmapGuidStrIds",
                                 "lightmapGuidStrIdsLod", "effectCullingDisTypes"}) {
            Json& list = lists[name];
            if (below(8) == 0) list.erase(list.begin());
            if (below(8) == 0 && !list.empty()) list.push_back(list.front());
            if (below(4) == 0 && !list.empty() && list.front().is_number())
                list[below(static_cast<int>(list.size()))] = below(2) ? below(20) : static_cast<int>(random());
        }
        EnterScene(root);
        auto& scene = *At("Models").GetComponentInParents<SceneOptimize>();
        for (int last = step + 1 + below(40); step < last; ++step) switch (below(8)) {
                case 0:
                    Load(scene);
                    break;
                case 1:
                    player.GetTransform().SetPosition({0, 0, below(200)});
                    break;
                case 2:
                    scene.SetCullEnable(below(2), below(2));
                    break;
                case 3:
                    scene.SetCullingDistanceFactor(static_cast<float>(below(3)));
                    break;
                case 4:
                    Frame(1, below(60));    // may exceed the time-out
                    break;
                default:
                    Step();
            }
        FinishLoads();
        Leave();
        EXPECT_EQ(MaterialDatas::GetUsingMaterialCount(), 0) << lists;
    }
    Log::SetEnabled(true);
    EXPECT_FALSE(IsAnyMeshHeld());
    EXPECT_EQ(WebGLBundleCache::totalAbCount, 1);
}

TEST_F(SceneOptimizeTest, TheMainCameraGetsItsEffectsOnceAndLosesThemWithTheScene) {
    const auto profile = MakeAsset<VolumeProfile>(), own = MakeAsset<VolumeProfile>();
    Volume& volume = *Cameras::mainCamera()->owner.AddComponent<Volume>();
    volume.profile = own;
    EnterScene(WriteScene());
    Step();
    EXPECT_EQ(volume.profile, own) << "the scene has none";
    At("Models").GetComponentInParents<SceneOptimize>()->volumeProfile = profile;
    Step();
    EXPECT_EQ(volume.profile, profile);
    Leave();
    EXPECT_EQ(volume.profile, own);

    EnterScene(WriteScene());
    At("Models").GetComponentInParents<SceneOptimize>()->volumeProfile = profile;
    Step();
    volume.profile = nullptr;    // scripts may change it
    Step();
    EXPECT_EQ(volume.profile, nullptr);
}

}    // namespace
}    // namespace client
