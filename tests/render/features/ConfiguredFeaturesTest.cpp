/*
 * Puts features that are configured as assets into the pipeline and judges them by the pixels of
 * the finished picture. The scenes use pure colors at known places, so that one pixel in the left
 * and one in the right half tell which object or effect came last. AddFeature fills a feature from
 * JSON and enters it in the settings of the active asset; tests then change its fields and draw
 * again. After such changes they mark the feature or the asset as dirty, depending on what was
 * changed.
 */
#include <regex>

#include "engine/graphics/shading/ShaderGlobals.h"
#include "engine/object/Json.h"
#include "render/PictureFixture.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/objects/ConfiguredRenderFeature.h"
#include "render/features/objects/ConfiguredRenderObjects.h"
#include "render/features/objects/SSAO.h"
#include "render/pipeline/PipelineNames.h"

namespace client {
namespace {

/// A blue picture with a red wall on its left half, and green glass behind the wall that covers everything.
class ConfiguredFeaturesTest : public PictureFixture {
protected:
    ConfiguredFeaturesTest() {
        DescribeFeatures();
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
    }
    void AddWallAndGlass() {
        // The wall reaches from x = -10 to 0 at a distance of 5, the glass from -15 to 15 at a
        // distance of 8. Queue 3000 draws the glass after the wall, so only the depth of the wall
        // keeps the left half red.
        AddThing("Wall", Paint(red), {-5, 0, 5}, 10);
        AddThing("Glass", Paint(green, R"("queue": 3000)"), {0, 0, 8}, 30);
    }
    static MeshRenderer& AddThing(const char* name, const Ref<Material>& material, Vector3 position, float width) {
        MeshRenderer& thing = Add(name, Mesh::Quad(), material, position);
        thing.GetTransform().SetLocalScale({width, 30, 1});
        return thing;
    }

