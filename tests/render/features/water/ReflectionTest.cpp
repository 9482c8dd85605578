/*
 * Checks water and mirrors by comparing pictures of a small scene with what a camera at the
 * mirrored position sees. A typical test marks the pixels of a surface with Find, takes the
 * expected picture with PictureFromBelow, turns the reflection on, draws, and counts wrong or
 * coloured pixels within the mask. The order matters: both helpers change the scene for a moment,
 * and objects below the surface must not exist yet when the expected picture is taken. Other tests
 * turn reflections off, destroy parts of them or add cameras, and check that nothing is left
 * behind or mixed up.
 */
#include "engine/graphics/device/Device.h"
#include "engine/object/FrameCalls.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/features/water/MirrorReflection.h"
#include "render/features/water/PlaneReflection.h"
#include "render/features/water/ReflectionCom.h"
#include "render/features/water/SRPScenePlanarReflections.h"
#include "render/features/water/SRPSceneReflectionSetting.h"
#include "render/targets/RenderTextures.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

/// Coloured boxes around a pond. The expected reflection is the view from the mirrored position below the surface, upside down.
class ReflectionTest : public PictureFixture {
protected:
    // A channel of 5 bits has steps of 255 / 31, about 8.2, so a difference of one step still
    // passes.
    static constexpr int close = 10;    // tolerance for 16-bit colours

    ReflectionTest() {
        DescribeFeatures();
        camera.clearMode = CameraClear::Sky;
        camera.GetTransform().SetPosition(eye);
        camera.GetTransform().SetEuler({pitch, 0, 0});
        RenderSettings::Current().sky = Material::Create(SampleShader("Sky"));
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        setting->typeFeatureFullName = "SrpEngine.Feature.SRPScenePlanarReflections";
        setting->useReflectionTex.Set(true);
        setting->skyReflectionRtSize.Set(RtDimensionSize::Full);
        setting->reflectionRtSize.Set(RtDimensionSize::Full);
        // The profile and the fixture share this object, so what a test sets later reaches the
        // running feature.
        asset->srpFeaturesSetting->components.push_back(setting);

        AddBox(red, {-3, 1.1f, 3}, {1, 2, 1});
        AddBox(green, {2, 1.5f, 4}, {2, 1, 1}).GetTransform().SetEuler({10, 30, 40});
        high = &AddBox({0.9f, 0.6f, 0.1f, 1}, {0.5f, 5.5f, 4}, {2, 1, 1});    // above the visible part of the scene
    }

