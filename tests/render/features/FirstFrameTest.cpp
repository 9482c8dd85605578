/*
 * Switches on bloom, SSAO, a lens flare and an underwater effect in a picture that is already
 * running, and checks that the growth in shader programs is spread over many frames. The scene is
 * first drawn without them. Then the time for new programs is set to zero, the features are
 * switched on together, and the program count is compared around each of 30 draws. At the end
 * their materials must be ready, so the work may be postponed but not dropped.
 */
#include "engine/graphics/shading/ShaderVariants.h"
#include "engine/graphics/volumes/Volume.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/environment/SRPLensFlare.h"
#include "render/features/objects/SSAO.h"
#include "render/features/water/UnderWater.h"
#include "render/post/VolumeComponents.h"

namespace client {
namespace {

using FirstFrameTest = PictureFixture;

/// Compiling a program takes up to a tenth of a second, and each of these steps needs several programs.
TEST_F(FirstFrameTest, FeaturesEnabledTogetherCompileTheirProgramsOneByOne) {
    DescribeFeatures();
    Add("Wall", Mesh::Cube(), Paint(red), {0, 0, 5});
    asset->enableLimitFrameRate = false;
    const auto listed = std::make_shared<SrpFeaturesComponent>();
    listed->typeFeatureFullName = "SrpEngine.Feature.SSAO";
    asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
    asset->srpFeaturesSetting->components = {listed};
    PipelineResources& resources = *asset->builtinResources;
    resources.builtinShaders.finalBlit = SampleShader("FinalBlitSmooth");
    resources.postShaders = {.bloom = SampleShader("Bloom"), .uber = SampleShader("FinalBlitSmooth")};
    resources.featureMaterials = {.lensFlare = Material::Create(SampleShader("LensFlare")),
                                  .ssao = Material::Create(SampleShader("SSAO"))};
    // Programs that the plain wall needs can be built in these frames, before the time for new
    // ones drops to zero, so that they do not count against the features.
    for (int frame = 0; frame < 5; ++frame) Draw();

    Shader::secondsForNewPrograms = 0;
    asset->postProcessing.scenePostProcessing = PipelinePostProcessingSetting::PostProcessingFlag::Bloom;
    const auto bloom = std::make_shared<Bloom>();
    bloom->intensity.overrideState = true;
    bloom->intensity.Set(1);
    Volume& volume = *camera.owner.AddComponent<Volume>();
    volume.profile = MakeAsset<VolumeProfile>();
    volume.profile->components = {bloom};
    const Ref<SSAO> corners = MakeAsset<SSAO>();
    corners->useSSAO = true;
    asset->renderFeatures = {corners};
    asset->MarkDirty();
    SRPLensFlare flare;
    FlareLightData light{.asset = MakeAsset<LensFlareAsset>()};
    light.asset->flareSprite = Texture::White();
    light.asset->spriteBlocks = {{.block = {0, 0, 1, 1}}};
    flare.SetLightData(&SceneObject::Create("Lamp").GetTransform(), light);
    flare.fadeoutTime = 0;
    camera.GetTransform().SetPosition({0, 0, -9});
    const Ref<Material> murk = Material::Create(SampleShader("UnderWater"));
    UnderWater water(murk);
    for (IFeature* feature : std::initializer_list<IFeature*>{&flare, &water})
        Features::Instance().AddFeature(feature, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents, true, nullptr,
                                        true);

    int known = Graphics::CountResources().programs;
    for (int frame = 0; frame < 30; ++frame) {
        Draw();
        const int now = Graphics::CountResources().programs;
        // The limit applies to the growth in one frame, because known moves along with the count:
        // 10 programs may become 12 but not 13, while 30 frames together may add up to 60.
        EXPECT_LE(now, known + 2) << frame;
        known = now;
    }
    // A count that never grew would also pass the loop above, so this makes sure that the programs
    // were finished.
    for (const Ref<Material>& material : {murk, resources.featureMaterials.lensFlare, resources.featureMaterials.ssao})
        EXPECT_TRUE(ShaderVariants::AreReady(*material)) << material->GetShader()->name;
    EXPECT_THAT(Trace(), testing::HasSubstr("Bloom"));
    // This static value outlives the test. Left at zero, it would hold back the programs of tests
    // that run later in the same process.
    Shader::secondsForNewPrograms = std::numeric_limits<double>::infinity();
}

}    // namespace
}    // namespace client
