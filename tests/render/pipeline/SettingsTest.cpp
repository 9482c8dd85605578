/*
 * Checks how authored render settings turn into the values a frame is drawn with, from shadow
 * cascade distances and camera resolutions to layer masks, the main light, temporary textures and
 * quality levels. The fixture fills a context from a pipeline asset; a test then changes the
 * asset, the context or a static and compares what the pipeline's helpers return. Cameras, lent
 * textures, the quality configuration and the active pipeline are static state, so a test first
 * sets what it depends on. Some tests reach the same functions through Lua, for which the types
 * are described before they are bound to a state.
 */
#include <gtest/gtest.h>

#include "assets/delivery/resident/WebGLMemory.h"
#include "core/host/WebGLChannelAgent.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Screen.h"
#include "engine/lua/Modules.h"
#include "engine/lua/State.h"
#include "engine/object/Describe.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "render/features/DescribeFeatures.h"
#include "render/pipeline/Cameras.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/settings/QualityConfig.h"
#include "render/targets/RenderTextures.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "support/Evaluate.h"

namespace client {
namespace {

// GoogleTest builds a new fixture object for each test, so changes to the asset and the context
// end with the test. Changes to statics outlive it unless TearDown or the test itself undoes them.
class SettingsTest : public testing::Test {
protected:
    void SetUp() override {
        DescribeObjects();
        DescribeGraphics();
        DescribePipeline();
        DescribeFeatures();
        // Copies the asset's settings into the context. A test that changes the asset afterwards
        // has to call this again before it looks at the context, as the cascade test does.
        asset->GetSetting(context);
    }
    void TearDown() override {
        // The quality configuration and the active pipeline are static and would otherwise still
        // refer to this test's assets when the next test starts.
        QualityConfig::ClearInstance();
        QualityConfig::OnGameStop();
        RenderPipelineAsset::SetActive(nullptr);
        Scene::Clear();
        // Runs after the scene is cleared, so that the objects cleared there are also finished
        // within this test.
        FinishDestroys();
    }
    // The tag serves as the object's name too. It is what distinguishes a main camera from a UI
    // camera in these tests, and so decides which resolution setting applies.
    Camera& AddCamera(const char* tag, Rectangle part) {
        SceneObject& object = SceneObject::Create(tag);
        object.tag = tag;
        auto* camera = object.AddComponent<Camera>();
        camera->viewport = part;
        return *camera;
    }
    /// The resolution at which the camera is drawn.
    std::pair<int, int> SizeOf(Camera& camera) {
        // The result is passed through statics: making the camera current computes its size, which
        // is then read back. The current camera therefore stays changed after the call.
        context.SetCamera(camera);
        Cameras::SetCurrentCamera(context);
        return {Cameras::s_cameraWidth, Cameras::s_cameraHeight};
    }

    Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
    PipelineContext context;
};

// The context receives corrected distances while the asset keeps the authored ones, so repeated
// calls of GetSetting start from the same numbers.
TEST_F(SettingsTest, ShadowCascadesAreSortedButTheirSettingStays) {
    struct Case {
        ShadowCascadesOption cascades;
        Vector3 authored, used;
    };
    // With four cascades, a first split of 5 lies beyond the second at 4 and becomes 3.9, just
    // below it, while the third is lowered from 60 to 50. With two cascades only the first split
    // counts, and 0 is raised to 0.01. Without cascades the first split is 1 whatever was
    // authored. Splits that are not used come out as 0.
    for (const Case& one : {Case{ShadowCascadesOption::FourCascades, {5, 4, 60}, {3.9f, 4, 50}},
                            Case{ShadowCascadesOption::TwoCascades, {0, 4, 60}, {0.01f, 0, 0}},
                            Case{ShadowCascadesOption::NoCascades, {5, 4, 60}, {1, 0, 0}}}) {
        PipelineShadowSetting& shadow = asset->shadow;
        shadow.shadowCascades = one.cascades;
        std::tie(shadow.csSplit1, shadow.csSplit2, shadow.csSplit3) = std::tuple(one.authored.x, one.authored.y, one.authored.z);
        asset->GetSetting(context);
        EXPECT_FLOAT_EQ(context.shadowSetting.csSplit1, one.used.x);
        EXPECT_FLOAT_EQ(context.shadowSetting.csSplit2, one.used.y);
        EXPECT_FLOAT_EQ(context.shadowSetting.csSplit3, one.used.z);
        EXPECT_EQ(Vector3(shadow.csSplit1, shadow.csSplit2, shadow.csSplit3), one.authored);
    }
}

TEST_F(SettingsTest, CamerasAreDrawnSmallerThanTheyAppear) {
    Screen::Resize(1334, 750);
    Camera& main = AddCamera("MainCamera", {0, 0, 1, 1});
    Camera& ui = AddCamera("UICamera", {0, 0, 1, 1});
    // The percentage applies to each side, not to the area: 1334 x 750 becomes 667 x 375. The UI
    // camera has a setting of its own and stays at full size until that is changed too.
    context.quality.mainCameraResolution = RtDimensionSize::Percent50;
    EXPECT_EQ(SizeOf(main), std::pair(667, 375));
    EXPECT_EQ(SizeOf(ui), std::pair(1334, 750));
    EXPECT_EQ(Cameras::s_mainCameraWidth, 667);
    // The pixel width is the area covered on the screen, which the reduced resolution leaves at
    // 1334.
    EXPECT_EQ(Cameras::s_mainCameraPixelWidth, 1334);
    context.quality.uiCameraResolution = RtDimensionSize::Percent50;
    EXPECT_EQ(SizeOf(ui), std::pair(667, 375));
    Cameras::SetMainCameraScale(2);    // never higher than the area on the screen
    EXPECT_EQ(SizeOf(main), std::pair(1334, 750));
    // The scale and its override flag are static. Both are put back here so that the expectations
    // below depend on the quality setting again.
    Cameras::SetMainCameraScale(1);
    Cameras::s_isOverride_MainCameraScale = false;

    // A window of a new size, or another camera of the same kind, changes the resolution at once.
    context.quality.mainCameraResolution = RtDimensionSize::Full;
    Screen::Resize(800, 600);
    EXPECT_EQ(SizeOf(main), std::pair(800, 600));
    // This camera covers the left half of the window, so its width is 800 * 0.5 = 400 and its
    // height stays 600.
    EXPECT_EQ(SizeOf(AddCamera("MainCamera", {0, 0, 0.5f, 1})), std::pair(400, 600));
}

// A request that includes the default layer gains extra layer bits according to the quality: 224
// (32 + 64 + 128) at Perfect, 192 (64 + 128) at Good, 128 at Normal and none at Low.
TEST_F(SettingsTest, TheQualityDecidesWhichLimitedObjectsAreDrawn) {
    const auto layersAt = [&](SRPQualityLevel level, bool isUI) {
        context.quality.qualityLevel = level;
        context.isUIcamera = isUI;
        return RenderPipelineUtil::CreateFilterRules(context, opaqueQueues, {},
                                                     RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod)
            .renderingLayers;
    };
    EXPECT_EQ(layersAt(SRPQualityLevel::Perfect, false), 9u + 224u);
    // 201 is the requested 9 plus 64 and 128, so only the bit 32 is missing compared with Perfect.
    EXPECT_EQ(layersAt(SRPQualityLevel::Good, false), 201u);
    EXPECT_EQ(layersAt(SRPQualityLevel::Normal, false), 9u + 128u);
    EXPECT_EQ(layersAt(SRPQualityLevel::Low, false), 9u);
    // A UI camera gets the full set even at the lowest quality.
    EXPECT_EQ(layersAt(SRPQualityLevel::Low, true), 9u + 224u);
    // The context still describes a UI camera, which gained 224 just above. Without the default
    // layer in the request nothing is added, and the mask stays 8.
    EXPECT_EQ(RenderPipelineUtil::CreateFilterRules(context, opaqueQueues, {}, RenderingLayerMask::DefaultMidLod).renderingLayers,
              8u);
}

// The result is an index into the culled lights, or -1 if none qualifies. The order in which
// lights are added below therefore fixes the expected numbers: the point light is 0, the dark
// directional light 1, and the two equal ones 2 and 3.
TEST_F(SettingsTest, TheSunIsTheMainLightElseTheBrightest) {
    const auto add = [&](LightType type, float intensity) {
        auto* light = SceneObject::Create("Light").AddComponent<Light>();
        light->type = type;
        light->intensity = intensity;
        context.cullingResults.lights.push_back({.light = light, .type = type});
        return light;
    };
    EXPECT_EQ(RenderPipelineUtil::GetMainLightIndex(context), -1);
    add(LightType::Point, 9);
    Light* dark = add(LightType::Directional, 0);
    // Neither light qualifies: the point light is bright but not directional, and the directional
    // one has no intensity.
    EXPECT_EQ(RenderPipelineUtil::GetMainLightIndex(context), -1);
    add(LightType::Directional, 2);
    add(LightType::Directional, 2);
    // Lights 2 and 3 are equally bright, and the earlier one wins.
    EXPECT_EQ(RenderPipelineUtil::GetMainLightIndex(context), 2);
    RenderSettings::Current().sun = dark;
    // The light chosen as the sun comes first even with an intensity of 0.
    EXPECT_EQ(RenderPipelineUtil::GetMainLightIndex(context), 1);
    // The settings are static and hold a pointer to a light of this test, which must not remain
    // there.
    RenderSettings::Current() = {};
}

TEST_F(SettingsTest, TemporaryTexturesCountUntilASecondAfterTheirReturn) {
    RenderTextures& textures = RenderTextures::Instance();
    // Starts from an empty pool, since textures left by earlier tests would be included in the
    // totals.
    textures.Dispose();
    textures.Initialize();
    const int before = WebGLMemory::graphicMem;
    const Ref<RenderTexture> small = RenderTextures::GetTemporary(8, 8, 0, TextureFormat::Rgba8);
    const Ref<RenderTexture> large = RenderTextures::GetTemporary(16, 16, 0, TextureFormat::Rgba8);
    // At four bytes per texel these are 256 + 1024 = 1280 bytes.
    EXPECT_EQ(RenderTextures::GetTotalRtSize(), 8 * 8 * 4 + 16 * 16 * 4);
    RenderTextures::ReleaseTemporary(small);
    // A returned texture of the same size and format is lent again, so the count stays at 2 and
    // the memory is not added a second time.
    EXPECT_EQ(RenderTextures::GetTemporary(8, 8, 0, TextureFormat::Rgba8), small);
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 2);
    EXPECT_EQ(WebGLMemory::graphicMem, before + RenderTextures::GetTotalRtSize());
    // The game restarts while some textures are lent. Their memory must neither count forever nor be subtracted twice.
    WebGLMemory::OnGameStop();
    // The memory counter was already reset by the stop above. If disposing subtracted the 1280
    // bytes again, it would end below 0.
    textures.Dispose();
    EXPECT_EQ(WebGLMemory::graphicMem, 0);
    textures.Initialize();
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 0);
    // These textures were lent before the restart. Returning them late, or returning null, has to
    // be harmless.
    RenderTextures::ReleaseTemporary(small);
    RenderTextures::ReleaseTemporary(large);
    RenderTextures::ReleaseTemporary(nullptr);
}

