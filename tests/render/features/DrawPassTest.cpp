/*
 * Checks what the pipeline draws and in which order, by the trace of a frame and without looking
 * at pixels. The fixture fills the scene with cubes that differ in render queue and layers, and
 * Drawn boils the trace down to a short line of object names and shader passes. Tests change the
 * settings of the active asset, the static overrides or the tag of the camera, and compare that
 * line. The overrides are static, so the destructor has to reset them before the next test.
 */
#include <regex>

#include "engine/graphics/GraphicsFixture.h"
#include "render/features/DrawPass.h"
#include "render/features/Features.h"
#include "render/features/ISkybox.h"
#include "render/kernel/SRPEngine.h"
#include "render/pipeline/DescribePipeline.h"

namespace client {
namespace {

/// Which objects the passes draw, and with which pass of their shader.
class DrawPassTest : public GraphicsFixture {
protected:
    using enum RenderingLayerMask;

    DrawPassTest() : GraphicsFixture(true), camera(AddCamera()) {
        DescribePipeline();
        SRPEngine::StartUpEngine();
        RenderPipelineAsset::SetActive(asset);
        AddObject("Solid", 2000);
        AddObject("Holes", 2450);
        AddObject("Glass", 3000);
        AddObject("Mid", 2001, DefaultMidLod);
    }
    ~DrawPassTest() override {
        // A mask of 0 means that there is no override.
        DrawPass::SetOverridRenderLayerMask(0);
        RenderPipelineUtil::overrideOpaqueMaterial = RenderPipelineUtil::overdrawMaterial = nullptr;
        RenderPipelineAsset::SetActive(nullptr);
        SRPEngine::DisposeEngine();
    }
    void AddObject(const std::string& name, int queue, RenderingLayerMask layers = Default) {
        const Ref<Material> material = Material::Create(shader);
        material->SetRenderQueue(queue);
        const Ref<Mesh> mesh = MakeAsset<Mesh>();
        // Each object gets its own copy of the cube, so that the mesh can bear the object's name.
        mesh->Decode(Mesh::Cube()->Encode());
        mesh->name = name;
        Add(name, mesh, material, {0, 0, 5}).renderingLayers = static_cast<std::uint32_t>(layers);
    }
    /// The draws of a frame, such as "Solid:Forward Glass:Forward".
    std::string Drawn(const std::string& tag = "MainCamera") {
        camera.owner.tag = tag;
        std::string trace, drawn;
        RenderTrace::WriteTo(&trace);
        Graphics::Render();
        RenderTrace::WriteTo(nullptr);
        // A match fills either the first two groups, the third or the fourth, and groups without a
        // match are empty strings. They can therefore simply be joined: a draw gives
        // "Solid:Forward", the sky "sky" and the keyword "on" or "off".
        const std::regex draw("draw (\\w+) \\w+(:\\w+)|(sky)|keyword _OFF_ALPHA_TEST (on|off)");
        for (std::sregex_iterator match(trace.begin(), trace.end(), draw), end; match != end; ++match)
            drawn += (drawn.empty() ? "" : " ") + match->str(1) + match->str(2) + match->str(3) + match->str(4);
        return drawn;
    }

