// The light, the sky and the fog of a map, as drawn: with small textures first, then with full ones.

#include "assets/pools/typed/TypedPools.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/features/Features.h"
#include "scene/light/RSceneEnvironment.h"
#include "scene/light/RSceneHeightFog.h"
#include "scene/light/RSceneLightmap.h"
#include "scene/light/RSceneReflectionProbes.h"
#include "scene/light/RSceneSkybox.h"
#include "scene/parts/PartsPictureFixture.h"

namespace client {
namespace {

/// A wall in front of the camera with the sky above it. The wall gets ambient light only.
class LightTest : public PartsPictureFixture {
protected:
    // The quad is 10 high with its centre at y = -5, so its upper edge is at y = 0, the middle of
    // the picture. The wall fills the lower half, and the sky is seen above it.
    LightTest() {
        wall = Material::Create(ReadShader("shaders/Lit.shader"));
        SceneObject& object = SceneObject::Create("Wall");
        object.AddComponent<MeshFilter>()->mesh = Mesh::Quad();
        wallRenderer = object.AddComponent<MeshRenderer>();
        wallRenderer->SetMaterial(wall);
        object.GetTransform().SetPosition({0, -5, 10});
        object.GetTransform().SetLocalScale({30, 10, 1});
        LoadSkyMaterial();
    }
    // Some tests release these two themselves, and others never initialize them, so `Release` must
    // allow a second call as well as a call without `Initialize`.
    ~LightTest() override {
        heightFog.Release();
        skybox.Release();
    }

    // The order matters: the pools are updated before the parts that borrow from them, so that a
    // texture which becomes ready in a step can be applied in the same step.
    void Step() {
        Frame();
        TexturePools::Instance().Update();
        lightmap.Update();
        skybox.Update();
        probes.Update();
    }
    // A quarter of the way up lies on the wall, three quarters of the way up in the sky.
    static Color32 Wall() { return PixelAt(size / 2, size / 4); }
    static Color32 Sky() { return PixelAt(size / 2, size * 3 / 4); }