TEST_F(SettingsTest, ScriptsBorrowTexturesOfAnyFormatAndMayForgetThem) {
    RenderTextures& textures = RenderTextures::Instance();
    textures.Dispose();
    textures.Initialize();
    Cameras::s_cameraWidth = 1280;
    Cameras::s_cameraHeight = 768;
    DescribeAll();
    {
        lua::ScriptReader noFiles;
        // The state refers to the reader, which is declared first and so outlives it.
        lua::State state(noFiles);
        LuaBinder::Bind(state);
        // Both variables are Lua globals, so the textures stay referenced after the chunk has
        // ended, until the state is destroyed. The second is sized relative to the current camera:
        // half of 1280 x 768 is 640 x 384.
        EXPECT_EQ(Evaluate(state,
                           "first = RenderTextures.GetTemporary(8, 8, 0, Engine.TextureFormat.RgbaHalf)"
                           " second = RenderTextures.GetTemporary(RtDimensionSize.Percent50, 0, Engine.TextureFormat.Rgba8)"
                           " return second.width"),
                  "640");
        EXPECT_EQ(Evaluate(state, "return select(2, RenderTextures.GetRenderTextureSize(RtDimensionSize.Percent50))"), "384");
        EXPECT_EQ(Evaluate(state,
                           "return RenderTextures.GetRenderTextureFormat(ColorRtForamt.RGB565, true)"
                           " == Engine.TextureFormat.Rgba8"),
                  "true");
        // RgbaHalf takes eight bytes per texel and Rgba8 four: 512 + 983040 bytes.
        EXPECT_EQ(RenderTextures::GetTotalRtSize(), 8 * 8 * 8 + 640 * 384 * 4);
        EXPECT_EQ(Evaluate(state, "return RenderTextures.GetTotalRtSize() > 1000"), "true");
        // An update must not take back textures that the script still holds.
        textures.Update();
        EXPECT_EQ(RenderTextures::GetTotalRtCount(), 2);
    }
    // The state is gone and with it the last references from Lua. Once the destroyed objects are
    // finished, the updates notice that nobody returned the textures and stop counting them.
    FinishDestroys();
    for (int frame = 0; frame < 2; ++frame) textures.Update();
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 0);
    EXPECT_EQ(RenderTexturePool::CountLent(), 0);
}