    /// Reads the feature as it would be stored in content.
    template <class T>
    Ref<T> AddFeature(const std::string& fields) {
        const Ref<T> feature = MakeAsset<T>();
        // References can't be resolved here, so tests assign materials afterwards.
        ReadFields(feature.Get(), TypeOf<T>(), ParseJson(fields), NoReferences());
        // The feature also needs an entry with its type name in the profile. OnValidate is called
        // after the entry is added because the profile caches what it has looked up.
        const auto component = std::make_shared<SrpFeaturesComponent>();
        component->typeFeatureFullName = TypeOf<T>().name;
        asset->srpFeaturesSetting->components.push_back(component);
        asset->srpFeaturesSetting->OnValidate();
        asset->renderFeatures.push_back(feature);
        asset->MarkDirty();
        return feature;
    }
    /// A material that changes the whole picture.
    static Ref<Material> PictureMaterial(const std::string& color) {
        // The first pass paints black, so a feature that took it in place of the Forward pass
        // would be noticed. The vertex shader uses positions as clip coordinates, without a
        // camera.
        return Material::Create(Shader::Create(R"({"name": "Change", "cull": "Off", "depthTest": "Always", "depthWrite": false,
"passes": [{"name": "Wrong"}, {"name": "Forward"}]}
---
interpolated vec2 uv;
#ifdef VERTEX
void main() { uv = vertexUv0.xy; gl_Position = vec4(vertexPosition.xy, 0.0, 1.0); }
#else
uniform sampler2D _MainTex;
#ifdef PASS_Wrong
void main() { fragmentColor = vec4(0.0); }
#else
void main() { fragmentColor = )" + color + "; }\n#endif\n#endif\n"));
    }
    /// Glass in front of everything, which shows a texture by its name.
    static void AddWindow(const std::string& texture) {
        // The word "shown" stands for the name of the texture and is replaced in both places.
        // Texture coordinates come from the pixel's place on the screen, so the texture appears as
        // if it were the picture itself.
        const std::string shader = R"({"name": "Window", "queue": 3000}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform sampler2D shown;
void main() { fragmentColor = texture(shown, gl_FragCoord.xy / _ScreenParams.xy); }
#endif
)";
        AddThing("Window", Material::Create(Shader::Create(std::regex_replace(shader, std::regex("shown"), texture))), {0, 0, 3},
                 30);
    }
    // Both pixels are in the middle row: 45 * 150 + 37 on the left and 45 * 150 + 112 on the
    // right.
    static Color32 Left(const std::vector<Color32>& picture) { return picture[height / 2 * width + width / 4]; }
    static Color32 Right(const std::vector<Color32>& picture) { return picture[height / 2 * width + width * 3 / 4]; }
};

TEST_F(ConfiguredFeaturesTest, AMaterialChangesThePictureAndLaterThingsStillHideBehindWalls) {
    AddWallAndGlass();
    const std::vector<Color32> plain = Picture("plain");
    EXPECT_EQ(Left(plain), Color32(255, 0, 0));
    EXPECT_EQ(Right(plain), Color32(0, 255, 0));

    const auto feature = AddFeature<ConfiguredRenderFeature>(R"({"renderType": "ProcessIRT", "cmdName": "Turn"})");
    EXPECT_TRUE(Picture("without a material") == plain);
    feature->material = PictureMaterial("vec4(1.0 - texture(_MainTex, uv).rgb, 1.0)");
    // Red (1, 0, 0) turns into (0, 1, 1). The glass is drawn after the feature: it stays green on
    // the right, and the wall still hides it on the left, so the depth has survived the change of
    // colors.
    EXPECT_EQ(Left(Picture("turned")), Color32(0, 255, 255));
    EXPECT_EQ(Right(Picture("turned")), Color32(0, 255, 0));

    feature->material = nullptr;
    // The feature has already been drawn with a material, so it has to be told that its fields
    // have changed.
    feature->isDirty = true;
    EXPECT_TRUE(Picture("switched off") == plain);
    feature->material = PictureMaterial("texture(_MainTex, uv)");
    feature->passName = "Absent";
    feature->isDirty = true;
    // The picture itself is not compared. An unknown pass just must not lead to warnings or
    // errors.
    Picture("a pass that is not there");
    EXPECT_TRUE(log.WarningsAndErrors().empty());
}

TEST_F(ConfiguredFeaturesTest, AFeatureBeforeTheFirstDrawChangesNothing) {
    AddWallAndGlass();
    Camera& earlier = AddCamera(black);
    earlier.owner.tag = "Other";
    earlier.depth = -1;
    const auto feature = AddFeature<ConfiguredRenderFeature>(R"({"renderType": "ProcessIRT"})");
    feature->material = PictureMaterial("vec4(1.0 - texture(_MainTex, uv).rgb, 1.0)");
    EXPECT_EQ(Left(Picture("turned")), Color32(0, 255, 255));
    // The wall is now drawn after the feature has run, so it keeps its red. A new event takes
    // effect through the asset, not through the feature's own flag.
    feature->passEvent = PassEvent::BeforeEarlyDrawPass;
    asset->MarkDirty();
    EXPECT_EQ(Left(Picture("turned too early")), Color32(255, 0, 0));
}

TEST_F(ConfiguredFeaturesTest, APictureOfTheSceneCanBeUsedByLaterThings) {
    AddThing("Wall", Paint(red), {-5, 0, 5}, 10);
    const auto feature =
        AddFeature<ConfiguredRenderFeature>(R"({"renderTextureName": "_Behind", "rtDimensionSize": "Percent50"})");
    // The swapped channels prove that the window shows the texture and not the scene: the red wall
    // turns blue on the left, and the blue background turns red on the right.
    feature->material = PictureMaterial("texture(_MainTex, uv).bgra");
    AddWindow("_Behind");
    const std::vector<Color32> picture = Picture("window");
    EXPECT_EQ(Left(picture), Color32(0, 0, 255));
    EXPECT_EQ(Right(picture), Color32(255, 0, 0));
}

TEST_F(ConfiguredFeaturesTest, ObjectsOfSomeLayersAreDrawnAgain) {
    AddWallAndGlass();
    const std::vector<Color32> plain = Picture("plain");
    MeshRenderer& chosen = AddThing("Chosen", Paint(blue, R"("passes": [{"tag": "Forward"}])"), {5, 0, 5}, 10);
    chosen.owner.SetLayer(3);
    // The layer field is a mask: 8 is 1 << 3, the bit of layer 3 that the chosen object was put
    // on.
    const auto feature = AddFeature<ConfiguredRenderObjects>(R"({"layer": 8, "passEvent": "AfterRenderingTransparents"})");
    // Without a depth test the white copy appears even though the object itself already lies at
    // the same depth.
    feature->overrideOpaqueMaterial = Paint(white, R"("depthTest": "Always")");
    EXPECT_EQ(Right(Picture("white")), Color32(255, 255, 255));
    EXPECT_EQ(Left(Picture("white")), Color32(255, 0, 0));

    // Drawn into a texture, they don't change the picture.
    feature->isRenderToRT = true;
    feature->renderTextureName = "_Chosen";
    feature->isDirty = true;
    EXPECT_EQ(Right(Picture("texture")), Color32(0, 0, 255));
    AddWindow("_Chosen");
    // The window belongs to the transparent things, so the texture must be filled before these are
    // drawn.
    feature->passEvent = PassEvent::BeforeRenderingTransparents;
    asset->MarkDirty();
    const std::vector<Color32> picture = Picture("window");
    EXPECT_EQ(Right(picture), Color32(255, 255, 255));
    EXPECT_EQ(Left(picture).r, 0) << "cleared, without the wall";
}

TEST_F(ConfiguredFeaturesTest, ObjectsDrawnEarlyThrowNoShadows) {
    const Ref<Material> lit = Material::Create(SampleShader("Lit"));
    AddThing("Wall", lit, {0, 0, 8}, 30);
    // The post gets the bit of shadow casters in addition to its layers. Its shadow falls beside
    // it: from z = 5 to the wall at z = 8 the light moves by -1.5 along x, so the middle of the
    // shadow is at 0.5.
    AddThing("Post", lit, {2, 0, 5}, 1).renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
    AddThing("Near", lit, {-0.017f, 0, 0.35f}, 0.034f);
    AddLight(LightType::Directional, {}, {-0.5f, 0, 1}).shadows = ShadowMode::Hard;
    asset->shadow = {.isSupportShadow = true, .shadowCascades = ShadowCascadesOption::NoCascades};
    asset->MarkDirty();
    const std::vector<Color32> plain = Picture("one shadow");
    // The same objects are now also drawn at the very start of the frame. If that added shadows or
    // lost the one of the post, pixels would differ.
    AddFeature<ConfiguredRenderObjects>(R"({"passEvent": "BeforeEarlyDrawPass"})");
    EXPECT_EQ(CountDifferent(Picture("one shadow, objects drawn early"), plain), 0);
}

TEST_F(ConfiguredFeaturesTest, AmbientOcclusionDarkensCornersInTheSameFrame) {
    const Ref<Material> paint = Material::Create(SampleShader("Lit"));
    // White ambient light without any lamp makes the surfaces plain white, so whatever is darker
    // comes from the occlusion.
    RenderSettings::Current().ambient = white;
    AddThing("Wall", paint, {0, 0, 8}, 40);
    MeshRenderer& side = AddThing("Side", paint, {-3, 0, 0}, 40);
    // Turned by 90 degrees, the side runs along the view and meets the wall at x = -3, z = 8.
    side.GetTransform().SetEuler({0, -90, 0});
    const std::vector<Color32> plain = Picture("corner plain");

    const auto ssao = AddFeature<SSAO>(R"({"useSSAO": true, "intensity": 2, "samleRadius": 1, "sampleCount": 16})");
    asset->builtinResources->featureMaterials.ssao = Material::Create(SampleShader("SSAO"));
    // One feature calculates the occlusion, and this one applies it to the picture.
    const auto blend = AddFeature<ConfiguredRenderFeature>(R"({"renderType": "ProcessIRT"})");
    blend->material = Material::Create(SampleShader("SSAOBlend"));
    const auto expectDarkCorner = [&](const std::string& name) {
        const std::vector<Color32> picture = Picture(name);
        // The place of the corner is calculated anew for each picture, as the camera moves between
        // them.
        const int corner = static_cast<int>(camera.WorldToScreen({-3, 0, 8}).x);
        int darkest = 255;
        for (int x = 0; x < width; ++x) {
            const int brightness = picture[height / 2 * width + x].r;
            // Within 2 pixels of the corner the darkest one counts; beyond 12 pixels everything
            // must have stayed white. The pixels between are free to be anything, as the shade
            // fades out there.
            if (std::abs(x - corner) <= 2) darkest = std::min(darkest, brightness);
            if (std::abs(x - corner) > 12) {
                EXPECT_GE(brightness, 253) << name << " " << x;
            }
        }
        EXPECT_LT(darkest, 200) << name;
        return picture;
    };
    const std::vector<Color32> first = expectDarkCorner("corner");
    camera.GetTransform().SetPosition({2, 0, 0});
    // This is the first frame after the move. Occlusion left over from the frame before would be
    // dark at the old corner.
    expectDarkCorner("corner from the right");
    camera.GetTransform().SetPosition({});
    // Back at the start the picture must be exactly the first one, so nothing of the frames
    // between may remain.
    EXPECT_TRUE(Picture("corner again") == first);

    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled(ShaderKeywordNames::ScreenSpaceOcclusion));
    ssao->useSSAO = false;
    EXPECT_TRUE(Picture("without") == plain);
    ssao->useSSAO = true;
    // This frame switches the keyword on again, so that the other settings have something to
    // switch off.
    Draw();
    // Settings without this feature must not be affected.
    RenderPipelineAsset::SetActive(MakeAsset<QevRenderPipelineAsset>());
    EXPECT_TRUE(Picture("other settings") == plain);
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled(ShaderKeywordNames::ScreenSpaceOcclusion));
}

}    // namespace
}    // namespace client
