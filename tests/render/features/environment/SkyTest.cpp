/*
 * Tests the two ways to replace the sky: Sky, which puts a gradient with sun, moon and stars into
 * the render settings, and BackgroundDome, which draws a mesh with a picture. Most checks aim the
 * camera at a known direction and read the middle pixel. Sky needs OnFrame() before a draw to pass
 * on changed fields, so the helpers call it. Both kinds must give back what they replaced when
 * they are switched off, even if the settings or the active dome have changed in between.
 */
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/environment/BackgroundDome.h"
#include "render/features/environment/Sky.h"

namespace client {
namespace {

class SkyTest : public PictureFixture {
protected:
    SkyTest() {
        DescribeFeatures();
        camera.clearMode = CameraClear::Sky;
        camera.GetTransform().SetPosition({500, 80, -300});    // a sky does not depend on the position
        camera.GetTransform().SetEuler({-35, 0, 0});
    }
    template <class T>
    static T& AddSky() {
        SceneObject& object = SceneObject::Create("Sky");
        object.SetActive(false);
        // The component comes back inactive, so a test can set its fields before it is enabled or
        // leave them out on purpose.
        return *object.AddComponent<T>();
    }
    // The upward part of this unit vector is what the gradient depends on.
    Vector3 WayAt(int x, int y) const { return camera.ScreenToRay({x + 0.5f, y + 0.5f}).direction; }
    static void ExpectNear(Color32 found, Color expected, int tolerance = 3) {
        const Color32 color(expected);
        EXPECT_NEAR(found.r, color.r, tolerance);
        EXPECT_NEAR(found.g, color.g, tolerance);
        EXPECT_NEAR(found.b, color.b, tolerance);
    }
    static Color32 MiddlePixel() { return PixelAt(width / 2, height / 2); }
};

TEST_F(SkyTest, TheGradientFillsTheSkyAndBlendsToAnother) {
    // This sky is in place before the gradient one is enabled, and must be back after it is
    // disabled.
    const Ref<Material> ownSky = Material::Create(SampleShader("Sky"));
    RenderSettings::Current().sky = ownSky;
    Sky& sky = AddSky<Sky>();
    sky.SkyboxShader = SampleShader("GradientSky");
    const Gradient day{.colors = {{0, white}, {0.5f, {0.2f, 0.4f, 0.8f, 1}}, {1, {0, 0, 0.4f, 1}}}};
    const Gradient evening{.colors = {{0, red}, {1, black}}};
    sky.SetGradient(day);
    sky.TextureSize = Sky::EnumTextureSize::_512x1;
    sky.SunColor = black;
    sky.Stretch = 12;
    sky.owner.SetActive(true);
    // The place in the gradient rises from 0 at the horizon to 1 straight above, and faster near
    // the horizon: an upward part of 0.75 gives 1 - 0.25^1.5 = 0.875. Only every ninth row and
    // twentieth column is compared.
    const auto expectColors = [&](const char* name, auto colorAt) {
        sky.OnFrame();
        const std::vector<Color32> picture = Picture(name);
        for (int y = 2; y < height; y += 9)
            for (int x = 3; x < width; x += 20)
                ExpectNear(picture[y * width + x], colorAt(1 - std::pow(1 - WayAt(x, y).y, 1.5f)));
    };
    expectColors("gradient sky", [&](float above) { return day.At(above); });
    sky.StartBlending(evening);
    sky.UpdateBlending(0.25f);
    expectColors("gradient sky blends", [&](float above) { return Color::Mix(day.At(above), evening.At(above), 0.25f); });
    // Stopping does not freeze the mixture or return to the day. Although the blend was only at a
    // quarter, the target gradient must now be shown in full.
    sky.StopBlending();
    expectColors("gradient sky of the evening", [&](float above) { return evening.At(above); });
    // A change of the texture's size while the sky is active must keep the colours.
    sky.TextureSize = Sky::EnumTextureSize::_1024x1;
    expectColors("fine gradient sky", [&](float above) { return evening.At(above); });

    sky.owner.SetActive(false);
    EXPECT_EQ(RenderSettings::Current().sky, ownSky);
    Draw();

    // Another scene brings its own settings.
    sky.owner.SetActive(true);
    sky.OnFrame();
    // The settings are replaced while the sky is still enabled. Switching it off must then leave
    // the new ones alone instead of bringing back ownSky.
    RenderSettings::Current() = {};
    sky.owner.SetActive(false);
    EXPECT_FALSE(RenderSettings::Current().sky);
}

TEST_F(SkyTest, SunMoonAndStarsStandWhereTheyBelong) {
    Sky& sky = AddSky<Sky>();
    sky.SkyboxShader = SampleShader("GradientSky");
    sky.SetGradient({.colors = {{0, black}}});
    sky.SunColor = black;
    sky.owner.SetActive(true);
    const auto colorAt = [&](const char* name, Vector3 towards) {
        // The camera looks straight along the given direction, so the middle pixel shows what
        // stands there. The directions need not have a length of 1.
        camera.GetTransform().SetForward(towards);
        sky.OnFrame();
        Picture(name);
        return MiddlePixel();
    };
    // The sun stands opposite to the way its light shines, so the light gets the negative
    // direction.
    const Vector3 sun = Normalized(Vector3(1, 1, 1)), moon = FromEuler({-40, 200, 0}) * forward;
    AddLight(LightType::Directional, {}, -sun);
    EXPECT_EQ(colorAt("no sun", sun), Color32(0, 0, 0));
    sky.SunColor = {0.5f, 0.3f, 0, 1};
    ExpectNear(colorAt("sun", sun), {1, 0.75f, 0, 1});
    EXPECT_LT(colorAt("beside the sun", sun + Vector3(0, 0.2f, 0)).r, 70);

    sky.MoonTex = Texture::White();
    // The angles tell where the moonlight goes, and the moon stands at the other end. Light that
    // falls at 40 degrees with a turn of 20 therefore comes from a pitch of -40 and a turn of 20 +
    // 180 = 200, as in the vector above.
    sky.MoonRotX = 40;    // moonlight comes from above
    sky.MoonRotY = 20;
    EXPECT_EQ(colorAt("no moon", moon), Color32(0, 0, 0));
    // The texture alone shows nothing as long as the alpha is 0. At one half, the white moon on a
    // black sky is middle grey.
    sky.MoonAlpha = 0.5f;
    ExpectNear(colorAt("moon", moon), {0.5f, 0.5f, 0.5f, 1});
    EXPECT_EQ(colorAt("beside the moon", moon + Vector3(0, 0.6f, 0)), Color32(0, 0, 0));
    sky.MoonAlpha = 0;

    const Ref<CubeMap> stars = MakeAsset<CubeMap>();
    // One white face among black ones shows how the cube is turned. Face 0 is the one seen on the
    // right.
    for (int face = 0; face < 6; ++face) stars->SetFace(face, 1, std::array{face == 0 ? Color32(white) : Color32(0, 0, 0)});
    sky.SpaceTex = stars;
    sky.SpaceAlpha = 1;
    EXPECT_GT(colorAt("stars on the right", {1, 0.6f, 0}).r, 120);
    EXPECT_LT(colorAt("no stars ahead", {0, 0.6f, 1}).r, 10);
    sky.SpaceRotY = 90;    // the camera's right becomes forward
    EXPECT_GT(colorAt("stars ahead", {0, 0.6f, 1}).r, 120);
    EXPECT_LT(colorAt("no stars on the right", {1, 0.6f, 0}).r, 10);
}

TEST_F(SkyTest, ASkyWithMissingPartsLogsThemAndSwitchesOff) {
    Sky& sky = AddSky<Sky>();
    // An empty gradient is refused, so no blending begins. The next two calls then each log that
    // there is none, which makes two messages.
    sky.StartBlending({});
    sky.UpdateBlending(1);
    sky.StopBlending();
    EXPECT_EQ(log.Count("【渐变天空盒】Gradient为null"), 1);
    EXPECT_EQ(log.Count("【渐变天空盒】没有在blending状态"), 2);
    // No shader was set. The sky finds this out in OnFrame(), logs it and disables itself.
    sky.owner.SetActive(true);
    sky.OnFrame();
    EXPECT_EQ(log.Count("天空盒已关闭"), 1);
    EXPECT_FALSE(sky.IsEnabled());
}

TEST_F(SkyTest, TheDomeReplacesTheSkyAndShowsInMirrorsToo) {
    const Ref<Material> ownSky = Material::Create(SampleShader("GradientSky"));
    RenderSettings::Current().sky = ownSky;    // the default sky is white
    BackgroundDome& dome = AddSky<BackgroundDome>();
    const Ref<Texture> picture = Texture::Create(1, 2);
    // The first pixel is the lower half and the second the upper one: a view raised by 60 degrees
    // meets blue, one raised by 20 meets green. Point filtering and clamping keep the two from
    // mixing, so the colours can be compared exactly.
    picture->SetPixels(std::array{Color32(0, 200, 0), Color32(0, 0, 200)});
    picture->wrap = TextureWrap::Clamp;
    picture->filter = TextureFilter::Point;
    dome.shader = SampleShader("Dome");
    Draw();
    const Color32 before = MiddlePixel();
    dome.owner.SetActive(true);
    Draw();
    EXPECT_EQ(MiddlePixel(), before) << "the dome has neither a mesh nor a picture yet";
    dome.ChangeMesh(Mesh::Sphere());
    dome.ChangeTexture(picture);
    camera.GetTransform().SetEuler({-60, 0, 0});
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(0, 0, 200));
    camera.GetTransform().SetEuler({-20, 0, 0});
    const std::vector<Color32> plain = Picture("dome");
    EXPECT_EQ(MiddlePixel(), Color32(0, 200, 0));

