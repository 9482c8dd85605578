/*
 * Checks the features that blur or copy the camera's picture by comparing their output with
 * pictures computed on the CPU. Each test registers features on the main camera, draws a frame and
 * reads the result through a PictureReader or from a destination texture. Blurred and Resized
 * compute the expected picture from what a reader saw, so a test has to draw before it compares.
 * Textures without a destination are checked through the trace of the frame instead.
 */
#include "render/Sheet.h"
#include "render/features/screen/Blur.h"
#include "render/features/screen/BlurNewV9.h"
#include "render/features/screen/Grab.h"
#include "render/features/screen/GrabV9.h"

namespace client {
namespace {

/// A picture with hard edges, and features that read it at the end of the scene.
class BlurTest : public PictureFixture {
protected:
    BlurTest() {
        asset->builtinResources->featureMaterials.blur = Material::Create(SampleShader("Blur"));
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        for (const char* type : {"SrpEngine.Feature.Blur", "SrpEngine.Feature.Grab", "BlurNewV9", "GrabV9"}) {
            asset->srpFeaturesSetting->components.push_back(std::make_shared<SrpFeaturesComponent>());
            asset->srpFeaturesSetting->components.back()->typeFeatureFullName = type;
        }
        camera.GetTransform().SetPosition({0, 0, -4});
        Add("Left", Mesh::Cube(), Paint(red), {-1.5f, 0.3f, 0}).GetTransform().SetEuler({20, 30, 40});
        Add("Right", Mesh::Cube(), Paint({0.9f, 0.8f, 0.1f, 1}), {1.2f, -0.4f, 0}).GetTransform().SetEuler({0, 10, 20});
    }

    void AddFeature(IFeature& feature) {
        Features::Instance().AddFeature(&feature, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents, false);
    }
    static Ref<RenderTexture> Target(int width, int height) {
        return RenderTexture::Create({.width = width, .height = height, .format = TextureFormat::Rgba8});
    }