    MeshRenderer& AddBox(Color color, Vector3 place, Vector3 size) {
        MeshRenderer& box =
            Add("Box", Mesh::Cube(), Paint(color, R"("passes": [{"tag": "Forward"}, {"tag": "BaseOnly"}])"), place);
        box.GetTransform().SetLocalScale(size);
        // The bit is added to the default layers, so the camera still draws the box itself. Tests
        // that assign the mask instead take the box out of the camera's picture or tie it to a
        // quality level.
        box.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::Reflection);
        return box;
    }
    /// A surface that shows only its reflection.
    MeshRenderer& AddPond(const std::string& textures, const std::string& color, Vector3 place = {0, 0, 3}, float width = 1) {
        // The textures are a comma-separated list of samplers and the color is a GLSL expression
        // with three components; both are pasted into the shader. The expression can use at, the
        // place of the pixel on the screen, so the reflection and the expected picture can be
        // compared pixel by pixel.
        const Ref<Shader> shader = Shader::Create(R"({"name": "Pond", "queue": 2600}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform sampler2D )" + textures + R"(;
void main() {
    vec2 at = gl_FragCoord.xy / _ScreenParams.xy;
    fragmentColor = vec4()" + color + R"(, 1.0);
}
#endif
)");
        MeshRenderer& pond = Add("Pond", Mesh::Plane(), Material::Create(shader), place);
        pond.GetTransform().SetLocalScale({width, 1, 1});
        return pond;
    }
    // Where green and blue of the object texture are both above 0.99, the water takes the texel as
    // empty and shows the reflected sky. Objects that are meant to be reflected therefore need
    // other colours, like the red, green and orange boxes of the fixture.
    MeshRenderer& AddWater(Vector3 place = {0, 0, 3}, float width = 1) {
        return AddPond("_WaterRefelctionTexture, _SkyReflectionTexture",
                       "texture(_WaterRefelctionTexture, at).g > 0.99 && texture(_WaterRefelctionTexture, at).b > 0.99"
                       " ? texture(_SkyReflectionTexture, at).rgb : texture(_WaterRefelctionTexture, at).rgb",
                       place, width);
    }
    /// A surface that is yellow where it could use the depth map, and cyan elsewhere.
    MeshRenderer& AddSea() {
        const Ref<Material> material =
            Material::Create(Shader::Create(R"({"name": "Sea", "queue": 2600, "keywords": ["ENABLE_DEPTH"]}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#elif defined(ENABLE_DEPTH)
void main() { fragmentColor = vec4(1.0, 1.0, 0.0, 1.0); }
#else
void main() { fragmentColor = vec4(0.0, 1.0, 1.0, 1.0); }
#endif
)"));
        // The keyword is on in the material itself, so cyan shows that something turned it off for
        // that view.
        material->SetKeyword("ENABLE_DEPTH", true);
        return Add("Sea", Mesh::Plane(), material, {0, 0, 3});
    }
    SRPScenePlanarReflections& Reflect(std::initializer_list<MeshRenderer*> surfaces) {
        // The list is filled after the component has been added, so the component cannot rely on
        // it when it starts. The list may be empty.
        auto& reflections = *SceneObject::Create("Reflections").AddComponent<SRPScenePlanarReflections>();
        for (MeshRenderer* surface : surfaces) reflections.planars.push_back(&surface->owner);
        return reflections;
    }

    /// A camera with the same view, but with a target of its own.
    Camera& AddPortrait() {
        Camera& portrait = AddCamera();
        // Without the tag this is not the main camera, so water has to look plain in it. Position
        // and angle equal those of the main camera, which lets masks from Find serve for both
        // pictures.
        portrait.owner.tag = "Untagged";
        portrait.GetTransform().SetPosition(eye);
        portrait.GetTransform().SetEuler({pitch, 0, 0});
        portrait.target = RenderTexture::Create({.width = width, .height = height, .depthBits = 16});
        return portrait;
    }
    /// What it shows after a frame that may have left textures behind.
    static std::vector<Color32> PictureOf(const Camera& portrait) {
        Draw();
        Draw();
        return Device::Get().ReadPixels(portrait.target->GetGpu());
    }

    /// The pixels that show the surface.
    std::vector<bool> Find(MeshRenderer& surface) {
        // Paints the surface magenta in the same queue as the ponds, so objects in front still
        // hide parts of it and the mask holds just the visible pixels. The surface needs a
        // material when this is called, as that one is put back afterwards.
        const Ref<Material> own = surface.GetMaterial();
        surface.SetMaterial(Paint({1, 0, 1, 1}, R"("queue": 2600)"));
        std::vector<bool> found;
        for (const Color32 pixel : Picture("surface")) found.push_back(pixel == Color32(255, 0, 255));
        surface.SetMaterial(own);
        return found;
    }
    /// The scene without the surfaces, seen from the mirrored position and flipped.
    std::vector<Color32> PictureFromBelow(std::initializer_list<MeshRenderer*> surfaces, float level = 0) {
        // The mirrored eye is at 2 * level - eye.y: -4 for level 0 and -3.2 for level 0.4, with
        // the pitch negated. The surfaces are hidden because they would block the view from below.
        // Nothing is clipped at their level, so objects below it would appear here too. Afterwards
        // the camera returns to the fixture's position, and the surfaces are shown even if they
        // were forced off before.
        for (MeshRenderer* surface : surfaces) surface->isForcedOff = true;
        camera.GetTransform().SetPosition({eye.x, 2 * level - eye.y, eye.z});
        camera.GetTransform().SetEuler({-pitch, 0, 0});
        const std::vector<Color32> picture = Picture("from below");
        std::vector<Color32> turned;
        // Copies whole rows from the last to the first. The end is a pointer plus width, since
        // indexing the end of the last row would go past the vector.
        for (int y = height - 1; y >= 0; --y) turned.insert(turned.end(), &picture[y * width], &picture[y * width] + width);
        camera.GetTransform().SetPosition(eye);
        camera.GetTransform().SetEuler({pitch, 0, 0});
        for (MeshRenderer* surface : surfaces) surface->isForcedOff = false;
        return turned;
    }
    // Counts the marked pixels at which at least one channel differs by more than the tolerance;
    // alpha is ignored. All three vectors need the same size.
    static int CountWrong(const std::vector<Color32>& picture, const std::vector<Color32>& expected,
                          const std::vector<bool>& where) {
        int wrong = 0;
        for (std::size_t i = 0; i < picture.size(); ++i)
            wrong +=
                where[i] && (std::abs(picture[i].r - expected[i].r) > close || std::abs(picture[i].g - expected[i].g) > close ||
                             std::abs(picture[i].b - expected[i].b) > close);
        return wrong;
    }
    // Limits the sum of the three differences to 30, so a single channel may be further off here
    // than in CountWrong.
    static int Count(const std::vector<Color32>& picture, const std::vector<bool>& where, Color32 color) {
        int count = 0;
        for (std::size_t i = 0; i < picture.size(); ++i)
            count += where[i] &&
                     std::abs(picture[i].r - color.r) + std::abs(picture[i].g - color.g) + std::abs(picture[i].b - color.b) <=
                         3 * close;
        return count;
    }

    const Vector3 eye{0, 4, -6};
    const float pitch = 30;
    MeshRenderer* high = nullptr;
    const std::shared_ptr<SRPSceneReflectionSetting> setting = std::make_shared<SRPSceneReflectionSetting>();
};