    // Reflections in water are drawn with a mirrored view.
    camera.GetTransform().SetEuler({20, 0, 0});
    // The mirrored view turns a camera that looks down by 20 degrees into one that looks up by 20,
    // upside down. Row 0 must therefore equal the last row of the plain picture, and so on.
    camera.SetView(camera.GetView() * Pose({0, 20, 0}, noRotation, {1, -1, 1}));
    const std::vector<Color32> mirrored = Picture("dome in a mirror");
    for (int y = 0; y < height; y += 7) EXPECT_EQ(mirrored[y * width + 9], plain[(height - 1 - y) * width + 9]) << y;
    camera.SetView({});

    // A second dome takes over. When it is removed, the first one returns, and so does the fog.
    BackgroundDome& cutscene = AddSky<BackgroundDome>();
    cutscene.shader = dome.shader;
    cutscene.ChangeMesh(Mesh::Sphere());
    cutscene.owner.SetActive(true);
    // The new dome is enabled but has no picture yet. It takes over only once it has both a mesh
    // and a texture.
    EXPECT_EQ(Features::Instance().GetOVerrideSkybox(), &dome);
    cutscene.ChangeTexture(picture);
    EXPECT_EQ(Features::Instance().GetOVerrideSkybox(), &cutscene);
    const float fogEnd = RenderSettings::Current().fogEnd;
    // The fog's end becomes 2 for as long as this dome is active. The old value was read
    // beforehand, to compare it after the dome is switched off.
    cutscene.ChangeSceneAtmosphere(red, 1, 2, false);
    EXPECT_EQ(RenderSettings::Current().fogEnd, 2);
    cutscene.owner.SetActive(false);
    EXPECT_EQ(Features::Instance().GetOVerrideSkybox(), &dome);
    EXPECT_EQ(RenderSettings::Current().fogEnd, fogEnd);

    // Another one stays when the first one is removed.
    BackgroundDome& next = AddSky<BackgroundDome>();
    next.shader = dome.shader;
    // The material is fetched before the dome has its tiling or is enabled. The same material must
    // receive the values later, so callers may keep it.
    const Ref<Material> early = next.GetMaterial();
    next.MainTexST = {1, 0.5f, 0, 0.5f};
    next.ChangeMesh(Mesh::Sphere());
    next.ChangeTexture(picture);
    next.owner.SetActive(true);
    EXPECT_EQ(early->properties.GetVector("_MainTex_ST"), next.MainTexST);
    // The dome switched off here is not the one being shown, so the current one must stay. After
    // that one goes as well, the white sky from the render settings appears again.
    dome.owner.SetActive(false);
    EXPECT_EQ(Features::Instance().GetOVerrideSkybox(), &next);
    next.owner.SetActive(false);
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(white));
}

}    // namespace
}    // namespace client
