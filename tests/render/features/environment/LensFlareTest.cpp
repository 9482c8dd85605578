/*
 * Measures the spots of a lens flare in finished pictures: where they lie, how large they are, and
 * how they fade. AddSun() puts a light in a chosen direction and hangs the flare on it, After()
 * draws a number of frames, and Spot() finds the centre and size of what is bright in one channel.
 * The clock moves by a fixed step, so the brightness after a given number of frames is known
 * exactly. This makes the order and number of draws part of each test.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/environment/LensFareCom.h"

namespace client {
namespace {

class LensFlareTest : public PictureFixture {
protected:
    struct Settings final : FeaturesSettings {
        // The member is registered by its address, and so a test can switch the flare off later by
        // writing to lensFare.
        Settings() { AddFeatureSetting("LensFare", &lensFare); }
        BaseFeatureSetting lensFare{.enable = true};
    };

    LensFlareTest() {
        DescribeFeatures();
        DescribePhysics();
        asset->featuresSetting = settings;
        asset->builtinResources->featureMaterials.lensFlare = Material::Create(SampleShader("LensFlare"));
        camera.background = black;
        camera.GetTransform().SetPosition({3, 2, 1});
        camera.GetTransform().SetEuler({-10, 70, 0});
        Clock::SetStep(0.025);    // four frames to fade in completely
    }
    // The step is shared by the whole program, so it is put back for the tests that follow.
    ~LensFlareTest() override { Clock::SetStep(0); }

    /// A sun whose flare has spots of 10 x 10 pixels.
    LensFareCom& AddSun(Vector3 towards) {
        // The light stands on the line from the camera in the given direction and shines back
        // along it. Its object is inactive until the flare has its data.
        Light& sun = AddLight(LightType::Directional, camera.GetTransform().GetPosition() + towards * 5.0f, -towards);
        sun.owner.SetActive(false);
        LensFareCom& flare = *sun.owner.AddComponent<LensFareCom>();
        flare.lightData = {.asset = spots, .directional = true};
        // The sprite is 20 pixels wide and 10 high, so a block that covers half of its width makes
        // a spot of 10 x 10 at scale 1.
        spots->flareSprite = Texture::Create(20, 10);
        spots->flareSprite->SetPixels(std::vector<Color32>(200, Color32(white)));
        sun.owner.SetActive(true);
        return flare;
    }
    /// The centre of all pixels that are not dark in this channel, and their number.
    static std::pair<Vector2, int> Spot(const std::vector<Color32>& picture, std::uint8_t Color32::*channel) {
        Vector2 sum;
        int count = 0;
        for (int i = 0; i < width * height; ++i) {
            if (picture[i].*channel < 20) continue;
            sum += Vector2(i % width + 0.5f, i / width + 0.5f);
            ++count;
        }
        // With no bright pixels, the divisor is 1 and the result is a centre of zero with a count
        // of 0.
        return {sum / std::max(1.0f, static_cast<float>(count)), count};
    }
    static std::vector<Color32> After(int frames) {
        // Picture() draws the last frame itself, so the loop draws one less. After(0) and After(1)
        // therefore both draw a single frame.
        for (int i = 1; i < frames; ++i) Draw();
        return Picture("lens flare");
    }

    Ref<Settings> settings = MakeAsset<Settings>();
    Ref<LensFlareAsset> spots = MakeAsset<LensFlareAsset>();
};

TEST_F(LensFlareTest, LiesOnTheLineFromTheSunThroughTheMiddle) {
    const Vector2 middle(width / 2.0f, height / 2.0f), sunAt = middle + Vector2(30, 16);
    // An offset moves a spot along the line by that share of the way between sun and middle: 0
    // stays at the sun, -1 reaches the middle, and -1.2 goes on by 0.2 * (30, 16) = (6, 3.2). The
    // scales 0.8 and 1.2 give 8 x 8 = 64 and 12 x 12 = 144 pixels. One colour channel for each
    // spot keeps the measurements apart.
    spots->spriteBlocks = {{.block = {0, 0, 0.5f, 1}, .color = red},
                           {.useRotation = true, .block = {0.5f, 0, 0.5f, 1}, .scale = 0.8f, .offset = -1, .color = green},
                           {.block = {0, 0, 0.5f, 1}, .scale = 1.2f, .offset = -1.2f, .color = blue}};
    // The sun is far behind the far plane, which is at 200.
    AddSun(camera.ScreenToRay(sunAt).direction);
    const std::vector<Color32> picture = After(5);
    const auto [sun, sunSize] = Spot(picture, &Color32::r);
    EXPECT_LT(glm::distance(sun, sunAt), 0.6f);
    EXPECT_NEAR(sunSize, 100, 10);
    const auto [center, centerSize] = Spot(picture, &Color32::g);
    EXPECT_LT(glm::distance(center, middle), 0.6f);
    EXPECT_NEAR(centerSize, 64, 8);
    const auto [beyond, beyondSize] = Spot(picture, &Color32::b);
    EXPECT_LT(glm::distance(beyond, middle - Vector2(6, 3.2f)), 0.8f);
    EXPECT_NEAR(beyondSize, 144, 14);
}

TEST_F(LensFlareTest, FadesBehindThingsAndOutsideOfThePicture) {
    spots->spriteBlocks = {{.block = {0, 0, 0.5f, 1}}};
    spots->fadeWithAlpha = spots->fadeWithScale = true;
    const Vector3 towards = camera.ScreenToRay({90, 60}).direction;
    LensFareCom& flare = AddSun(towards);
    const auto brightest = [](const std::vector<Color32>& picture) {
        int most = 0;
        for (const Color32& color : picture) most = std::max<int>(most, color.r);
        return most;
    };
    // Two of the four fading frames give half of the brightness. The third one gives three
    // quarters, where the side of the spot has reached 0.875 of its full length, so about 77 of
    // 100 pixels are bright.
    EXPECT_NEAR(brightest(After(2)), 127, 3);
    EXPECT_NEAR(Spot(After(0), &Color32::r).second, 0.875f * 0.875f * 100, 14);
    EXPECT_EQ(brightest(After(4)), 255);

    SceneObject& house = SceneObject::Create("House");
    house.SetLayer(5);
    house.AddComponent<BoxCollider>();
    // The box stands between the camera and the sun. The flare fades out as slowly as it came:
    // half is left after two frames, and nothing after five.
    house.GetTransform().SetPosition(camera.GetTransform().GetPosition() + towards * 20.0f);
    Clock::BeginFrame();
    EXPECT_NEAR(brightest(After(2)), 127, 3);
    EXPECT_EQ(brightest(After(3)), 0);
    // In spite of the field's name, the flare returns when the bit of the house's layer is cleared
    // and the others are set. The bits that are set are the layers that can hide the sun.
    flare.lightData.ignoreLayers = {~(1 << 5)};
    EXPECT_EQ(brightest(After(5)), 255);
    // Half a turn from 70 to 250 degrees puts the sun behind the camera.
    camera.GetTransform().SetEuler({-10, 250, 0});
    EXPECT_EQ(brightest(After(5)), 0);
    camera.GetTransform().SetEuler({-10, 70, 0});
    EXPECT_EQ(brightest(After(5)), 255);
    // The setting works at once, without fading.
    settings->lensFare.enable = false;
    EXPECT_EQ(brightest(After(1)), 0);
}

TEST_F(LensFlareTest, MissingPartsAffectOnlyTheFlare) {
    spots->spriteBlocks = {{.block = {0, 0, 0.5f, 1}, .offset = -2}, {.scale = std::numeric_limits<float>::quiet_NaN()}};
    LensFareCom& flare = AddSun(camera.ScreenToRay({90, 60}).direction);
    EXPECT_EQ(Spot(After(5), &Color32::r).second, 0);    // spots on the far side must not darken the picture
    // The block whose scale is not a number stays in the list and must not take the valid spot
    // with it.
    spots->spriteBlocks[0].offset = 0;
    EXPECT_GT(Spot(After(1), &Color32::r).second, 50);
    spots->flareSprite = nullptr;
    EXPECT_EQ(Spot(After(1), &Color32::r).second, 0);
    // From here on, more and more pieces are missing: the asset, the material, and at last the
    // flare itself. The draws have no picture to compare; they only have to get through.
    flare.lightData.asset = nullptr;
    Draw();
    asset->builtinResources->featureMaterials.lensFlare = nullptr;
    Draw();
    DestroyNow(&flare.owner);
    Draw();
}

}    // namespace
}    // namespace client