    Ref<Material> wall;
    Ref<MeshRenderer> wallRenderer;
    RSceneEnvironment environment;
    RSceneLightmap lightmap;
    RSceneSkybox skybox;
    RSceneReflectionProbes probes;
    RSceneHeightFog heightFog;
};

TEST_F(LightTest, SmallTexturesAreReplacedByFullOnesWithoutAGap) {
    // The small and the full picture differ in colour, so a single pixel tells which of them is in
    // use. The wall shows the right half of its lightmap: green 80 for the small one, 40 for the
    // full one.
    const Color32 dark(40, 0, 0), bright(0, 40, 0), smallSky(0, 0, 90), fullSky(0, 90, 90);
    data->lightmapGuidStrIds = {AddPicture("light", dark, bright)};
    data->lightmapGuidStrIdsLod = {AddPicture("light_lod1", dark, Color32(0, 80, 0))};
    data->skyboxTextureGuidStrId = AddPicture("sky", fullSky);
    data->skyboxTextureGuidStrIdLod = AddPicture("sky_lod1", smallSky);
    data->skyboxMeshGuidStrId = NumberOf("dome", "dome");
    PublishDome();
    wallRenderer->lightmap = 0;
    wallRenderer->lightmapPlace = {0.5f, 1, 0.5f, 0};    // the right half of the lightmap

    lightmap.Initialize(data);
    skybox.Initialize(data);
    // The full textures are refused before the small ones have been loaded. This leaves one
    // message in the log and does not spoil the correct order that follows.
    lightmap.LoadLightmaps(false, nullptr);
    EXPECT_EQ(log.Count("清晰图必须在LOD加载完成后才能启动"), 1);
    const auto note = [this](const char* name) {
        return [this, name](bool ok) { completions += std::string(name) + (ok ? "+ " : "- "); };
    };
    lightmap.LoadLightmaps(true, note("light"));
    skybox.LoadSkyboxAsset(true, note("sky"));
    // "light+ " has 7 characters and "sky+ " has 5, so 12 means that both have answered. A failure
    // is just as long and also ends the loop; the next check then reports it.
    for (int frame = 0; frame < 10 && completions.size() < 12; ++frame) Step();
    EXPECT_EQ(completions, "light+ sky+ ");
    EXPECT_EQ(Wall(), Color32(0, 80, 0));
    EXPECT_EQ(Sky(), smallSky);

    lightmap.LoadLightmaps(false, nullptr);
    skybox.LoadSkyboxAsset(false, nullptr);
    // Until the full lightmap appears, each frame must still show the small one. The sky may
    // change earlier, but nothing other than its two pictures may be seen.
    for (int frame = 0; frame < 10 && Wall() != bright; ++frame) {
        EXPECT_EQ(Wall(), Color32(0, 80, 0));
        EXPECT_TRUE(Sky() == smallSky || Sky() == fullSky);
        Step();
    }
    EXPECT_EQ(Wall(), bright);
    EXPECT_EQ(Sky(), fullSky);

    // Another map has replaced the lightmaps, and was released.
    RenderSettings::Current().lightmaps.clear();
    // Checked without a `Step` in between: the full textures are still held and must return at
    // once, not be loaded again.
    lightmap.Reapply();
    skybox.Reapply();
    EXPECT_EQ(Wall(), bright);
    EXPECT_EQ(Sky(), fullSky);
    skybox.Release();
    EXPECT_EQ(Sky(), Color32(0, 0, 0));
}

TEST_F(LightTest, FailedOrLateAssetsDoNotDelayTheMapAndAreAppliedLater) {
    const Color32 light(10, 20, 30), sky(40, 50, 60);
    data->lightmapGuidStrIds = {AddPicture("light", light)};
    // Only a number is made here, with no bundle behind it, so the small lightmap fails while the
    // full one can be loaded.
    data->lightmapGuidStrIdsLod = {NumberOf("light_lod1", "small")};
    data->skyboxTextureGuidStrId = NumberOf("sky", "picture");
    data->skyboxTextureGuidStrIdLod = AddPicture("sky_lod1", sky);
    data->skyboxMeshGuidStrId = NumberOf("dome", "dome");
    wallRenderer->lightmap = 0;
    lightmap.Initialize(data);
    skybox.Initialize(data);
    lightmap.LoadLightmaps(true, [this](bool ok) { completions += ok ? "light+ " : "light- "; });
    EXPECT_EQ(completions, "light- ") << "its bundle does not exist";
    skybox.LoadSkyboxAsset(true, [this](bool ok) { completions += ok ? "sky+ " : "sky- "; });
    // The dome has not been published, so the sky cannot be completed. `EndWait` stops the waiting
    // and answers with a failure, so that the map can go on.
    skybox.EndWait();
    EXPECT_EQ(completions, "light- sky- ");
    // Without a lightmap the wall is plain white.
    EXPECT_EQ(Wall(), Color32(255, 255, 255));

    // A failed attempt at the small textures is enough to allow the full ones; it need not have
    // succeeded.
    lightmap.LoadLightmaps(false, nullptr);
    skybox.LoadSkyboxAsset(false, nullptr);
    for (int i = 0; i < 10; ++i) Step();
    EXPECT_EQ(Wall(), light);
    EXPECT_EQ(log.Count("天空盒资源异常，转场景失败 cove_main ,sky, picture"), 1);
    PublishDome();
    // `data` still holds the number made for this name above, so the returned one is not needed.
    AddPicture("sky", sky);
    // The assets have appeared after the failure. Each round lets half a second pass, which gives
    // the sky time to try again without a new request.
    for (int i = 0; i < 10; ++i) {
        Step();
        Wait(0.5);
    }
    EXPECT_EQ(Sky(), sky);
}

TEST_F(LightTest, TheFogOfAMapIsDrawn) {
    RSceneData::Environment& air = data->environment;
    air.ambientLightId = ColorOf({0.4f, 0.2f, 0, 1});
    air.ambientIntensity = 0.5f;
    environment.Initialize(data);
    // The colour is multiplied by the intensity: 0.4 * 0.5 * 255 = 51 and 0.2 * 0.5 * 255 = 25.5,
    // rounded to 26.
    EXPECT_EQ(Wall(), Color32(51, 26, 0));
    air.fogColorId = ColorOf({0, 0, 1, 1});
    air.fogMode = 1;
    // The wall stands at a distance of 10, beyond the end of the fog, so only the colour of the
    // fog is left.
    air.fogEndDistance = 5;
    air.isEnableFog = 1;
    environment.Initialize(data);
    EXPECT_EQ(Wall(), Color32(0, 0, 255));
    // The values come from map data, so unknown modes must be tolerated; the picture stays as it
    // was.
    air.fogMode = air.ambientMode = 77;    // invalid values
    environment.Initialize(data);
    EXPECT_EQ(Wall(), Color32(0, 0, 255));
}

TEST_F(LightTest, HeightFogFillsLowPlacesForTheMainCameraOnly) {
    // With black ambient light the wall itself is black, and the colours read below come from the
    // fog alone.
    RenderSettings::Current().ambient = black;
    data->heightFog = {.isEnable = 1,
                       .heightColorId = ColorOf({1, 0.5f, 0, 1}),
                       .fogDensity = 0.8f,
                       .fogRate = 1,
                       .heightStart = -4,
                       .heightEnd = -1,
                       .heightRate = 1,
                       .depthStart = 0,
                       .depthEnd = 9,
                       .depthRate = 1};
    heightFog.Initialize(data);
    // The low pixel is near the lower edge of the picture, where the fog is full. The high one is
    // just below the top of the wall, above `heightEnd`, where there is none. The wall is farther
    // away than `depthEnd`, so depth does not weaken the fog.
    const Color32 low = PixelAt(size / 2, 1), high = PixelAt(size / 2, size / 2 - 2);
    // The density scales the colour: 0.8 * 255 = 204 and 0.8 * 0.5 * 255 = 102.
    EXPECT_EQ(low, Color32(204, 102, 0));
    EXPECT_EQ(high, Color32(0, 0, 0));
    // The keyword must not stay on after the main camera has been drawn, or other cameras would
    // get the fog too.
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("ENABLE_HEIGHT_FOG"));
    heightFog.Release();
    EXPECT_EQ(PixelAt(size / 2, 1), Color32(0, 0, 0));
}

TEST_F(LightTest, ProbesGetTheirCubeMapsTogetherButForThoseThatFail) {
    // Publishes a cube map whose six faces are the same picture of one pixel. The colour is
    // appended as three raw bytes; a zero among them is kept because each is added as a single
    // character.
    const auto publish = [&](const std::string& name, Color32 color) {
        const std::string face =
            std::string("P6 1 1 255\n") + static_cast<char>(color.r) + static_cast<char>(color.g) + static_cast<char>(color.b);
        Json faces = Json::array();
        for (int i = 0; i < 6; ++i) faces.push_back({{"block", i}});
        Publish(name, {{name, "CubeMap", {{"faces", faces}}, std::vector<std::string>(6, face)}});
    };
    publish("near", {0, 200, 0});
    publish("late", {200, 200, 0});
    for (const std::string name : {"near", "late", "broken"}) {
        RSceneData::ReflectionProbeItem& probe = data->reflectionProbes.emplace_back();
        probe.guidStrId = NumberOf(name, name);
        // Only the first probe surrounds the wall. The others are far off, so their colours must
        // not show on it.
        probe.transform.positionId = Place({0, 0, name == "near" ? 10 : 900});
        probe.sizeId = Place({20, 20, 20});
        probe.intensity = 1;
    }
    RenderSettings::Current().ambient = black;
    wall->SetKeyword("REFLECTION_ON", true);
    wall->properties.SetFloat("_Mirroring", 1);
    Build();
    const auto hasCubeMap = [&](int probe) { return !!nodeTree.GetRefelctionProbeNodes()[probe]->reflectionProbe->cubeMap; };
    // Loads the first cube map in advance and holds on to it, so that it is ready when the probes
    // ask for it.
    AssetLoan<Texture> known = TexturePools::Instance().Borrow(data->reflectionProbes[0].guidStrId, LoadPriority::Sync);
    for (; !known.TryGet(); Frame()) TexturePools::Instance().Update();
    probes.Initialize(data, nodeTree);
    probes.Update();
    // A texture that is ready must still wait for the others, so that the probes change together.
    EXPECT_FALSE(hasCubeMap(0)) << "the second one is on its way";
    for (int i = 0; i < 10; ++i) Step();
    EXPECT_EQ(Wall(), Color32(0, 200, 0));
    EXPECT_TRUE(hasCubeMap(1));
    // A cube map that failed does not hold back the rest; its probe stays empty for now.
    EXPECT_FALSE(hasCubeMap(2));
    // Once its bundle exists, the third probe gets its cube map after all, without another
    // `Initialize`.
    publish("broken", {200, 0, 0});
    for (int i = 0; i < 10; ++i) {
        Step();
        Wait(0.5);
    }
    EXPECT_TRUE(hasCubeMap(2));
    // The fixture's destructor does not release the probes, so the test does it.
    probes.Release();
}

}    // namespace
}    // namespace client
