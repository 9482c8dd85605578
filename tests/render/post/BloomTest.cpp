/*
 * Draws a small wall with soft lights through the whole pipeline and checks the glow that bloom
 * adds. The picture from just before post-processing is captured, the glow is computed from it
 * again on the CPU, and the sum is compared with the finished screen. Other tests compare
 * screenshots with each other, to show that the glow vanishes without a trace when switched off,
 * stays out of later cameras and survives invalid pixels. Frame rate limits, profile fades and
 * memory allocations are covered as well. The volume, its bloom and the asset's settings are
 * shared by the whole fixture, so a change stays in force for the rest of a test.
 */
#include "engine/lua/Modules.h"
#include "engine/tween/TweenManager.h"
#include "render/Sheet.h"
#include "render/post/PostEffectHelperV9.h"
#include "render/post/PostProcessing.h"
#include "script/DescribeAll.h"
#include "script/LuaBinder.h"
#include "support/AllocationCounter.h"
#include "support/Evaluate.h"

namespace client {
namespace {

using PostProcessingFlag = PipelinePostProcessingSetting::PostProcessingFlag;

/// A wall with a few soft lights, seen by a camera with a volume.
class BloomTest : public PictureFixture {
protected:
    // Small powers of two, which can be halved without a remainder down to 4 x 2.
    static constexpr int width = 128, height = 64;

    BloomTest() {
        Screen::Resize(width, height);
        asset->postProcessing.scenePostProcessing = PostProcessingFlag::Bloom;
        // Without a limit the glow is drawn in each frame, so a changed setting shows in the next
        // picture. The test of the frame rate turns the limit on again.
        asset->enableLimitFrameRate = false;
        asset->builtinResources->builtinShaders.finalBlit = SampleShader("FinalBlitSmooth");
        asset->builtinResources->postShaders = {.bloom = SampleShader("Bloom"), .uber = SampleShader("FinalBlitSmooth")};
        volume.profile = MakeAsset<VolumeProfile>();
        volume.profile->components = {bloom};
        // Marks as overridden the parameters that the tests set.
        bloom->threshold.overrideState = bloom->intensity.overrideState = bloom->scatter.overrideState =
            bloom->tint.overrideState = bloom->clamp.overrideState = true;
        bloom->dirtTexture.overrideState = bloom->dirtIntensity.overrideState = true;
        bloom->intensity.Set(1);
        // The wall fills the view. Its colours depend on the pixel's position on the screen, not
        // on the mesh, so the picture is the same whatever its exact size.
        plane.GetTransform().SetLocalScale({1000, 1000, 1});
    }