TEST_F(SettingsTest, RenderTexturesHaveRoundedSizesAndAlphaOnlyIfNeeded) {
    Cameras::s_cameraWidth = 1280;
    Cameras::s_cameraHeight = 768;
    EXPECT_EQ(RenderTextures::GetRenderTextureSize(RtDimensionSize::Percent50).width, 640);
    // Not 1024, due to a rounding error that stored sizes rely on.
    EXPECT_EQ(RenderTextures::GetRenderTextureSize(RtDimensionSize::Percent80).width, 1023);
    EXPECT_EQ(RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, false), TextureFormat::Rgb565);
    // RGB565 has no bits for alpha, so a request with alpha changes to a format that has them. The
    // floating point format below likewise becomes RgbaHalf.
    EXPECT_EQ(RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB565, true), TextureFormat::Rgba8);
    EXPECT_EQ(RenderTextures::GetRenderTextureFormat(ColorRtForamt::RGB111110Float, true), TextureFormat::RgbaHalf);
}

TEST_F(SettingsTest, ALevelBringsItsPipelineAndTellsTheListenersOnce) {
    const Ref<QualityConfig> config = MakeAsset<QualityConfig>();
    config->levels.resize(3);
    // Every level gets two pipelines of its own, so the active pipeline tells which level was
    // applied.
    for (QualityLevel& level : config->levels)
        for (auto* pipeline : {&level.appRenderPipeline, &level.androidWebRenderPipeline})
            *pipeline = MakeAsset<QevRenderPipelineAsset>();
    config->levels[1].name = "Good";
    config->levels[1].enableShadow = config->levels[1].enableOutLine = false;
    // No instance is set explicitly here: loading the configuration is enough for the static
    // functions below to use it.
    config->OnLoaded();
    const auto pipelineOf = [&](int level) {
        const QualityLevel& found = config->GetLevel(level);
        // The platform decides which of a level's two pipelines is expected.
        return Ref<RenderPipelineAsset>(WebGLChannelAgent::IsApp() ? found.appRenderPipeline : found.androidWebRenderPipeline);
    };
    int calls = 0;
    // The listener refers to a local variable, so it has to be removed before the test ends.
    const int handle = QualityConfig::ListenQualityChanged([&] { ++calls; });
    QualityConfig::SetQualityLevel(0);
    // The call above only establishes a known level. Whether it counted as a change depends on the
    // level before, so the counter starts here.
    calls = 0;
    QualityConfig::SetQualityLevel(1);
    QualityConfig::SetQualityLevel(1);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(RenderPipelineAsset::GetActive(), pipelineOf(1));

    EXPECT_FALSE(Shadow::enabledShadow);
    // The full view turns shadows and outlines on although level 1 forbids both. Leaving it
    // restores what the level says.
    QualityConfig::SetIsFullView(true);
    EXPECT_TRUE(Shadow::enabledShadow && Outline::enabledOutLine);
    QualityConfig::SetIsFullView(false);
    EXPECT_FALSE(Shadow::enabledShadow || Outline::enabledOutLine);

    // The level does not exist: listeners are called, and nothing else changes.
    QualityConfig::SetQualityLevel(5);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(RenderPipelineAsset::GetActive(), pipelineOf(1));
    QualityConfig::UnlistenQualtiy(handle);
    QualityConfig::SetQualityLevel(2);
    EXPECT_EQ(calls, 2);
    // An unknown name gives null, whereas a number outside 0 to 2 throws.
    EXPECT_EQ(config->GetLevel("Good"), &config->levels[1]);
    EXPECT_EQ(config->GetLevel("Best"), nullptr);
    EXPECT_THROW(config->GetLevel(3), std::out_of_range);
}

