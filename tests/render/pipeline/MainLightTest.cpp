/*
 * Checks the values that shaders get for lights and shadows by reading them back from the global
 * shader properties, the keywords or a property block. The fixture provides a camera, a cube that
 * casts shadows and an active asset with soft shadows allowed. Most tests change lights or
 * settings, draw, and read the globals; the test of light indices instead runs the `ForwardLight`
 * step alone on a context that it fills itself. Globals outlive a draw, so the tests also show
 * whether old values are replaced or removed.
 */
#include "engine/graphics/GraphicsFixture.h"
#include "engine/graphics/shading/ShaderGlobals.h"
#include "render/kernel/SRPEngine.h"
#include "render/light/ForwardLight.h"
#include "render/light/LightProbeUtility.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/pipeline/PipelineContext.h"

namespace client {
namespace {

/// The values for lights and shadows that shaders get.
class MainLightTest : public GraphicsFixture {
protected:
    MainLightTest() : GraphicsFixture(true), camera(AddCamera()) {
        DescribePipeline();
        SRPEngine::StartUpEngine();
        RenderPipelineAsset::SetActive(asset);
        asset->shadow.isSupportShadow = asset->shadow.isSupportSoftShadow = true;
        // Adds the caster layer to those the cube already has, so that the shadow tests have
        // something to put into the map.
        caster.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
    }
    ~MainLightTest() override {
        RenderPipelineAsset::SetActive(nullptr);
        SRPEngine::DisposeEngine();
    }
    static Light& AddLight(LightType type, float intensity = 1) {
        Light& light = *SceneObject::Create("Light").AddComponent<Light>();
        light.type = type;
        light.intensity = intensity;
        light.range = 100;
        return light;
    }
    // Sorting makes the result independent of the order in which keywords were enabled. The names
    // are joined without a separator, so expected texts must list them in sorted order.
    static std::string Keywords() {
        std::vector<std::string> names;
        for (const Keyword keyword : ShaderGlobals::GetKeywords()) names.push_back(keyword.GetName());
        std::sort(names.begin(), names.end());
        std::string all;
        for (const std::string& name : names) all += name;
        return all;
    }
    static std::string ShadowmapSize() {
        const Ref<Texture> map = ShaderGlobals::Properties().GetTexture("_MainLightShadowmapTexture");
        return map ? Format("{0}x{1}", map->GetWidth(), map->GetHeight()) : "none";
    }