TEST_F(ReflectionTest, WaterShowsTheWorldUpsideDown) {
    MeshRenderer& water = AddWater();
    const std::vector<bool> surface = Find(water);
    const std::vector<Color32> expected = PictureFromBelow({&water});
    const std::vector<Color32> before = Picture("dull water");
    // The box comes after the expected picture, which is not clipped and would show it. Its top is
    // at -1.5 + 0.5 = -1.
    AddBox({0, 1, 1, 1}, {-1, -1.5f, 3}, {1, 1, 1});    // below the surface
    Reflect({&water});
    const std::vector<Color32> picture = Picture("mirroring water");
    EXPECT_LT(CountWrong(picture, expected, surface), 20) << "pixels at edges";
    // The last colour is that of the high box, 0.9, 0.6 and 0.1 times 255. The box is above the
    // camera's view, so the water must draw more than the camera sees.
    for (const Color32 color : {Color32(255, 0, 0), Color32(0, 255, 0), Color32(230, 153, 26)})
        EXPECT_GT(Count(picture, surface, color), 50) << testing::PrintToString(color);

    std::vector<bool> rest = surface;
    rest.flip();
    EXPECT_EQ(CountWrong(picture, before, rest), 0);
}

TEST_F(ReflectionTest, ClearWaterShowsWhatIsBehindItInAnyPartOfTheScreen) {
    MeshRenderer& water = AddPond("_GrabTexture", "texture(_GrabTexture, at).rgb");
    AddBox({0, 1, 1, 1}, {-1, -1.5f, 3}, {1, 1, 1});    // below the surface
    const std::vector<Color32> dull = Picture("dull water");
    // No surface has to be mirrored here; the component is needed for the copy of the picture in
    // _GrabTexture.
    Reflect({});
    setting->useRefractionTex.Set(true);
    setting->refractionRtSize.Set(RtDimensionSize::Full);
    // The second part covers columns 45 to 120 and rows 18 to 72 of 150x90 pixels. The mask and
    // the expected picture depend on the viewport, so both are taken again for each part.
    for (const Rectangle part : {Rectangle{0, 0, 1, 1}, Rectangle{0.3f, 0.2f, 0.5f, 0.6f}}) {
        camera.viewport = part;
        const std::vector<bool> surface = Find(water);
        water.isForcedOff = true;
        const std::vector<Color32> expected = Picture("no water");
        water.isForcedOff = false;
        EXPECT_GT(Count(expected, surface, Color32(0, 255, 255)), 20) << part.x;
        EXPECT_EQ(CountWrong(Picture(Format("clear water {0}", part.x)), expected, surface), 0) << part.x;
    }
    camera.viewport = {0, 0, 1, 1};
    setting->useRefractionTex.Set(false);
    EXPECT_TRUE(Picture("dull water of a lower level") == dull) << "the old texture may show anything by now";
}