    Ref<Shader> shader =
        PlainShader(R"("passes": [{"tag": "Forward"}, {"tag": "Forward_Mid"}, {"tag": "DepthOnly"}, {"tag": "DepthOnly_Mid"}])");
    Camera& camera;
    Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
};

TEST_F(DrawPassTest, EachKindOfCameraDrawsItsPart) {
    AddObject("Early", 500);
    // The order follows the queues: 2000, 2001, 2450, 3000. The object with queue 500 is left out
    // here and appears for the UISceneCamera alone, while the UICamera takes just the transparent
    // one.
    EXPECT_EQ(Drawn("MainCamera"), "Solid:Forward Mid:Forward Holes:Forward Glass:Forward");
    EXPECT_EQ(Drawn("Other"), "Solid:Forward Mid:Forward Holes:Forward Glass:Forward");
    EXPECT_EQ(Drawn("UISceneCamera"), "Early:Forward Solid:Forward Mid:Forward Holes:Forward Glass:Forward");
    EXPECT_EQ(Drawn("UICamera"), "Glass:Forward");
}

TEST_F(DrawPassTest, TheMiddleLevelOfDetailUsesItsOwnPassIfTheSettingIsOn) {
    asset->optimizeSetting->useForwardMidLod = true;
    EXPECT_EQ(Drawn(), "Solid:Forward Mid:Forward_Mid Holes:Forward Glass:Forward");
}

TEST_F(DrawPassTest, HiddenSurfacesAreNotShadedIfDepthIsDrawnFirst) {
    auto& optimize = *asset->optimizeSetting;
    optimize.preZSetting.usePreZ = true;
    // At first only the object with holes is drawn into the depth. Its shape is then known, so the
    // alpha test is off while it is shaded and on again for what follows.
    EXPECT_EQ(Drawn(), "Holes:DepthOnly Solid:Forward Mid:Forward on Holes:Forward off Glass:Forward");
    // Now the other opaque objects go into the depth as well, and the middle level of detail uses
    // its own pass there too. Glass stays out of it.
    optimize.preZSetting.onlyAlphaTest = false;
    optimize.useForwardMidLod = true;
    EXPECT_EQ(
        Drawn(),
        "Solid:DepthOnly Holes:DepthOnly Mid:DepthOnly_Mid Solid:Forward Mid:Forward_Mid on Holes:Forward off Glass:Forward");
}

TEST_F(DrawPassTest, RenderersCanBeLimitedToBetterQualities) {
    AddObject("Perfect", 3000, DefaultLimitInPQ);
    AddObject("Good", 3001, DefaultLimitInGQ);
    AddObject("Normal", 3002, DefaultLimitInNQ);
    AddObject("Other", 3003, Distort);
    const auto drawn = [&](const std::string& tag, SRPQualityLevel level) {
        asset->quality.qualityLevel = level;
        const std::string all = Drawn(tag);
        std::string names;
        // The names are collected in the order of this list, so the result doesn't depend on the
        // order of the draws.
        for (const char* name : {"Perfect", "Good", "Normal", "Other"})
            if (all.find(name) != std::string::npos) names += name;
        return names;
    };
    EXPECT_EQ(drawn("MainCamera", SRPQualityLevel::Perfect), "PerfectGoodNormal");
    EXPECT_EQ(drawn("MainCamera", SRPQualityLevel::Good), "GoodNormal");
    EXPECT_EQ(drawn("MainCamera", SRPQualityLevel::Normal), "Normal");
    EXPECT_EQ(drawn("MainCamera", SRPQualityLevel::Low), "");
    // Quality doesn't limit the UI camera: even at the lowest level it draws the three that the
    // main camera leaves out. The Distort object is missing from both.
    EXPECT_EQ(drawn("UICamera", SRPQualityLevel::Low), "PerfectGoodNormal");
}

TEST_F(DrawPassTest, AnOverrideMaskReplacesTheLayersOfTheMainCamera) {
    // The object has bit 16, which the override asks for, and bit 0. The others lack bit 16, so
    // they vanish from the main camera while the override is set.
    AddObject("Shown", 3000, static_cast<RenderingLayerMask>(65536 | 1));
    DrawPass::SetOverridRenderLayerMask(65536);
    EXPECT_EQ(Drawn(), "Shown:Forward");
    EXPECT_EQ(Drawn("UICamera"), "Glass:Forward Shown:Forward");
    DrawPass::SetOverridRenderLayerMask(0);
    EXPECT_EQ(Drawn(), "Solid:Forward Mid:Forward Holes:Forward Glass:Forward Shown:Forward");
}

TEST_F(DrawPassTest, OverrideMaterialsReplaceThoseOfTheObjects) {
    const Ref<Material> plain = Paint(red);
    RenderPipelineUtil::overdrawMaterial = plain;
    // The overdraw material replaces that of transparent objects only, and the UI camera keeps the
    // original ones. DefaultUnlit is the pass of the replacing material, so it shows who was
    // replaced.
    EXPECT_EQ(Drawn(), "Solid:Forward Mid:Forward Holes:Forward Glass:DefaultUnlit");
    EXPECT_EQ(Drawn("UICamera"), "Glass:Forward");
    RenderPipelineUtil::overrideOpaqueMaterial = plain;
    EXPECT_EQ(Drawn(), "Solid:DefaultUnlit Mid:DefaultUnlit Holes:DefaultUnlit Glass:DefaultUnlit");
}

TEST_F(DrawPassTest, AnotherSkyReplacesThatOfTheScene) {
    struct Dome final : ISkybox {
        // Counts its calls and reports success, as the count is above 0 from the first call on.
        bool Draw(PipelineContext&) override { return ++draws > 0; }
        int draws = 0;
    } dome;
    RenderSettings::Current().sky = Paint(blue);
    const auto drawsSceneSky = [&](CameraClear clearMode, const std::string& tag) {
        // The count starts again for every frame, so dome.draws tells about the last call only.
        dome.draws = 0;
        camera.clearMode = clearMode;
        return Drawn(tag).find("sky") != std::string::npos;
    };
    EXPECT_FALSE(drawsSceneSky(CameraClear::Color, "MainCamera"));
    EXPECT_TRUE(drawsSceneSky(CameraClear::Sky, "MainCamera"));
    Features::Instance().AddOverrideSkybox(dome);
    for (const CameraClear clearMode : {CameraClear::Color, CameraClear::Sky}) {
        EXPECT_FALSE(drawsSceneSky(clearMode, "MainCamera"));
        // For the main camera the dome is drawn even if the camera clears to a color.
        EXPECT_EQ(dome.draws, 1);
        EXPECT_FALSE(drawsSceneSky(clearMode, "Other"));
        // Other cameras draw the dome only if they clear to the sky. The comparison gives 1 or 0,
        // the expected number of draws.
        EXPECT_EQ(dome.draws, clearMode == CameraClear::Sky);
    }
}

}    // namespace
}    // namespace client