    Camera& camera;
    MeshRenderer& caster = Add("Caster", Mesh::Cube(), Paint(red), {0, 0, 5});
    Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
};

TEST_F(MainLightTest, LightIndicesNumberAllLightsButTheMainOne) {
    // Does by hand what the step needs from a frame: context, camera and culling results come
    // first. The indices are returned as a copy, since the context ends with the call.
    const auto indices = [&] {
        RenderContext context;
        PipelineContext pipelineContext(asset);
        pipelineContext.context = &context;
        pipelineContext.SetCamera(camera);
        pipelineContext.cullingResults.Find(CullingParameters::Of(camera));
        ForwardLight().Execute(ProcessStep::CamerRender, pipelineContext);
        EXPECT_EQ(ShaderGlobals::Properties().GetVector("_AdditionalLightsCount").x, pipelineContext.additionalLightCount);
        return pipelineContext.cullingResults.lightIndices;
    };
    EXPECT_TRUE(indices().empty());
    AddLight(LightType::Directional, 0.5f);
    AddLight(LightType::Directional, 0.8f);
    AddLight(LightType::Directional, 0.8f);
    AddLight(LightType::Point, 5);
    // The main light gets -1 and the others are numbered without gaps. The brightest directional
    // light wins, the first one if two are equal; the point light of intensity 5 is no candidate.
    EXPECT_THAT(indices(), testing::ElementsAre(0, -1, 1, 2));
    Light& sun = AddLight(LightType::Directional, 0.1f);
    RenderSettings::Current().sun = &sun;
    // The sun of the settings wins despite its intensity of 0.1. The point light was created
    // before it but still comes after all directional ones.
    EXPECT_THAT(indices(), testing::ElementsAre(0, 1, 2, -1, 3));
    for (int i = 0; i < 40; ++i) AddLight(LightType::Point);
    const std::vector<int> many = indices();
    // There are now 45 lights, with the main one at position 3, so position 32 holds number 31,
    // the last of the 32 that are allowed. The 12 lights after it and the main light make 13
    // entries of -1.
    EXPECT_EQ(many[32], 31);
    EXPECT_EQ(std::count(many.begin(), many.end(), -1), 45 - 32);
}

TEST_F(MainLightTest, CopiesGetTheLightOfTheirSurroundings) {
    RenderSettings& settings = RenderSettings::Current();
    settings.ambientMode = AmbientMode::Gradient;
    PropertyBlock block;
    LightProbeUtility::SampleLightProbe(std::array{Vector3(), Vector3(1, 2, 3)}, block);
    // Two positions with four floats each.
    EXPECT_EQ(block.Find("_SHC")->count, 2u * 4);
    for (const Vector3& n : {up, -up, right, forward}) {
        // Evaluates the spherical harmonics for the blue channel. The terms with products of two
        // different components are left out, as they are zero along an axis. For (0, 1, 0) this
        // leaves y and w of `_SHAb` minus z of `_SHC`.
        const float light = glm::dot(block.GetVector("_SHAb"), Vector4(n, 1)) + block.GetVector("_SHBb").z * n.z * n.z +
                            block.GetVector("_SHC").z * (n.x * n.x - n.y * n.y);
        EXPECT_NEAR(light, settings.GetAmbient(n).b, 1e-5);
    }
}

TEST_F(MainLightTest, TheShadowMapHasTheSizeThatItsCascadesNeed) {
    AddLight(LightType::Directional).shadows = ShadowMode::Soft;
    struct Case {
        ShadowmapResolution resolution;
        ShadowCascadesOption cascades;
        std::string size;
        // The side of one cascade's square in texels. Four cascades form a 2x2 grid and two lie
        // side by side, so two tiles of 1024 need only a 2048x1024 map.
        int tile;
    };
    for (const Case& one : {Case{ShadowmapResolution::Resolution2048, ShadowCascadesOption::FourCascades, "2048x2048", 1024},
                            Case{ShadowmapResolution::Resolution2048, ShadowCascadesOption::TwoCascades, "2048x1024", 1024},
                            Case{ShadowmapResolution::Resolution1024, ShadowCascadesOption::FourCascades, "1024x1024", 512},
                            Case{ShadowmapResolution::Resolution2048, ShadowCascadesOption::NoCascades, "2048x2048", 2048}}) {
        asset->shadow.shadowmapResolution = one.resolution;
        asset->shadow.shadowCascades = one.cascades;
        asset->shadow.shadowDepthBias = 3;
        Draw();
        EXPECT_EQ(ShadowmapSize(), one.size);
        const std::string cascades = one.cascades == ShadowCascadesOption::NoCascades ? "" : "_MAIN_LIGHT_SHADOWS_CASCADE";
        EXPECT_EQ(Keywords(), "_MAIN_LIGHT_SHADOWS" + cascades + "_SHADOWS_SOFT");
        // Without cascades there are no split spheres from which to derive the texel size.
        if (cascades.empty()) continue;
        const char* const last =
            one.cascades == ShadowCascadesOption::TwoCascades ? "_CascadeShadowSplitSpheres1" : "_CascadeShadowSplitSpheres3";
        // The sphere's w is its radius, so a tile spans twice that. With a radius of 50 and a tile
        // of 1024, a texel is about 0.098 wide and a bias setting of 3 gives about -0.293.
        const float texel = 2 * ShaderGlobals::Properties().GetVector(last).w / one.tile;
        EXPECT_NEAR(ShaderGlobals::Properties().GetVector("_ShadowBias").x, -3 * texel, texel / 100);
    }
}

TEST_F(MainLightTest, ShadowsEndWhenTheirLightOrSettingIsRemoved) {
    Light& sun = AddLight(LightType::Directional);
    const auto hasShadows = [] {
        Draw();
        return Keywords().find("SHADOWS") != std::string::npos;
    };
    // Shadows must be there first, or their absence after `remove` would mean nothing. The pool
    // must then have exactly one texture less on loan: the shadow map has to be given back, not
    // just ignored.
    const auto expectFor = [&](const char* cause, auto remove, auto restore) {
        // Also undoes the first case, whose `restore` is empty.
        sun.shadows = ShadowMode::Hard;
        EXPECT_TRUE(hasShadows()) << cause;
        const int lent = RenderTexturePool::CountLent();
        remove();
        EXPECT_FALSE(hasShadows()) << cause;
        EXPECT_EQ(RenderTexturePool::CountLent(), lent - 1) << cause;
        restore();
    };
    expectFor(
        "the light throws none", [&] { sun.shadows = ShadowMode::Off; }, [] {});
    expectFor(
        "the light is off", [&] { sun.SetEnabled(false); }, [&] { sun.SetEnabled(true); });
    expectFor(
        "nothing is near",
        [&] {
            caster.GetTransform().SetPosition({0, 0, 500});
        },
        [&] {
            caster.GetTransform().SetPosition({0, 0, 5});
        });
    expectFor(
        "the settings", [&] { asset->shadow.isSupportShadow = false; }, [&] { asset->shadow.isSupportShadow = true; });
    Camera& first = AddCamera();
    first.depth = -1;
    first.owner.tag = "Other";
    // Stays off until its case runs, because `expectFor` first demands a frame with shadows.
    first.SetEnabled(false);
    expectFor(
        "another camera comes first", [&] { first.SetEnabled(true); }, [&] { first.SetEnabled(false); });
}

}    // namespace
}    // namespace client