    /// The expected result: nine texels in a row, first vertically, then horizontally.
    static Sheet Blurred(const Sheet& sheet, int newWidth = width, int newHeight = height) {
        // The steps stay one texel of the full picture, 1 / height and 1 / width, even if the
        // result is smaller; the new size changes just where the samples are centred.
        const auto blur = [&](const Sheet& from, float stepX, float stepY) {
            return Sheet::Make(newWidth, newHeight, [&](int x, int y) {
                Vector3 sum{};
                float whole = 0;
                for (int i = -4; i <= 4; ++i) {
                    // The weights fall from 1 in the middle to 0.78, 0.37, 0.11 and 0.02 on each
                    // side. Their sum is about 3.54, and the division by it keeps an evenly
                    // coloured area unchanged.
                    const float part = std::exp(-0.25f * static_cast<float>(i * i));
                    sum += from.Between((x + 0.5f) / newWidth + i * stepX, (y + 0.5f) / newHeight + i * stepY) * part;
                    whole += part;
                }
                return sum / whole;
            });
        };
        return blur(blur(sheet, 0, 1.0f / height), 1.0f / width, 0);
    }
    // Samples at the centres of the new texels. With 75 instead of 150 columns the first centre is
    // 0.5 / 75 = 1 / 150, the border between the first two old texels, so the value has to be
    // taken between them.
    static Sheet Resized(const Sheet& sheet, int newWidth, int newHeight) {
        return Sheet::Make(newWidth, newHeight,
                           [&](int x, int y) { return sheet.Between((x + 0.5f) / newWidth, (y + 0.5f) / newHeight); });
    }
    // With 90 rows this is about 5.69, and 5.69 / 512 is the 1 / 90 that Blurred steps vertically.
    static constexpr float oneTexel = 512.0f / height;    // the `blurFactor` that moves the kernel by one texel
};

TEST_F(BlurTest, TheWholePictureIsBlurredInPlaceOnce) {
    Blur blur, second;
    blur.blurFactor = second.blurFactor = oneTexel;
    PictureReader before(PassEvent::BeforeRenderingTransparents), after(PassEvent::BeforeRenderingPostProcessing);
    AddFeature(blur);
    // Without a destination of its own the second feature must add nothing: a second blur would
    // spread the edges further than the single Blurred below.
    AddFeature(second);
    Draw();
    EXPECT_GT(after.picture->GreatestDifference(*before.picture), 0.3f);
    EXPECT_LT(after.picture->GreatestDifference(Blurred(*before.picture)), 0.01f);

    // With destinations of their own, both run, and the picture does not change.
    const Ref<RenderTexture> first = Target(width, height), other = Target(width, height);
    blur.SetOverrideDestRt(first);
    second.SetOverrideDestRt(other);
    Draw();
    EXPECT_EQ(after.picture->GreatestDifference(*before.picture), 0);
    EXPECT_LT(Sheet::Of(*first).GreatestDifference(Blurred(*before.picture)), 0.01f);
    EXPECT_EQ(Sheet::Of(*first).GreatestDifference(Sheet::Of(*other)), 0);
}

TEST_F(BlurTest, AGrabbedPictureEqualsItsSource) {
    Grab grab;
    GrabV9 grabV9("Main");
    const Ref<RenderTexture> copy = Target(width, height), copyV9 = Target(width / 2, height / 2);
    grab.SetOverrideDestRt(copy);
    grabV9.SetOverrideDestRt(copyV9);
    PictureReader reader(PassEvent::BeforeRenderingPostProcessing);
    AddFeature(grab);
    AddFeature(grabV9);
    Draw();
    EXPECT_EQ(Sheet::Of(*copy).GreatestDifference(*reader.picture), 0);
    // The copy of full size has to be exact, while the smaller one is filtered and rounded and
    // gets a tolerance.
    EXPECT_LT(Sheet::Of(*copyV9).GreatestDifference(Resized(*reader.picture, width / 2, height / 2)), 0.01f);

    // Without a destination, later draws of the camera can read the copy by its name.
    grab.SetOverrideDestRt({});
    // Half of 150x90 is 75x45. GrabV9 is given no size and copies at the full one.
    grab.rtDimensionSize = RtDimensionSize::Percent50;
    grabV9.SetOverrideDestRt({});
    const std::string trace = Trace();
    EXPECT_NE(trace.find("temporary _GrabTexture 75x45 Rgba8"), std::string::npos) << trace;
    EXPECT_NE(trace.find("temporary Main_GrabV9Cache 150x90 Rgb565"), std::string::npos) << trace;
}

TEST_F(BlurTest, ASnapshotIsBlurredDownAPyramidAndUpAgain) {
    BlurNewV9 blur("Main");
    AddFeature(blur);
    // Without a destination the feature must leave no trace in the frame.
    EXPECT_EQ(Trace().find("MainBlurNewFeature"), std::string::npos);

    PictureReader reader(PassEvent::BeforeRenderingPostProcessing);
    const Ref<RenderTexture> target = Target(width, height);
    blur.SetOverrideDestRt(target, RtDimensionSize::Full);
    Draw();
    EXPECT_EQ(Sheet::Of(*target).GreatestDifference(*reader.picture), 0);

    blur.SetValueAll(oneTexel, 1);
    Draw();
    // A step of 5 bits is 1 / 31, so each of the two passes may be off by 1 / 62, about 0.03
    // together.
    EXPECT_LT(Sheet::Of(*target).GreatestDifference(Blurred(*reader.picture)), 0.05f);    // red and blue have 5 bits

    // The sizes are halved on the way down, and each one is blurred again on the way up.
    blur.SetValueAll(oneTexel, 3);
    const std::string trace = Trace();
    std::string steps;
    const std::string start = " to Main_BlurMip";
    // Takes the two characters after each match, the direction and the level, such as V0 from
    // Main_BlurMipV0.
    for (std::size_t at = trace.find(start); at != trace.npos; at = trace.find(start, at + 1))
        steps += trace.substr(at + start.size(), 2) + " ";
    EXPECT_EQ(steps, "V0 H0 V1 H1 V2 H2 V1 H1 V0 H0 ") << trace;
    EXPECT_NE(trace.find("temporary Main_BlurMipH2 37x22"), std::string::npos) << trace;
    const Sheet smallest = Blurred(Blurred(Blurred(*reader.picture), 75, 45), 37, 22);
    // Each of the ten steps rounds to 5 bits.
    EXPECT_LT(Sheet::Of(*target).GreatestDifference(Blurred(Blurred(smallest, 75, 45))), 0.15f);

    // Extreme numbers of levels and a blur factor that is not a number must not cause a warning. A
    // tenth of 150x90 is 15x9, and plain halving would bring that to 0 by the fifth level.
    for (const int levels : {-3, 0, 10, 11, 1 << 30}) {
        blur.SetValueAll(NAN, levels);
        blur.SetOverrideDestRt(target, levels > 10 ? RtDimensionSize() : RtDimensionSize::Percent10);
        Draw();
    }
    // The feature was given this target and is not told of its end, so the next frame has to cope
    // with a destroyed destination.
    DestroyNow(target);
    Draw();
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

}    // namespace
}    // namespace client