TEST_F(SettingsTest, ScriptsChooseALevelByNumberOrName) {
    DescribeAll();
    const Ref<QualityConfig> config = MakeAsset<QualityConfig>();
    config->levels.resize(2);
    config->levels[1].name = "Low";
    QualityConfig::SetInstance(config);
    // Starts at level 0, so that the script's change to 1 is a real change and reaches its
    // listener.
    QualityConfig::SetQualityLevel(0);
    lua::ScriptReader reader;
    lua::State state(reader);
    LuaBinder::Bind(state);
    // Levels are numbered from 0 in Lua too, so number 2 of two levels raises an error, which
    // pcall catches. The listener hears the change to 1 but not the one back to 0, because it is
    // removed in between.
    state.Run(R"(
        local config, heard = QualityConfig.Instance, 0
        assert(config:GetLevelCount() == 2 and config:GetLevel(1).Name == "Low")
        assert(config:GetLevel("Low").Name == "Low" and config:GetLevel("Best") == nil)
        assert(not pcall(config.GetLevel, config, 2))
        local handle = QualityConfig.ListenQualityChanged(function() heard = heard + 1 end)
        QualityConfig.QualityLevel = 1
        QualityConfig.UnlistenQualtiy(handle)
        QualityConfig.QualityLevel = 0
        assert(heard == 1))",
              "quality");
    EXPECT_EQ(QualityConfig::GetQualityLevel(), 0);
}