    // The larger light is centred at pixel (40, 30) and reaches about (3.2, 2.3, 1.4), well above
    // 1; the smaller, mostly blue one is at (100, 45). A _Spoil of 1 makes the pixel (80, 20) not
    // a number, and 2 makes it infinite.
    static Ref<Material> Wall() {
        return Material::Create(Shader::Create(R"({"name": "Lights"}
---
#ifdef VERTEX
void main() { gl_Position = LocalToClip(vertexPosition); }
#else
uniform float _Spoil;
float Light(vec2 place, float size) { vec2 away = (gl_FragCoord.xy - place) / size; return exp(-dot(away, away)); }
void main() {
    vec3 color = vec3(0.2, 0.3, 0.4) + vec3(3.0, 2.0, 1.0) * Light(vec2(40, 30), 14.0) + vec3(0.2, 0.5, 2.0) * Light(vec2(100, 45), 9.0);
    if (_Spoil > 0.0 && ivec2(gl_FragCoord.xy) == ivec2(80, 20)) color = vec3(_Spoil > 1.0 ? 1.0 / 0.0 : 0.0 / 0.0);
    fragmentColor = vec4(color, 1.0);
}
#endif
)"));
    }

    /// The expected glow of a picture.
    Sheet GlowOf(const Sheet& picture, int width, int height, int levels) const {
        // The threshold is authored as a colour value, but compared with linear brightness.
        const float threshold = ToLinear(Color{bloom->threshold.Get(), 0, 0, 1}).r;
        std::vector<Sheet> sizes = {Sheet::Make(width, height, [&](int x, int y) {
            // Samples at the centre of the target texel, so the same code serves full and reduced
            // sizes. The clamp limits how much a single bright texel can contribute.
            const Vector3 color = glm::min(picture.Between((x + 0.5f) / width, (y + 0.5f) / height), Vector3(bloom->clamp.Get()));
            const float light = std::pow(std::max({color.x, color.y, color.z}), 2.2f);
            // The glow starts at half the threshold. Above one and a half times the threshold, it is the excess over the
            // threshold.
            const float from = threshold * 0.5f, to = threshold * 1.5f;
            // With a threshold of 1 the curve runs from 0.5 to 1.5. A brightness of 1 gives 0.5 *
            // 0.5 / 2 = 0.125, and 1.5 gives 1 / 2 = 0.5, which is also the excess over the
            // threshold, so the two parts join without a step.
            const float glowing = light <= from ? 0
                                  : light >= to ? light - threshold
                                                : (light - from) * (light - from) / (2 * threshold);
            // Scales the colour and so keeps its hue. The lower bound avoids dividing by zero for
            // black texels.
            return color * (glowing / std::max(light, 1e-4f));
        })};
        // Each level halves the one above. With a single level neither this loop nor the next one
        // runs, and the filtered picture itself is the glow.
        for (int level = 1; level < levels; ++level) {
            // This reference is good only until push_back, which may move the sheets. By then the
            // horizontal pass has been computed from it.
            const Sheet& above = sizes.back();
            // Binomial weights with a sum of 128. Two rows are added, hence the division by 256.
            // The eight samples run from 2x - 3 to 2x + 4, centred between the two texels that the
            // new one replaces.
            constexpr float weights[] = {1, 7, 21, 35, 35, 21, 7, 1};
            const Sheet across = Sheet::Make(above.width / 2, above.height / 2, [&](int x, int y) {
                Vector3 sum{};
                for (int i = 0; i < 8; ++i)
                    sum += (above.At(2 * x - 3 + i, 2 * y) + above.At(2 * x - 3 + i, 2 * y + 1)) * weights[i];
                return sum / 256.0f;
            });
            // The vertical blur has the weights 1, 2, 1 and works on the sheet that is already
            // halved.
            sizes.push_back(Sheet::Make(across.width, across.height, [&](int x, int y) {
                return (across.At(x, y - 1) + across.At(x, y) * 2.0f + across.At(x, y + 1)) * 0.25f;
            }));
        }
        // Goes back up from the smallest level, blending each result into the next larger one
        // until only the full size is left.
        while (sizes.size() > 1) {
            // A copy, because pop_back destroys the original.
            const Sheet small = sizes.back();
            sizes.pop_back();
            const Sheet& large = sizes.back();
            // The blend weight runs from 0.05 to 0.95 for a scatter between 0 and 1, so neither
            // size disappears entirely. A scatter of 0.3 gives 0.32.
            sizes.back() = Sheet::Make(large.width, large.height, [&](int x, int y) {
                return glm::mix(large.At(x, y), small.Between((x + 0.5f) / large.width, (y + 0.5f) / large.height),
                                0.05f + 0.9f * bloom->scatter.Get());
            });
        }
        return sizes.back();
    }

    // Relies on the screen having the size of the fixture, since rows are addressed by its width.
    static Sheet Screenshot(const std::string& name) {
        const std::vector<Color32> pixels = Picture(name);
        return Sheet::Make(width, height, [&](int x, int y) {
            const Color32 pixel = pixels[y * width + x];
            return Vector3(pixel.r, pixel.g, pixel.b) / 255.0f;
        });
    }

    Volume& volume = *camera.owner.AddComponent<Volume>();
    std::shared_ptr<Bloom> bloom = std::make_shared<Bloom>();
    Ref<Material> wall = Wall();
    MeshRenderer& plane = Add("Wall", Mesh::Cube(), wall, {0, 0, 150});
};

TEST_F(BloomTest, AddsTheLightThatSpreadsFromWhatIsBright) {
    // Keeps the picture as it is before post-processing, from which the expected glow is computed.
    PictureReader reader(PassEvent::BeforeRenderingPostProcessing);
    // The second argument is the limit in the settings, the third the number of levels expected to
    // be used.
    const auto check = [&](RtDimensionSize size, int mostLevels, int levels) {
        SCOPED_TRACE(Format("{0} {1}", static_cast<int>(size), mostLevels));
        asset->postProcessing.bloomPrefilterSize = size;
        asset->postProcessing.bloomPyramidSize = mostLevels;
        // Has to come before the reader is used, because drawing the frame is what fills it.
        const Sheet screen = Screenshot(Format("bloom {0}", mostLevels));
        // The option's number is taken as a percentage: 50 gives 2, so the pyramid starts at 64 x
        // 32.
        const int part = 100 / static_cast<int>(size);
        const Sheet glow = GlowOf(*reader.picture, width / part, height / part, levels);
        const Color tint = ToLinear(bloom->tint.Get());
        const float dirt = bloom->dirtIntensity.Get();
        const Sheet expected = Sheet::Make(width, height, [&](int x, int y) {
            const Vector3 light = glow.Between((x + 0.5f) / width, (y + 0.5f) / height) * Vector3(tint.r, tint.g, tint.b);
            // The dirt is on the right half of a square that is as wide as the screen.
            const float dirtHere = x < width / 2 ? 0 : dirt;
            const Vector3 color = glm::min(reader.picture->At(x, y), Vector3(1));
            // Glow and picture are combined so that the sum never exceeds 1: a colour of 0.5 with
            // a light of 0.5 gives 0.5 + 0.5 * 0.5 = 0.75.
            return color + glm::min(light * bloom->intensity.Get() * (1 + dirtHere), Vector3(1)) * (Vector3(1) - color);
        });
        EXPECT_LT(screen.GreatestDifference(expected), 0.04f);
    };
    // The sizes run from 128 x 64 to 4 x 2, which makes six levels, although the settings allow
    // eight.
    check(RtDimensionSize::Full, 8, 6);
    check(RtDimensionSize::Percent50, 3, 3);
    // A limit of 0 still leaves one level.
    check(RtDimensionSize::Percent50, 0, 1);

    bloom->tint.Set({1, 0.5f, 0.25f, 1});
    bloom->scatter.Set(0.3f);
    bloom->threshold.Set(1.2f);
    bloom->clamp.Set(2);
    bloom->intensity.Set(0.6f);
    const Ref<Texture> dirt = Texture::Create(2, 2);
    // Black on the left and white on the right in both rows. Point filtering keeps the border
    // sharp, as the expected picture assumes.
    dirt->filter = TextureFilter::Point;
    dirt->SetPixels(std::vector<Color32>{{0, 0, 0}, {255, 255, 255}, {0, 0, 0}, {255, 255, 255}});
    bloom->dirtTexture.Set(dirt);
    bloom->dirtIntensity.Set(0.8f);
    check(RtDimensionSize::Full, 4, 4);
}

TEST_F(BloomTest, LaterCamerasDrawOverTheGlowAndAddNone) {
    Camera& ui = *SceneObject::Create("UI").AddComponent<Camera>();
    ui.owner.tag = "UICamera";
    // Draws after the main camera and clears depth alone, so the picture below it remains.
    ui.depth = 1;
    ui.clearMode = CameraClear::Depth;
    ui.cullingMask = {1 << 5};
    bloom->intensity.Set(5);
    // Taken before the button exists, as the reference for the pixels around it.
    const Sheet below = Screenshot("bloom below a UI");
    // An extremely bright object in the middle of the screen.
    MeshRenderer& button = Add("Button", Mesh::Cube(), Paint({50, 50, 50, 1}, R"("queue": 3000)"), {0, 0, 10});
    button.owner.SetLayer(5);
    // The main camera no longer sees layer 5, so the button is drawn by the UI camera alone, after
    // the glow.
    camera.cullingMask = {1};
    const Sheet direct = Screenshot("bloom and a button");
    // At a different size, the UI needs a texture of its own. Then the pass with the glow is not the copy to the screen.
    asset->quality.uiCameraResolution = RtDimensionSize::Percent90;
    const Sheet later = Screenshot("bloom and a button of another size");
    EXPECT_EQ(direct.At(width / 2, height / 2), Vector3(1));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Leaves out the button and its surroundings. Elsewhere a glow from it would show as a
            // difference.
            if (std::abs(x - width / 2) < 12 && std::abs(y - height / 2) < 12) continue;
            ASSERT_EQ(direct.At(x, y), below.At(x, y)) << x << ' ' << y;
            // The detour through a texture of another size costs some accuracy, so equality cannot
            // be expected here.
            ASSERT_LT(glm::distance(later.At(x, y), below.At(x, y)), 0.15f) << x << ' ' << y;
        }
    bloom->active = false;
    // Proves that there was a visible glow in the first place, without which the comparisons above
    // would mean little.
    EXPECT_GT(below.GreatestDifference(Screenshot("no bloom")), 0.3f);
}

TEST_F(BloomTest, LeavesEdgesSmooth) {
    plane.SetMaterial(Paint({0.6f, 0.6f, 0.6f, 1}));
    plane.GetTransform().SetLocalScale({60, 60, 1});
    // Tilted, so that the edges cut through pixels and smoothing leaves colours in between.
    plane.GetTransform().SetEuler({0, 0, 10});
    const auto countSteps = [&](const char* name) {    // pixels between the colours of the wall and of the blue background
        const Sheet picture = Screenshot(name);
        return std::count_if(picture.texels.begin(), picture.texels.end(),
                             [](const Vector3& texel) { return texel.x > 0.05f && texel.x < 0.55f; });
    };
    bloom->intensity.Set(0);
    asset->quality.mainCameraTransparentResolution = RtDimensionSize::Percent90;    // so that the scene is drawn into a texture
    const auto without = countSteps("edges without bloom");
    // Makes sure that the edges are smooth to begin with; otherwise equal counts would prove
    // nothing.
    EXPECT_GT(without, 40);
    // Weak enough to leave the colours nearly unchanged, so a different count would come from the
    // edges.
    bloom->intensity.Set(0.01f);
    EXPECT_EQ(countSteps("edges with bloom"), without);
}

TEST_F(BloomTest, LeavesTheFrameAsItWasWhenItIsSwitchedOff) {
    bloom->intensity.Set(5);
    volume.SetEnabled(false);
    const Sheet without = Screenshot("without bloom");
    // Off means exactly the same pixels, and no temporary texture still lent.
    const auto expectAsBefore = [&](const char* how) {
        EXPECT_EQ(Screenshot("without bloom again").GreatestDifference(without), 0) << how;
        EXPECT_EQ(RenderTexturePool::CountLent(), 0) << how;
    };
    // Called after each switch back on, so that the next switch off has something to remove.
    const auto expectGlow = [&] { EXPECT_GT(Screenshot("bloom").GreatestDifference(without), 0.3f); };
    volume.SetEnabled(true);
    expectGlow();

    DescribeAll();
    lua::ScriptReader reader;
    lua::State state(reader);
    LuaBinder::Bind(state);
    const auto callHelper = [&](const std::string& call) {
        // The helper's methods return nothing, which is evaluated as nil. The camera is looked up
        // anew for each call, so the component only has to exist by the first one.
        EXPECT_EQ(Evaluate(state, "Engine.SceneObject.FindByPath('Camera'):GetComponent('PostEffectHelperV9'):" + call), "nil");
    };
    camera.owner.AddComponent<PostEffectHelperV9>();
    callHelper("OpenBloom(false)");
    expectAsBefore("OpenBloom");
    callHelper("OpenBloom(true)");
    expectGlow();
    callHelper("EnablePostEffect(false)");
    expectAsBefore("EnablePostEffect");
    callHelper("EnablePostEffect(true)");
    expectGlow();

    asset->postProcessing.scenePostProcessing = PostProcessingFlag::Distortion;
    expectAsBefore("not allowed");
    asset->postProcessing.scenePostProcessing = PostProcessingFlag::Bloom;
    // Takes away one shader at a time and puts it back afterwards, so each is missing on its own.
    for (Ref<Shader> PipelineResources::PostShaders::*shader :
         {&PipelineResources::PostShaders::bloom, &PipelineResources::PostShaders::uber}) {
        const Ref<Shader> there = std::exchange(asset->builtinResources->postShaders.*shader, nullptr);
        expectAsBefore("no shader");
        asset->builtinResources->postShaders.*shader = there;
    }
    volume.profile = nullptr;
    expectAsBefore("no profile");
    // Missing shaders or profiles are ordinary states here and are not reported.
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

TEST_F(BloomTest, AnInvalidPixelDoesNotSpoilOthers) {
    const Sheet sound = Screenshot("sound");
    // A blur spreads a value that is not a number, or an infinite one, to all texels it reaches,
    // and the pyramid would carry it across the screen. Fewer than 60 of the 8192 pixels may
    // change visibly.
    for (const float spoil : {1.0f, 2.0f}) {
        wall->properties.SetFloat("_Spoil", spoil);
        Sheet spoilt = Screenshot(Format("spoilt {0}", spoil));
        // An infinitely bright pixel has a large glow, but not an infinite one.
        int changed = 0;
        for (std::size_t i = 0; i < sound.texels.size(); ++i) changed += glm::distance(spoilt.texels[i], sound.texels[i]) > 0.05f;
        EXPECT_LT(changed, 60) << spoil;
    }
}

TEST_F(BloomTest, TheMainCamerasGlowIsDrawnAsOftenAsTheSettingsSay) {
    asset->enableLimitFrameRate = true;
    asset->postProcessing.bloomFrameRate = 30;
    Clock::SetStep(1.0 / 60);
    // Counts the frames whose trace contains a bloom pass. A frame in which two cameras draw one
    // counts once.
    const auto countDrawn = [&](int frames) {
        int drawn = 0;
        for (int i = 0; i < frames; ++i) drawn += Trace().find("buffer PostPosing Bloom") != std::string::npos;
        return drawn;
    };
    // Lets the rhythm settle before counting. At 60 frames per second and a rate of 30, every
    // second frame draws the glow, which makes 10 of 20.
    countDrawn(10);
    EXPECT_EQ(countDrawn(20), 10);
    Clock::SetScale(0);
    // The limit goes by time that the clock's scale does not affect.
    EXPECT_EQ(countDrawn(20), 10) << "while the game is paused";
    Clock::SetScale(1);
    const Sheet drawn = Screenshot("bloom"), kept = Screenshot("bloom");
    // A frame that reuses the glow must look like the one that drew it.
    EXPECT_EQ(kept.GreatestDifference(drawn), 0);

    // A camera with a target of its own has its own glow, and does not change that of the main camera.
    Camera& mirror = *SceneObject::Create("Mirror").AddComponent<Camera>();
    mirror.target = RenderTexture::Create({.width = 40, .height = 20});
    mirror.owner.AddComponent<Volume>();
    // The limit holds for the main camera alone, so the mirror's glow appears in all four frames.
    EXPECT_EQ(countDrawn(4), 4);
    mirror.SetEnabled(false);
    // A rate of 0 means no limit.
    asset->postProcessing.bloomFrameRate = 0;
    EXPECT_EQ(countDrawn(4), 4);
    // The clock is static, so the step is put back for later tests.
    Clock::SetStep(0);
}

TEST_F(BloomTest, AProfileFadesIn) {
    PostEffectHelperV9& helper = *camera.owner.AddComponent<PostEffectHelperV9>();
    helper.volumeProfiles = {MakeAsset<VolumeProfile>()};
    const Ref<VolumeProfile> first = volume.profile;
    helper.FadeChangeProfile(1, 2);    // has no effect before the setup
    EXPECT_EQ(volume.profile, first);
    helper.SetUpComponent();
    // Profiles are numbered from 1. Number 2 does not exist here, so the volume keeps its profile
    // and a message is logged.
    helper.FadeChangeProfile(2, 2);
    EXPECT_EQ(volume.profile, first);
    EXPECT_EQ(log.Last(), "Camera has 1 volume profiles, but no number 2");

    volume.weight = 0.7f;
    // With a duration of 0 the profile changes at once and the weight is left alone.
    helper.FadeChangeProfile(1, 0);
    EXPECT_EQ(volume.profile, helper.volumeProfiles[0]);
    EXPECT_EQ(volume.weight, 0.7f);
    // The number -1 returns to the profile that the volume had at the setup. A fade begins at
    // weight 0 and ends at 1, not at the earlier 0.7.
    helper.FadeChangeProfile(-1, 2);
    EXPECT_EQ(volume.profile, first);
    EXPECT_EQ(volume.weight, 0);
    // One of two seconds has passed, so the weight is somewhere in the middle. The next update
    // goes past the end, and the weight stops at 1.
    TweenManager::Update(1, 1);
    EXPECT_GT(volume.weight, 0.3f);
    EXPECT_LT(volume.weight, 0.9f);
    TweenManager::Update(1.1f, 1.1f);
    EXPECT_EQ(volume.weight, 1);
    helper.FadeChangeProfile(1, 2);
    // Destroys the volume in the middle of a fade. The update that follows must not touch it any
    // more.
    DestroyNow(&camera.owner);
    TweenManager::Update(1, 1);
}

TEST_F(BloomTest, SurvivesAnySizeAndAllocatesNothing) {
    // At these sizes a tenth of the screen is less than one pixel, and halving soon reaches zero.
    for (const int size : {1, 2, 3, 7}) {
        Screen::Resize(size, 1);
        for (const RtDimensionSize part : {RtDimensionSize::Full, RtDimensionSize::Percent10}) {
            asset->postProcessing.bloomPrefilterSize = part;
            Draw();
        }
    }
    Screen::Resize(width, height);
    // The first frames after a resize may fill pools and caches. Only then is a frame expected to
    // allocate nothing.
    for (int i = 0; i < 3; ++i) Draw();
    const int before = CountAllocations();
    Draw();
    EXPECT_EQ(CountAllocations(), before);
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

}    // namespace
}    // namespace client