TEST_F(ReflectionTest, OtherCamerasSeePlainWater) {
    MeshRenderer &water = AddWater({-2.5f, 0, 2}, 0.4f), &sea = AddSea();
    const Camera& portrait = AddPortrait();
    const std::vector<bool> inWater = Find(water), everywhere(width * height, true);
    const std::vector<Color32> before = PictureOf(portrait);
    Reflect({&water, &sea});
    const std::vector<Color32> after = PictureOf(portrait);
    EXPECT_EQ(CountWrong(after, before, inWater), 0);
    EXPECT_EQ(Count(after, everywhere, Color32(255, 255, 0)), 0);
    EXPECT_GT(Count(after, everywhere, Color32(0, 255, 255)), 100);
    const std::vector<Color32> picture = Picture("water of the main camera");
    EXPECT_GT(Count(picture, everywhere, Color32(255, 255, 0)), 100);
    EXPECT_GT(CountWrong(picture, before, inWater), 100);
    Find(sea);    // gives it another material for one picture
    EXPECT_TRUE(Picture("water with its own material again") == picture);
}

TEST_F(ReflectionTest, EachSurfaceHasItsOwnPicture) {
    MeshRenderer& pond = AddWater({-2.5f, 0, 2}, 0.4f);
    // This surface is 0.4 higher, which puts its mirrored eye at -3.2 instead of -4.
    MeshRenderer& pool = AddWater({2.5f, 0.4f, 2}, 0.4f);
    const std::vector<bool> inPond = Find(pond), inPool = Find(pool);
    const std::vector<Color32> below = PictureFromBelow({&pond, &pool}), higher = PictureFromBelow({&pond, &pool}, 0.4f);
    Reflect({&pond, &pool});
    const std::vector<Color32> picture = Picture("two surfaces");
    EXPECT_LT(CountWrong(picture, below, inPond), 10);
    EXPECT_LT(CountWrong(picture, higher, inPool), 10);
    EXPECT_GT(CountWrong(picture, below, inPool), 100);

    // The water of the next map is created before this one is destroyed.
    SceneObject& other = Reflect({}).owner;
    // Draws one frame with two reflection components. The end of the second must not take away
    // what the first one uses.
    Draw();
    DestroyNow(&other);
    EXPECT_TRUE(Picture("two surfaces alone again") == picture);
}

TEST_F(ReflectionTest, ALowerLevelKeepsNoReflectionsOfObjects) {
    MeshRenderer& water = AddWater();
    const std::vector<bool> surface = Find(water);
    Reflect({&water});
    EXPECT_GT(Count(Picture("mirroring water"), surface, Color32(255, 0, 0)), 50);
    high->renderingLayers = static_cast<std::uint32_t>(RenderingLayerMask::Reflection | RenderingLayerMask::DefaultLimitInPQ);
    const auto countHigh = [&] { return Count(Picture("water of a level"), surface, Color32(230, 153, 26)); };
    EXPECT_GT(countHigh(), 50);
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    EXPECT_EQ(countHigh(), 0) << "it is hidden itself";
    // The quality level stays lower from here on. Without the object texture the red box has to
    // vanish from the water too.
    setting->useReflectionTex.Set(false);
    EXPECT_EQ(Count(Picture("water below the sky"), surface, Color32(255, 0, 0)), 0);
}

/// Objects that are limited to better levels are neither visible nor reflected.
TEST_F(ReflectionTest, ALowerLevelReflectsOnlyWhatItShows) {
    MeshRenderer& water = AddWater();
    const std::vector<bool> surface = Find(water);
    Reflect({&water});
    // This limit lets the box through at Good but not at Normal.
    high->renderingLayers = static_cast<std::uint32_t>(RenderingLayerMask::Reflection | RenderingLayerMask::DefaultLimitInGQ);
    const auto countReflected = [&](SRPQualityLevel level) {
        asset->quality.qualityLevel = level;
        return Count(Picture("water at a lower level"), surface, Color32(230, 153, 26));
    };
    EXPECT_GT(countReflected(SRPQualityLevel::Good), 50);
    EXPECT_EQ(countReflected(SRPQualityLevel::Normal), 0);
    high->renderingLayers = static_cast<std::uint32_t>(RenderingLayerMask::Reflection);
    EXPECT_GT(countReflected(SRPQualityLevel::Normal), 50) << "an object that exists only for reflections";
}