TEST_F(SettingsTest, ScriptsMaySwitchThePipelineAlsoWhileThereIsNone) {
    // Without an active pipeline the setters have nothing to change. They must not fail, and the
    // getters answer false even after a setter was given true.
    RenderPipelineAsset::SetActive(nullptr);
    QualityConfig::SetOpenShadowNoCascades(true);
    QualityConfig::SetOpenActorLOD(true);
    EXPECT_FALSE(QualityConfig::GetOpenShadowNoCascades() || QualityConfig::GetOpenActorLOD() ||
                 QualityConfig::GetOpenSceneObjCulling());

    RenderPipelineAsset::SetActive(asset);
    QualityConfig::SetOpenShadowNoCascades(true);
    // Opening shadows without cascades switches shadow support on and leaves a single cascade.
    EXPECT_TRUE(asset->shadow.isSupportShadow);
    EXPECT_EQ(asset->shadow.GetCascadesCount(), 1);
    QualityConfig::SetOpenActorLOD(false);
    // The flag marks the actor settings as changed.
    EXPECT_TRUE(asset->modulesSetting->actorSetting.isDirty);
    QualityConfig::SetTerrainDetailsSync(true);
    EXPECT_TRUE(QualityConfig::GetTerrainDetailsSync());
}

}    // namespace
}    // namespace client
