// Tests for all parts of the environment.

#include "engine/physics/Physics.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/JxFeaturesSettings.h"
#include "render/features/environment/BackgroundDome.h"
#include "render/features/environment/LensFareCom.h"
#include "render/features/environment/Projection.h"
#include "render/features/environment/Sky.h"
#include "render/features/environment/SrpMatHeightFog.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

// Gives each part a lit floor to act on, a camera that clears to the sky, and the two switches
// that parts depend on: the feature list of the profile, which names the fog, and the settings,
// which enable the lens flare.
class EnvironmentTest : public PictureFixture {
protected:
    EnvironmentTest() {
        DescribeFeatures();
        DescribePhysics();
        const auto listed = std::make_shared<SrpFeaturesComponent>();
        listed->typeFeatureFullName = "SrpEngine.Feature.SrpMatHeightFog";
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        asset->srpFeaturesSetting->components = {listed};
        const Ref<JxFeaturesSettings> settings = MakeAsset<JxFeaturesSettings>();
        settings->lensFare.enable = true;
        settings->OnLoaded();
        asset->featuresSetting = settings;
        asset->builtinResources->featureMaterials.lensFlare = Material::Create(SampleShader("LensFlare"));
        RenderSettings::Current().ambient = {0.3f, 0.3f, 0.3f, 1};
        camera.clearMode = CameraClear::Sky;
        camera.GetTransform().SetPosition({0, 5, -6});
        camera.GetTransform().SetEuler({8, 0, 0});
        Add("Floor", Mesh::Plane(), Material::Create(SampleShader("Lit")), {}).GetTransform().SetLocalScale({20, 1, 20});
    }

    /// A component that the test sets up before it is enabled.
    template <class T>
    static T& AddPart() {
        // The object is made inactive before the component is added, so the caller can fill in the
        // fields first and then activate it through its owner.
        SceneObject& object = SceneObject::Create("Part");
        object.SetActive(false);
        return *object.AddComponent<T>();
    }
    static void Forget(Component& part) {
        // Destroying takes both calls: the second one completes what the first one began, so that
        // the resource count taken afterwards is final.
        DestroyNow(&part.owner);
        FinishDestroys();
    }
};

TEST_F(EnvironmentTest, EachPartIsSeenAllocatesNothingAndLeavesNothingBehind) {
    const Ref<Texture> white = Texture::White();
    // Runs one part through its whole life: a picture without it, twelve frames with it, a change
    // of size and of quality, and its removal. The part must arrive inactive and is destroyed at
    // the end, so the reference must not be used afterwards.
    const auto expectClean = [&](
                                 const char* name, Component& part, const std::function<void()>& update = [] {}) {
        part.owner.SetActive(false);
        Draw();
        const std::vector<Color32> before = Picture("without parts");
        const int textures = Graphics::CountResources().textures;
        part.owner.SetActive(true);
        int allocations = 0;
        for (int frame = 0; frame < 12; ++frame) {
            // The value is overwritten in each frame, so after the loop it holds the count from
            // just before the twelfth one. The first eleven frames may allocate while caches fill
            // up; only the last one must not. Reading it before update() makes the allocations of
            // update() count as well.
            allocations = CountAllocations();
            update();
            Draw();
        }
        EXPECT_EQ(CountAllocations(), allocations) << name;
        EXPECT_GT(CountDifferent(before, Picture(name)), 50) << name;
        // Half the size and back, then low quality and back, make the part go through such changes
        // while it is active. Both must end at their first values, or the picture after the
        // removal could not equal the one from before.
        Screen::Resize(width / 2, height / 2);
        Draw();
        Screen::Resize(width, height);
        asset->quality.qualityLevel = SRPQualityLevel::Low;
        Draw();
        asset->quality.qualityLevel = SRPQualityLevel::Perfect;
        Forget(part);
        Draw();
        EXPECT_EQ(CountDifferent(before, Picture("without parts")), 0) << name;
        // Textures made for the part or for the other screen size must be gone by now. Fewer than
        // before are fine, more are a leak.
        EXPECT_LE(Graphics::CountResources().textures, textures) << name;
    };

    SrpMatHeightFog& fog = AddPart<SrpMatHeightFog>();
    fog.heightStart = -1;
    fog.heightEnd = 3;
    fog.depthStart = 5;
    fog.depthEnd = 40;
    expectClean("part fog", fog);

    BackgroundDome& dome = AddPart<BackgroundDome>();
    dome.shader = SampleShader("Dome");
    dome.ChangeMesh(Mesh::Sphere());
    dome.ChangeTexture(white);
    expectClean("part dome", dome);

    Sky& sky = AddPart<Sky>();
    sky.SkyboxShader = SampleShader("GradientSky");
    // The sky is updated by hand before each draw, so its own work falls into the counted frame
    // too.
    expectClean("part sky", sky, [&] { sky.OnFrame(); });

    LensFareCom& flare = AddPart<LensFareCom>();
    flare.GetTransform().SetPosition({0, 7, 30});
    flare.lightData.asset = MakeAsset<LensFlareAsset>();
    flare.lightData.asset->flareSprite = white;
    flare.lightData.asset->spriteBlocks = {{.block = {0, 0, 20, 20}}, {.block = {0, 0, 9, 9}, .offset = -1}};
    expectClean("part flare", flare);

    Projector& projector = AddPart<Projector>();
    projector.GetTransform().SetPosition({0, 8, 6});
    projector.GetTransform().SetEuler({90, 0, 0});
    projector.material = Material::Create(SampleShader("Projector"));
    // The projection is registered as a feature instead of being enabled as a component, so it
    // cannot go through expectClean. The object of its projector stays inactive all the time,
    // which does not stop it from drawing.
    Projection projection;
    projection.SetProjector(&projector);
    Features::Instance().AddFeature(&projection, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true, nullptr,
                                    true);
    // The comma makes the draw happen before the pixel is read. The same pixel is read again after
    // the feature is removed and must differ then, which proves that the projection was visible
    // there.
    const Color32 lit = (Draw(), PixelAt(width / 2, height / 3));
    for (int frame = 0; frame < 5; ++frame) Draw();
    const int allocations = CountAllocations();
    Draw();
    EXPECT_EQ(CountAllocations(), allocations);
    Features::Instance().RemoveFeature(&projection);
    Draw();
    EXPECT_NE(PixelAt(width / 2, height / 3), lit);
}

}    // namespace
}    // namespace client