TEST_F(ReflectionTest, WaterMayAppearLaterAndChangeItsMaterial) {
    MeshRenderer& water = AddWater();
    const std::vector<bool> surface = Find(water);
    const Ref<Material> own = water.GetMaterial(), fine = own->Copy();
    water.owner.SetActive(false);
    SRPScenePlanarReflections& reflections = Reflect({&water});
    Draw();
    water.owner.SetActive(true);
    const std::vector<Color32> picture = Picture("mirroring water");
    EXPECT_GT(Count(picture, surface, Color32(255, 0, 0)), 50);
    // While the reflection runs, the water carries a material other than the one it was given, and
    // each SetMaterial replaces that. Going to fine, back to own and to fine again shows whether
    // an older one is kept by mistake.
    for (const Ref<Material>& material : {fine, own, fine}) {
        water.SetMaterial(material);
        EXPECT_TRUE(Picture("mirroring water with another material") == picture);
    }
    // No frame lies between this change and the end of the reflection. The component last drew
    // with fine and must not put that back.
    water.SetMaterial(own);
    reflections.owner.SetActive(false);
    EXPECT_EQ(water.GetMaterial(), own) << "not the material from before";
}

TEST_F(ReflectionTest, DisablingReflectionsLeavesNothingBehind) {
    MeshRenderer& water = AddWater();
    const Ref<Material> own = water.GetMaterial();
    const std::vector<Color32> dull = Picture("dull water");
    // Returned textures still count for a second.
    Clock::SetStep(0.5);
    // Ten frames of half a second make 5 seconds, longer than the second for which returned
    // textures still count. What is left afterwards is really held by something.
    const auto countTextures = [] {
        for (int frame = 0; frame < 10; ++frame) {
            Draw();
            FrameCalls::RunFrame();
            FinishDestroys();
        }
        return Graphics::CountResources().textures;
    };
    const int textures = countTextures();
    SRPScenePlanarReflections& reflections = Reflect({&water});
    Draw();
    EXPECT_NE(water.GetMaterial(), own);
    const std::vector<Color32> mirroring = Picture("mirroring water");
    // The frames before have created what the reflection needs; from here on a frame must not
    // allocate.
    const int allocations = CountAllocations();
    Draw();
    EXPECT_EQ(CountAllocations(), allocations);

    const Ref<SrpFeaturesProfile> profile = asset->srpFeaturesSetting;
    // Three ways to turn the reflection off and on: the component's object, the whole profile, and
    // the setting, whose change is announced with OnValidate.
    const std::function<void(bool)> switches[] = {
        [&](bool isOn) { reflections.owner.SetActive(isOn); },
        [&](bool isOn) { asset->srpFeaturesSetting = isOn ? profile : MakeAsset<SrpFeaturesProfile>(); },
        [&](bool isOn) {
            setting->active = isOn;
            profile->OnValidate();
        }};
    for (const auto& turn : switches) {
        // The index in the array, 0 to 2, for the messages. The loop variable has to be a
        // reference for this, as a copy would have an address outside the array.
        const auto which = &turn - switches;
        turn(false);
        EXPECT_EQ(countTextures(), textures) << which;
        EXPECT_EQ(water.GetMaterial(), own) << which;
        EXPECT_TRUE(Picture("dull water again") == dull) << which;
        turn(true);
        EXPECT_TRUE(Picture("mirroring water again") == mirroring) << which;
    }
    DestroyNow(&reflections.owner);
    EXPECT_EQ(countTextures(), textures);
    // The clock's step is global, so it is put back for the tests that follow.
    Clock::SetStep(0);
}

