/*
 * Draws single particles and trails into a small picture and judges them by counting the pixels of
 * one colour or by reading chosen ones. Most tests use one motionless particle one unit wide, seen
 * by a camera with a fixed scale, so the expected areas can be worked out by hand. Time moves only
 * through RunFrames or Simulate, and a change is visible in the pixels only after the next render.
 */
#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/particles/ParticleFixture.h"

namespace engine {
namespace {

class ParticlePictureTest : public ParticleFixture {
protected:
    ParticlePictureTest() : ParticleFixture(false) {}

    /// One unit is half the width of the picture.
    static Camera& AddFlatCamera(Vector3 position, Vector3 direction) {
        Camera& camera = AddCamera();
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        camera.GetTransform().SetPosition(position);
        camera.GetTransform().SetForward(direction);
        return camera;
    }
    /// A system with one particle, one unit wide.
    static ParticleSystemRenderer& AddOne() {
        ParticleSystem& system = AddSystem();
        system.duration = 1e6f;
        // With the rate at 0 this burst is the only source of particles. The duration is far
        // longer than a test runs, so no second cycle can begin and add another.
        system.bursts = {{0, 1}};
        ParticleSystemRenderer& renderer = *system.owner.AddComponent<ParticleSystemRenderer>();
        renderer.SetMaterial(Material::Create(SampleShader("Unlit")));
        return renderer;
    }
    static ParticleSystem& SystemOf(ParticleSystemRenderer& renderer) { return *renderer.owner.GetComponent<ParticleSystem>(); }
    // Counts exact matches only. A pixel that is blended at an edge is not counted, which is one
    // reason why several tests allow a small difference.
    static int CountPixels(Color32 color) {
        const std::vector<Color32> pixels = Screen::ReadPixels();
        return static_cast<int>(std::count(pixels.begin(), pixels.end(), color));
    }
    // A unit is size / 2 pixels, so its square has (size / 2) * (size / 2) of them. An object
    // scaled by 2 fills the picture with four.
    static constexpr int square = size * size / 4;    // the pixels of one square unit
};

TEST_F(ParticlePictureTest, APictureTurnsItsFaceToEachCamera) {
    Camera& camera = AddFlatCamera({0, 0, -5}, forward);
    ParticleSystemRenderer& renderer = AddOne();
    ParticleSystem& system = SystemOf(renderer);
    system.color = system.otherColor = red;
    RunFrames(1, 0.1);
    // Looking straight down and along a slant are among the cases, since a picture turned about
    // the upright axis alone would look narrower there or vanish.
    for (const Vector3& direction : {forward, -forward, right, -up, Vector3(1, 2, 3)}) {
        const Vector3 way = Normalized(direction);
        // Five units back along the view direction, so the particle at the origin stays in the
        // middle from every side.
        camera.GetTransform().SetPosition(way * -5.0f);
        camera.GetTransform().SetForward(way);
        Graphics::Render();
        EXPECT_NEAR(CountPixels(red), square, 2);
        EXPECT_EQ(MiddlePixel(), Color32(red));
    }
    // The object's position and scale take effect at once, even while the system is paused.
    system.Pause();
    renderer.GetTransform().SetLocalScale({2, 2, 2});
    Graphics::Render();
    EXPECT_EQ(CountPixels(red), square * 4);
    renderer.GetTransform().SetPosition({50, 0, 0});
    Graphics::Render();
    EXPECT_EQ(CountPixels(red), 0);
}

TEST_F(ParticlePictureTest, ColourSizeAndFrameFollowTheLife) {
    AddFlatCamera({0, 0, -5}, forward);
    ParticleSystemRenderer& renderer = AddOne();
    ParticleSystem& system = SystemOf(renderer);
    const Ref<Texture> sheet = Texture::Create(2, 2);
    sheet->filter = TextureFilter::Point;
    sheet->SetPixels(std::array{Color32(white), Color32(blue), Color32(red), Color32(green)});    // from the bottom left
    renderer.GetMaterial()->properties.SetTexture("_MainTex", sheet);
    system.sheetColumns = system.sheetRows = 2;
    system.life = {4, 4};
    system.sizeOverLife = Curve::Line(0, 2, 1, 0);
    system.colorOverLife.colors = {{0.5f, white}, {0.51f, Color{0, 0, 0.5f, 1}}};
    system.Simulate(0.5f);
    // At age 0.5 of 4 the life is at 0.125, so the width is 2 * (1 - 0.125) = 1.75 and the frame
    // is 0.125 * 4, rounded down to 0. Frames run from the top left: red, green, white, blue.
    // White and blue fall into the half where the colour is (0, 0, 0.5), and both come out as (0,
    // 0, 128).
    const std::pair<Color32, float> expected[] = {
        {Color32(red), 1.75f}, {Color32(green), 1.25f}, {Color32(0, 0, 128), 0.75f}, {Color32(0, 0, 128), 0.25f}};
    for (const auto& [color, width] : expected) {
        Draw();
        EXPECT_EQ(MiddlePixel(), color);
        // The particle is a square, so the root of its pixel count is its side.
        EXPECT_NEAR(std::sqrt(CountPixels(color)), width * size / 2, 1.1f);
        system.Simulate(1);
    }
    // The last step took the age to 4.5, past the life of 4, so nothing is left to draw.
    Draw();
    EXPECT_EQ(MiddlePixel(), Color32(black));
}

TEST_F(ParticlePictureTest, AMirroredObjectsPicturesStayUprightAndSeen) {
    AddFlatCamera({0, 0, -5}, forward);
    ParticleSystemRenderer& renderer = AddOne();
    const Ref<Texture> flame = Texture::Create(1, 2);
    flame->filter = TextureFilter::Point;
    flame->SetPixels(std::array{Color32(red), Color32(green)});    // from the bottom
    renderer.GetMaterial()->properties.SetTexture("_MainTex", flame);
    renderer.GetTransform().SetPosition({1.2f, 0, 0});    // its middle is outside of the picture
    // A negative scale turns the corners' order around, which would hide the picture if its back
    // were not drawn. The particle reaches from 0.7 to 1.7 while the picture ends at 1, so it must
    // not be dropped because its middle is outside.
    for (const bool isInWorld : {false, true})
        for (const float mirror : {1.0f, -1.0f}) {
            ParticleSystem& system = SystemOf(renderer);
            system.isInWorld = isInWorld;
            renderer.GetTransform().SetLocalScale({mirror, 1, 1});
            // Clearing and starting afresh lets the burst come again, so that the particle is made
            // under the new settings.
            system.Clear();
            system.Stop();
            system.Play();
            system.Simulate(0.1f);
            Graphics::Render();
            EXPECT_EQ(PixelAt(size - 2, size / 2 - 4), Color32(red)) << isInWorld << mirror;
            EXPECT_EQ(PixelAt(size - 2, size / 2 + 4), Color32(green)) << isInWorld << mirror;
        }
}

TEST_F(ParticlePictureTest, MeshesAreDrawnOnceTheyAreThere) {
    AddFlatCamera({0, 0, -5}, forward);
    ParticleSystemRenderer& renderer = AddOne();
    ParticleSystem& system = SystemOf(renderer);
    system.color = system.otherColor = red;
    system.turn = {45, 45};
    renderer.drawsMeshes = true;
    RunFrames(1, 0.1);
    Graphics::Render();
    // Without a mesh nothing is drawn, not even the flat picture in its place.
    EXPECT_EQ(CountPixels(red), 0);
    renderer.mesh = Mesh::Cube();
    for (const bool isInWorld : {false, true}) {
        system.isInWorld = isInWorld;
        system.Clear();
        system.Stop();
        system.Play();
        renderer.GetTransform().SetLocalScale({1.2f, 1.2f, 1.2f});
        system.Simulate(0.1f);
        Graphics::Render();
        // The cube's face has a side of 1.2, so its area is 1.44 squares, and turning it does not
        // change that.
        EXPECT_NEAR(CountPixels(red), square * 1.44f, 14);
        // The turned corner reaches 1.2 * 0.707 = 0.85 units up, an unturned edge only 0.6. In a
        // picture 32 pixels wide, 12 pixels are 0.75 units, so only the turned cube gets there.
        EXPECT_EQ(PixelAt(size / 2, size / 2 + 12), Color32(red));    // a corner points upwards
    }
    renderer.drawsMeshes = false;
    system.turn = {0, 0};
    Graphics::Render();
    // The flat picture has the same side as the cube's face, so the count stays, whatever the
    // particle's turn.
    EXPECT_NEAR(CountPixels(red), square * 1.44f, 14);
}

TEST_F(ParticlePictureTest, ParticlesMeltIntoThingsFadeInFogAndAddLight) {
    Camera& camera = AddFlatCamera({0, 0, -5}, forward);
    camera.background = Color{0, 0, 0.4f, 1};
    ParticleSystemRenderer& renderer = AddOne();
    renderer.SetMaterial(Material::Create(SampleShader("Particle")));
    ParticleSystem& system = SystemOf(renderer);
    system.color = system.otherColor = Color{0.6f, 0, 0, 1};
    RunFrames(1, 0.1);
    PropertySheet& material = renderer.GetMaterial()->properties;
    // Renders anew on each call, so it shows whatever was set since the last one.
    const auto middle = [&] {
        Graphics::Render();
        const Color32 color = MiddlePixel();
        return Vector3(color.r, color.g, color.b) / 255.0f;
    };
    const auto isNear = [](Vector3 a, Vector3 b) { return glm::distance(a, b) < 0.02f; };
    EXPECT_TRUE(isNear(middle(), {0.6f, 0, 0}));

    // An opaque surface is half a unit behind the particle.
    const Ref<Texture> depth = Texture::Create(1, 1, TextureFormat::RFloat);
    // An orthographic camera's depth grows evenly from the near to the far plane. The particle is
    // 5 units away and the surface 5.5.
    const float way = (5.5f - camera.nearPlane) / (camera.farPlane - camera.nearPlane);
    depth->SetPixels(0, 0, 1, 1, &way);
    ShaderGlobals::Properties().SetTexture("_CameraDepthTexture", depth);
    material.SetFloat("_Softness", 2);
    // The gap of 0.5 over a softness of 2 leaves a quarter of the particle: 0.6 / 4 = 0.15 red,
    // and three quarters of the background's blue, 0.3.
    EXPECT_TRUE(isNear(middle(), {0.15f, 0, 0.3f}));
    camera.isOrthographic = false;
    // In perspective the stored depth is no longer even. The surface's z goes through the
    // projection, is divided by the distance 5.5 and moved from -1..1 to 0..1. The picture must
    // come out as before.
    const float z = camera.GetProjection()[2].z * -5.5f + camera.GetProjection()[3].z, seen = z / 5.5f * 0.5f + 0.5f;
    depth->SetPixels(0, 0, 1, 1, &seen);
    EXPECT_TRUE(isNear(middle(), {0.15f, 0, 0.3f}));
    material.SetFloat("_Softness", 0);

    RenderSettings& air = RenderSettings::Current();
    air.hasFog = true;
    air.fogMode = FogMode::Linear;
    air.fogStart = 0;
    air.fogEnd = 10;
    air.fogColor = Color{0, 1, 0, 1};
    // At distance 5 of 10 the fog takes half: red drops to 0.3 and green comes in at 0.5.
    EXPECT_TRUE(isNear(middle(), {0.3f, 0.5f, 0}));
    material.SetInt("_DstBlend", 1);
    // The background now stays in full, so its 0.4 blue is back. The particle's own light is still
    // halved, but it fades to black and not to green, because the fog's colour would be added on
    // top.
    EXPECT_TRUE(isNear(middle(), {0.3f, 0, 0.4f}));    // the colour of the fog is not added twice
}

TEST_F(ParticlePictureTest, ATrailFollowsItsObjectAndFades) {
    AddFlatCamera({0, 0, -5}, forward);
    SceneObject& object = SceneObject::Create("Comet");
    TrailRenderer& trail = *object.AddComponent<TrailRenderer>();
    trail.SetMaterial(Material::Create(SampleShader("Unlit")));
    trail.time = 1;
    trail.startWidth = trail.endWidth = 0.5f;
    trail.startColor = white;
    trail.endColor = black;
    object.GetTransform().SetPosition({-1, 0, 0});
    RunFrames(1, 0.05);
    for (int i = 0; i < 10; ++i) {
        // Ten moves take the object from -1 to 0.5 at 3 units a second. In a picture 32 pixels
        // wide that is column 24, and column 8 lies a unit behind, a third of a second.
        object.GetTransform().Translate({0.15f, 0, 0});
        RunFrames(1, 0.05);
    }
    Graphics::Render();
    EXPECT_GT(PixelAt(23, 16).r, 230);                 // at the object
    EXPECT_NEAR(PixelAt(8, 16).r, 255 * 2 / 3, 20);    // a third of a second ago
    EXPECT_EQ(PixelAt(26, 16), Color32(black));        // where it has not been yet
    EXPECT_EQ(PixelAt(8, 16 + 6), Color32(black));     // beside its path
    // The object rests for half a second, so all points age without new ground being covered.
    // Column 2 is then about 0.95 seconds old and almost black, column 20 not yet 0.6.
    RunFrames(10, 0.05);
    Graphics::Render();
    EXPECT_LT(PixelAt(2, 16).r, 30);
    EXPECT_GT(PixelAt(20, 16).r, 80);
    // Together with the last ten frames this makes 1.05 seconds of rest, so even the newest
    // stretch is older than the trail's time of 1.
    RunFrames(11, 0.05);
    Graphics::Render();
    EXPECT_EQ(CountPixels(black), size * size);
    object.SetActive(false);
    object.GetTransform().SetPosition({1, 0, 0});
    object.SetActive(true);
    RunFrames(2, 0.05);
    Graphics::Render();
    EXPECT_EQ(CountPixels(black), size * size);    // no trail from the old position
}

}    // namespace
}    // namespace engine