/// Runs an action once in the middle of a frame.
class Mishap final : public IFeature {
public:
    // Registers its own address, so the object must not be moved and has to live as long as frames
    // are drawn with it.
    explicit Mishap(std::function<void()> happens) : happens(std::move(happens)) {
        Features::Instance().AddFeature(this, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass, false, nullptr, true);
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    void Execute(PassEvent, PipelineContext&) override {
        // The member is emptied before the action runs, so neither a later frame nor a draw within
        // the action runs it again.
        if (happens) std::exchange(happens, nullptr)();
    }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    std::string_view GetFeatureType() const override { return "Mishap"; }

private:
    std::function<void()> happens;
};

TEST_F(ReflectionTest, AMissingPartAffectsOnlyItsOwnReflection) {
    MeshRenderer& water = AddWater();
    // Each of these differs from a working surface in one way: no material, a disabled renderer,
    // an inactive object, destruction in the middle of a frame, and a renderer that is forced off.
    MeshRenderer &bare = AddWater({0, -1, 3}), &off = AddWater({0, -2, 3}), &hidden = AddWater({0, -3, 3}),
                 &lost = AddWater({0, -4, 3}), &unpainted = AddWater({0, -5, 3});
    bare.materials.clear();
    off.SetEnabled(false);
    hidden.owner.SetActive(false);
    unpainted.isForcedOff = true;    // still has a reflection texture
    Mishap mishap([&] { DestroyNow(&lost.owner); });
    SRPScenePlanarReflections& reflections = Reflect({&bare, &off, &hidden, &lost, &unpainted, &water});
    reflections.planars.push_back(nullptr);
    reflections.planars.push_back(&SceneObject::Create("Without renderer"));
    // This frame triggers the mishap while the lost water is already in the list, so the picture
    // below shows the state after it.
    Draw();
    const std::vector<Color32> picture = Picture("mirroring water");
    EXPECT_EQ(RenderTextures::GetTotalRtCount(), 3) << "those of two waters and that of the sky";

    DestroyNow(unpainted.GetMaterial());
    EXPECT_TRUE(Picture("mirroring water") == picture);

    // A tenth of a viewport of one pixel is less than a pixel, so the sizes of the textures must
    // not simply be rounded down to 0.
    setting->reflectionRtSize.Set(RtDimensionSize::Percent10);
    setting->skyReflectionRtSize.Set(RtDimensionSize::Percent10);
    camera.viewport = {0, 0, 1.0f / width, 1.0f / height};
    Picture("one pixel");
    // The mirrored eye is now above the water, at 2. The picture itself is not compared; the frame
    // just must not disturb the log or the later picture.
    camera.GetTransform().SetPosition({0, -2, 0});
    Picture("from below the surface");
    camera.viewport = {0, 0, 1, 1};
    camera.GetTransform().SetPosition(eye);
    setting->reflectionRtSize.Set(RtDimensionSize::Full);
    setting->skyReflectionRtSize.Set(RtDimensionSize::Full);
    EXPECT_TRUE(Picture("mirroring water") == picture);
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

TEST_F(ReflectionTest, AMirrorShowsWhatTheCameraSees) {
    MeshRenderer& glass = AddPond("_ReflectTexture", "texture(_ReflectTexture, at).rgb");
    const std::vector<bool> surface = Find(glass);
    const std::vector<Color32> before = Picture("dull mirror");
    // Stays off for the whole test, as the expected picture would show the box and this mirror is
    // compared with what the camera sees. The camera's own picture from before remains valid,
    // because the box is outside its view.
    high->isForcedOff = true;    // visible only in the mirror
    const std::vector<Color32> expected = PictureFromBelow({&glass});
    MirrorReflection mirror(RtDimensionSize::Full);
    Features::Instance().AddFeature(&mirror, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass, false, nullptr, true);
    EXPECT_TRUE(Picture("mirror without a plane") == before);
    glass.owner.SetLayer(4);
    // The mask has all bits except that of layer 4, which keeps the glass out of its own
    // reflection. There it would block the view and read the texture that is being drawn into.
    mirror.SetPlane(&glass.GetTransform(), {~(1 << 4)});
    EXPECT_LT(CountWrong(Picture("mirror"), expected, surface), 20);
}

/// Both kinds of mirror, with a cube in front of them that has a different colour on each side.
class MirrorTest : public ReflectionTest {
protected:
    MirrorTest() {
        // Half the diagonal of a unit cube is about 0.87, so at a height of 1 the turned cube
        // stays above the surface. Its colour is the position within the cube, shifted from
        // -0.5..0.5 to 0..1, so a side that is swapped or drawn inside out gives wrong pixels.
        MeshRenderer& die = AddBox(red, {-0.4f, 1, 2}, {1, 1, 1});
        die.GetTransform().SetEuler({20, 30, 0});
        die.SetMaterial(Material::Create(Shader::Create(R"({"name": "Die"}
---
interpolated vec3 place;
#ifdef VERTEX
void main() { place = vertexPosition + 0.5; gl_Position = LocalToClip(vertexPosition); }
#else
void main() { fragmentColor = vec4(place, 1.0); }
#endif
)")));
    }
};

TEST_F(MirrorTest, ReflectionComShowsWhatTheCameraSees) {
    high->isForcedOff = true;    // visible only in the mirror
    MeshRenderer& glass = AddPond("_ReflectTexture", "texture(_ReflectTexture, at).rgb");
    const std::vector<bool> surface = Find(glass);
    const std::vector<Color32> expected = PictureFromBelow({&glass});
    const std::vector<Color32> before = Picture("dull glass");
    AddBox({0, 1, 1, 1}, {-1, -1.5f, 3}, {1, 1, 1});    // below the mirror
    auto& mirror = *glass.owner.AddComponent<ReflectionCom>();
    // The size is set while the component is off, so it is in place when the component starts
    // again.
    mirror.SetEnabled(false);
    mirror.rtSise = RtDimensionSize::Full;
    mirror.SetEnabled(true);
    const std::vector<Color32> picture = Picture("mirror of the camera");
    EXPECT_LT(CountWrong(picture, expected, surface), 20);
    std::vector<bool> rest = surface;
    rest.flip();
    EXPECT_EQ(CountWrong(picture, before, rest), 0);
    mirror.SetEnabled(false);
    EXPECT_GT(CountWrong(Picture("dull glass again"), expected, surface), 100);
}

TEST_F(MirrorTest, MirrorsAreDrawnAlsoIfDepthIsDrawnFirst) {
    for (const char* name : {"MirrorSurface", "PlaneMirror"}) {
        MeshRenderer& glass = Add("Glass", Mesh::Plane(), Material::Create(SampleShader(name)), {0, 0, 3});
        // The mirror has to fill its whole mask with black. If its depth differed between the two
        // passes, pixels would fail the depth test and show what is behind.
        glass.GetMaterial()->properties.SetColor("_Color", black);
        const std::vector<bool> surface = Find(glass);
        asset->optimizeSetting->preZSetting = {.usePreZ = true, .onlyAlphaTest = false};
        EXPECT_EQ(Count(Picture(Format("{0} after its depth", name)), surface, Color32(0, 0, 0)),
                  std::ranges::count(surface, true));
        // The next round marks its surface without the depth pass again. The old glass has to be
        // gone by then, as both lie in the same place.
        asset->optimizeSetting->preZSetting = {};
        DestroyNow(&glass.owner);
    }
}

TEST_F(MirrorTest, AMirrorIsBlackForOtherCamerasAndInOtherMirrors) {
    MeshRenderer& glass = AddPond("_ReflectTexture", "texture(_ReflectTexture, at).rgb");
    const std::vector<bool> surface = Find(glass);
    glass.owner.AddComponent<ReflectionCom>();
    EXPECT_EQ(Count(Picture("mirror"), surface, Color32(0, 0, 0)), 0);
    Camera& portrait = AddPortrait();
    EXPECT_EQ(Count(PictureOf(portrait), surface, Color32(0, 0, 0)), std::ranges::count(surface, true));
    DestroyNow(&portrait.owner);
    // The wall shares the material of the glass, so it reads the same texture. It stands upright
    // behind the glass and appears in the reflection, where it has to be black.
    MeshRenderer& wall = Add("Wall", Mesh::Plane(), glass.GetMaterial(), {0, 5, 8});
    wall.GetTransform().SetEuler({-90, 0, 0});
    // Otherwise it would read the texture that is being drawn into.
    EXPECT_GT(Count(Picture("mirror in a mirror"), surface, Color32(0, 0, 0)), 50);
}

TEST_F(MirrorTest, WaterInAMirrorIsPlain) {
    MeshRenderer& sea = AddSea();
    MeshRenderer& wall = AddPond("_ReflectTexture", "texture(_ReflectTexture, at).rgb", {0, 4, 8});
    wall.GetTransform().SetEuler({-90, 0, 0});
    // The mask of the upright mirror, not of the sea; the rest is where the camera sees the sea
    // directly.
    const std::vector<bool> glass = Find(wall);
    std::vector<bool> rest = glass;
    rest.flip();
    wall.owner.AddComponent<ReflectionCom>();
    Reflect({&sea});
    // The keyword must be off for the mirror and on for the camera within one frame. The second
    // frame shows whether the first one left it in the wrong state.
    for (int frame = 0; frame < 2; ++frame) {
        const std::vector<Color32> picture = Picture("sea in a mirror");
        EXPECT_EQ(Count(picture, glass, Color32(255, 255, 0)), 0) << "the depth map shows another view";
        EXPECT_GT(Count(picture, glass, Color32(0, 255, 255)), 50);
        EXPECT_GT(Count(picture, rest, Color32(255, 255, 0)), 50);
    }
}

TEST_F(MirrorTest, PlaneReflectionShowsTheWholeScene) {
    MeshRenderer& glass = AddPond("_MainTex", "texture(_MainTex, at).rgb");
    const std::vector<bool> surface = Find(glass);
    // The high box stays visible here, since this mirror draws the scene from its own view,
    // including what the camera does not see.
    const std::vector<Color32> expected = PictureFromBelow({&glass});
    const std::vector<Color32> before = Picture("dull glass");
    AddBox({0, 1, 1, 1}, {-1, -1.5f, 3}, {1, 1, 1});    // below the mirror
    auto& mirror = *glass.owner.AddComponent<PlaneReflection>();
    mirror.renderTextureScale = 1;
    const std::vector<Color32> picture = Picture("mirror of the scene");
    EXPECT_LT(CountWrong(picture, expected, surface), 20);
    EXPECT_GT(Count(picture, surface, Color32(230, 153, 26)), 50) << "what only the mirror sees";
    const int allocations = CountAllocations();
    Draw();
    EXPECT_EQ(CountAllocations(), allocations);
    std::vector<bool> rest = surface;
    rest.flip();
    EXPECT_EQ(CountWrong(picture, before, rest), 0);

    const auto addSecond = [&]() -> SceneObject& {
        Camera& second = *SceneObject::Create("Second").AddComponent<Camera>();
        second.GetTransform().SetPosition({2, 4, -6});
        second.GetTransform().SetEuler({pitch, 0, 0});
        second.target = RenderTexture::Create({.width = width, .height = height, .depthBits = 16});
        return second.owner;
    };
    SceneObject& second = addSecond();
    EXPECT_TRUE(Picture("mirror of the scene") == picture) << "each has its own view";
    const auto countHelpers = [] {
        return std::count_if(Scene::Roots().begin(), Scene::Roots().end(),
                             [](const SceneObject* object) { return object->name.starts_with("reFlectCamera"); });
    };
    // One helper for each camera that sees the mirror, the main one and the second.
    EXPECT_EQ(countHelpers(), 2);
    // The helper of a destroyed camera has to go as well; if it stayed, the next camera would
    // bring the number to 3.
    DestroyNow(&second);
    addSecond();
    Draw();
    FinishDestroys();
    EXPECT_EQ(countHelpers(), 2) << "cameras come and go";

    // Another view in a corner of the screen.
    Camera& corner = *SceneObject::Create("Corner").AddComponent<Camera>();
    corner.GetTransform().SetPosition({2, 4, -6});
    corner.GetTransform().SetEuler({pitch, 0, 0});
    // A tenth of each side, 15x9 pixels, on the same screen as the main view. The mirror is now
    // drawn for two views in one frame and needs an image for each.
    corner.viewport = {0, 0, 0.1f, 0.1f};
    corner.depth = 1;
    EXPECT_EQ(CountWrong(Picture("mirror in two views"), picture, surface), 0) << "each view has its own image";
    DestroyNow(&corner.owner);

    // A sky of its own, only for the mirror.
    mirror.skyboxMaterial = Material::Create(Shader::Create(R"({"name": "Pink", "cull": "Off"}
---
#ifdef VERTEX
void main() { gl_Position = SkyToClip(vertexPosition); }
#else
void main() { fragmentColor = vec4(1.0, 0.0, 1.0, 1.0); }
#endif
)"));
    const std::vector<Color32> withSky = Picture("mirror with its own sky");
    EXPECT_GT(Count(withSky, surface, Color32(255, 0, 255)), 50);
    EXPECT_EQ(CountWrong(withSky, before, rest), 0);

    mirror.SetEnabled(false);
    // The helpers have to be gone at once, without another frame.
    EXPECT_EQ(countHelpers(), 0);
    EXPECT_EQ(CountWrong(Picture("dull glass again"), before, rest), 0);
    // Comparisons with NaN are false, so a simple clamp would pass it on to the size of the
    // texture. The frame must still be drawn.
    mirror.renderTextureScale = std::numeric_limits<float>::quiet_NaN();
    mirror.SetEnabled(true);
    Draw();
    // The mirror is destroyed while it is enabled, and its helpers have to go with it.
    DestroyNow(&glass.owner);
    Draw();
    EXPECT_EQ(countHelpers(), 0);
}

}    // namespace
}    // namespace client
