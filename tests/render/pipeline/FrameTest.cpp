/*
 * Renders whole frames and checks the text trace that the renderer writes on the way: which points
 * and steps run, which targets are bound, what is copied to the screen, and what remains after a
 * failure or a change of settings. The fixture starts the engine, activates a pipeline asset and
 * adds one cube. A test then adds cameras, calls `Frame` for the trace of one render and often
 * cuts it down with `Find` to the parts it compares. The engine, the active asset and the
 * registered features are global, so a test has to undo what it switches or registers.
 */
#include <gtest/gtest.h>

#include <regex>

#include "engine/graphics/GraphicsFixture.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "render/features/DescribeFeatures.h"
#include "render/features/Features.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/pipeline/PipelineContext.h"
#include "render/targets/RenderTarget.h"
#include "render/targets/RenderTextures.h"
#include "support/AllocationCounter.h"

namespace client {
namespace {

// The trace must name these steps in exactly this order at each point of a frame. Whole text is
// compared, so a step that is added, removed or moved in the pipeline needs the same change here.
const char* const steps[] = {"Executers",     "Features",      "ShaderConstants", "RenderTarget", "Cullings",      "ForwardLight",
                             "MainShadowmap", "EarlyDrawPass", "DepthMap",        "DrawPass",     "PostProcessing"};

class FrameTest : public GraphicsFixture {
protected:
    // `asset` is declared further down, but its initializer runs before this body, so it exists
    // when `SetActive` gets it.
    FrameTest() : GraphicsFixture(true) {
        DescribeKernel();
        DescribePipeline();
        DescribeFeatures();
        SRPEngine::StartUpEngine();
        RenderPipelineAsset::SetActive(asset);
        Add("Cube", Mesh::Cube(), Paint(red, R"("passes": [{"tag": "Forward"}])"), {0, 0, 5});
    }
    // Undoes the constructor in reverse: the asset is deactivated while the engine still runs.
    ~FrameTest() override {
        RenderPipelineAsset::SetActive(nullptr);
        SRPEngine::DisposeEngine();
    }
    // Hides the fixture's function of the same name to set the tag, which also serves as the name.
    // Rising depths make the cameras render in the order in which a test adds them.
    static Camera& AddCamera(const std::string& tag, float depth, CameraClear clearMode = CameraClear::Depth) {
        Camera& camera = GraphicsFixture::AddCamera();
        camera.owner.name = camera.owner.tag = tag;
        camera.depth = depth;
        camera.clearMode = clearMode;
        return camera;
    }
    static std::string Frame() {
        std::string trace;
        RenderTrace::WriteTo(&trace);
        Graphics::Render();
        // The trace writes into a local string, so it must be detached before the return. Doing so
        // before `FinishDestroys` also keeps delayed destruction out of the text.
        RenderTrace::WriteTo(nullptr);
        FinishDestroys();
        return trace;
    }
    /// All matching parts of the trace's lines, joined.
    static std::string Find(const std::string& trace, const char* pattern) {
        std::string found;
        const std::regex expression(pattern);
        // Only the first group is kept, so each pattern needs one. What stands before it, such as
        // a newline and spaces, ties the match to the start of a line but is dropped; such a
        // pattern can't match the very first line of the trace.
        for (std::sregex_iterator match(trace.begin(), trace.end(), expression), end; match != end; ++match)
            found += match->str(1) + "\n";
        return found;
    }

    Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
};

TEST_F(FrameTest, AllStepsRunAtAllPointsInOrder) {
    // The empty set matters too: without cameras, the two monitor points must still run.
    const std::vector<std::vector<std::string>> cameraSets = {
        {}, {"MainCamera"}, {"MainCamera", "UICamera"}, {"MainCamera", "UISceneCamera", "UICamera"}};
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent50}) {
        asset->quality.mainCameraResolution = size;
        for (const auto& tags : cameraSets) {
            float depth = 0;
            std::vector<Camera*> cameras;
            for (const std::string& tag : tags) cameras.push_back(&AddCamera(tag, depth++));

            // Two cameras give 1 + 2 * 3 + 1 = 8 points. Each has its own line and 11 step lines,
            // so 96 lines are expected.
            std::string expected;
            const auto expect = [&](const char* point) {
                expected += std::string("point ") + point + "\n";
                for (const char* step : steps) expected += std::string("step ") + step + "\n";
            };
            expect("MonitorRenderBegin");
            for (std::size_t i = 0; i < tags.size(); ++i)
                for (const char* point : {"CameraRenderBegin", "CamerRender", "CamerRenderEnd"}) expect(point);
            expect("MonitorRenderEnd");
            EXPECT_EQ(Find(Frame(), "((?:point|step) [^\n]*)"), expected) << tags.size() << " cameras";
            // The next set must not render with the cameras of this one.
            for (Camera* camera : cameras) DestroyNow(&camera->owner);
        }
    }
    std::string trace;
    // The pipeline is disposed outside of a frame, so the trace is attached by hand instead of
    // through `Frame`. The raw text is compared, hence the indentation before the step.
    RenderTrace::WriteTo(&trace);
    RenderPipelineAsset::SetActive(nullptr);
    RenderTrace::WriteTo(nullptr);
    EXPECT_TRUE(trace.starts_with("point PipelineDispose\n  step Executers\n"));
}

TEST_F(FrameTest, EachPictureGoesToTheScreenOnce) {
    struct Case {
        std::vector<std::string> tags;
        RtDimensionSize mainSize, uiSize;
        std::string targets;
    };
    const RtDimensionSize full = RtDimensionSize::Full, half = RtDimensionSize::Percent50;
    // A camera at full size draws straight to the screen. A smaller one draws into a texture, and
    // the copy then binds the screen itself, which is why `copy` ends with `toScreen`.
    const std::string toScreen = "target camera target\n", toTexture = "target IntermediateColor1\n",
                      copy = "buffer FinalBlit\n" + toScreen;
    for (const Case& one : {
             // With a main camera at half size and a UI at full size, the trace is: the texture,
             // the blit, the screen for the blit, the screen for the UI. If both have the same
             // reduced size, they share one texture and a single copy follows the second camera.
             Case{{"MainCamera", "UICamera"}, full, full, toScreen + toScreen},
             Case{{"MainCamera"}, half, full, toTexture + copy},
             Case{{"MainCamera", "UICamera"}, half, full, toTexture + copy + toScreen},
             // Copying the first picture late would overwrite that of the second camera.
             Case{{"MainCamera", "UISceneCamera", "UICamera"}, half, full, toTexture + copy + toScreen + toScreen},
             Case{{"MainCamera", "UICamera"}, half, half, toTexture + toTexture + copy},
             // The UI keeps the picture below it, scaled to its own size.
             Case{{"MainCamera", "UICamera"},
                  half,
                  RtDimensionSize::Percent90,
                  toTexture + "buffer BlitInDiffIntermediateColorRT\ntarget IntermediateColor2\n" + copy},
         }) {
        asset->quality.mainCameraResolution = one.mainSize;
        asset->quality.uiCameraResolution = one.uiSize;
        float depth = 0;
        std::vector<Camera*> cameras;
        for (const std::string& tag : one.tags) cameras.push_back(&AddCamera(tag, depth++));
        // The target's name ends at the first comma, so further details of the binding don't
        // count.
        EXPECT_EQ(Find(Frame(), "\n *(target [^\n,]*|buffer FinalBlit|buffer Blit[^\n]*)"), one.targets);
        for (Camera* camera : cameras) DestroyNow(&camera->owner);
    }
}

// The size is read after a normal frame and again after a render into a 16x8 texture. Both times
// it must be that of the screen.
TEST_F(FrameTest, APortraitDoesNotChangeTheSizeOfLaterPictures) {
    AddCamera("MainCamera", 0);
    Frame();
    const auto size = [] {
        const auto [width, height] = RenderTextures::GetRenderTextureSize(RtDimensionSize::Full);
        return std::pair(width, height);
    };
    EXPECT_EQ(size(), std::pair(Screen::GetWidth(), Screen::GetHeight()));
    Camera& portrait = AddCamera("Untagged", 1);
    portrait.target = RenderTexture::Create({.width = 16, .height = 8});
    portrait.Render();    // as scripts do, at any time of the frame
    EXPECT_EQ(size(), std::pair(Screen::GetWidth(), Screen::GetHeight()));
}

TEST_F(FrameTest, SeveralMainCamerasAreReportedWhenTheyAppear) {
    AddCamera("MainCamera", 0);
    AddCamera("Portrait", 0).target = RenderTexture::Create({.width = 16, .height = 8});
    for (int round = 1; round <= 2; ++round) {
        Camera& second = AddCamera("MainCamera", 1);
        for (int frame = 0; frame < 6; ++frame) {
            // Frames 0 to 2 have two main cameras and frames 3 to 5 have one. The message must
            // come once per appearance, not once per frame, and the frames with a single camera
            // must make the next round report again, so the count equals `round`.
            if (frame == 3) DestroyNow(&second.owner);
            Clock::BeginFrame();
            Frame();
        }
        EXPECT_EQ(log.Count("管线不支持多个MainCamera"), round);
    }
}

/// Runs an action of the test at one event of each camera.
class TestFeature final : public IFeature {
public:
    // Registers itself for both camera tags, so with a main and a UI camera the action runs twice
    // per frame.
    TestFeature(PassEvent passEvent, std::function<void(PipelineContext&)> action) : action(std::move(action)) {
        Features::Instance().AddFeature(this, CameraTagFlag::MainCamera | CameraTagFlag::UICamera, passEvent, false, nullptr,
                                        true);
    }
    // The registry was given `this`, so the object must leave it before it dies. A test limits the
    // life of a feature by its scope.
    ~TestFeature() override { Features::Instance().RemoveFeature(this); }
    void Execute(ProcessStep, PipelineContext&) override {}
    // The event isn't checked, because the feature is registered for just one.
    void Execute(PassEvent, PipelineContext& context) override { action(context); }
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }
    std::string_view GetFeatureType() const override { return "TestFeature"; }

private:
    // Actions may capture locals of the test by reference, so those must be declared before the
    // feature.
    std::function<void(PipelineContext&)> action;
};

TEST_F(FrameTest, ATextureOfAFeatureNeverGoesToTheScreen) {
    asset->quality.mainCameraResolution = RtDimensionSize::Percent50;
    AddCamera("MainCamera", 0);
    AddCamera("UICamera", 1);
    const Ref<RenderTexture> mirror = RenderTexture::Create({.width = 8, .height = 8});
    mirror->name = "Mirror";
    const TestFeature feature(PassEvent::BeforeEarlyDrawPass, [&](PipelineContext& context) {
        RenderTarget::Instance().PushColorRt(context, mirror, RenderBufferAction::ColorOnlyStoreClearAll());
        RenderTarget::Instance().Pop(context);
    });
    // The second line pair starts with the UI camera's own push of the mirror. The delayed copy of
    // the main picture comes after it and must still read `IntermediateColor1`, not the texture
    // that was bound last.
    EXPECT_EQ(Find(Frame(), "\n *(target [^\n,]*|blit [^\n]*)"),
              "target Mirror\ntarget IntermediateColor1\n"
              "target Mirror\ntarget camera target\nblit IntermediateColor1 to bound target Copy:all\ntarget camera target\n");
}

TEST_F(FrameTest, AFailureCostsOneFrame) {
    asset->quality.mainCameraResolution = RtDimensionSize::Percent50;
    AddCamera("MainCamera", 0, CameraClear::Sky);
    AddCamera("UICamera", 1);
    const std::string good = Frame();
    // Nothing may be lent between frames; otherwise the same check after a failure would say
    // nothing.
    ASSERT_EQ(RenderTexturePool::CountLent(), 0);
    for (const PassEvent passEvent :
         {PassEvent::BeforeEarlyDrawPass, PassEvent::AfterRenderingOpaques, PassEvent::AfterRenderingPostProcessing}) {
        {
            // The inner scope unregisters the feature, so the frame after it runs without the
            // fault.
            const TestFeature broken(passEvent, [](PipelineContext&) { throw std::runtime_error("the feature broke"); });
            log.Clear();
            Frame();
            // Exactly one message is allowed, although the feature is registered for both cameras.
            EXPECT_THAT(log.WarningsAndErrors(), testing::ElementsAre(testing::HasSubstr("the feature broke")));
            EXPECT_EQ(RenderTexturePool::CountLent(), 0) << "it may have been the last frame before a restart";
        }
        EXPECT_EQ(Frame(), good);
    }

    // A shader or the whole asset may be destroyed at any time.
    DestroyNow(asset->builtinResources);
    EXPECT_EQ(Frame(), good);
    // Without its asset the frame may look different, but the cube must still be drawn.
    DestroyNow(asset);
    EXPECT_THAT(Frame(), testing::HasSubstr("draw Cube"));
}

TEST_F(FrameTest, ProfilesGetTheEndOfEachFrameEvenIfItFails) {
    AddCamera("MainCamera", 0);
    AddCamera("UICamera", 1);
    std::string tags;
    WebGLProfiles::OpenProfile();
    auto& capture = WebGLProfiles::GetProfile<WebGLFrameDebugProfile>();
    capture.SetFrameDebugAction([] {}, [] {}, [&](int tag) { tags += std::to_string(tag) + ' '; });
    capture.Start();
    Frame();
    // `exchange` also empties the string, so the failing frame is compared on its own. That frame
    // lacks 1002 but must still end with 1005.
    EXPECT_EQ(std::exchange(tags, {}), "1000 1001 1002 1005 ");
    const TestFeature broken(PassEvent::AfterRenderingOpaques, [](PipelineContext&) { throw std::runtime_error("broke"); });
    Frame();
    EXPECT_EQ(tags, "1000 1001 1005 ");
    WebGLProfiles::OnGameStop();
}

TEST_F(FrameTest, AQualityThatIsChosenInsideAFrameCountsFromTheNext) {
    AddCamera("MainCamera", 0);
    AddCamera("UICamera", 1);
    const Ref<QevRenderPipelineAsset> low = MakeAsset<QevRenderPipelineAsset>();
    low->quality.mainCameraResolution = RtDimensionSize::Percent50;
    const TestFeature feature(PassEvent::AfterRenderingOpaques, [&](PipelineContext&) { RenderPipelineAsset::SetActive(low); });
    // The running frame finishes with the old pipeline, which is disposed only after the last
    // point. The next frame then draws into a texture, as the half resolution of `low` demands.
    EXPECT_THAT(Find(Frame(), "point ([^\n]*)"), testing::EndsWith("MonitorRenderEnd\nPipelineDispose\n"));
    EXPECT_THAT(Frame(), testing::HasSubstr("target IntermediateColor1"));
    EXPECT_THAT(log.WarningsAndErrors(), testing::IsEmpty());
}

TEST_F(FrameTest, AChangedQualityDrawsLikeAFreshStart) {
    AddCamera("MainCamera", 0, CameraClear::Sky);
    AddCamera("UICamera", 1);
    SceneObject& sun = SceneObject::Create("Sun");
    sun.AddComponent<Light>()->shadows = ShadowMode::Soft;
    asset->shadow.isSupportShadow = asset->shadow.isSupportSoftShadow = true;
    asset->optimizeSetting->preZSetting.usePreZ = true;
    const Ref<QevRenderPipelineAsset> low = MakeAsset<QevRenderPipelineAsset>();
    low->quality.mainCameraResolution = RtDimensionSize::Percent70;

    const std::string first = Frame();
    RenderPipelineAsset::SetActive(low);
    const std::string changed = Frame();
    // If both assets gave the same trace, the comparisons below would prove nothing.
    EXPECT_NE(changed, first);
    // Here the engine stops before the asset is deactivated, the opposite of the destructor's
    // order. After the restart both assets must give the same traces as before, so no state of an
    // earlier pipeline may show.
    SRPEngine::DisposeEngine();
    RenderPipelineAsset::SetActive(nullptr);
    EXPECT_THAT(Frame(), testing::HasSubstr("draw Cube"));
    SRPEngine::StartUpEngine();
    RenderPipelineAsset::SetActive(low);
    EXPECT_EQ(Frame(), changed);
    RenderPipelineAsset::SetActive(asset);
    EXPECT_EQ(Frame(), first);
}

TEST_F(FrameTest, OnlyTheScreenIsClearedWhileTheEngineIsStopped) {
    AddCamera("MainCamera", 0);
    SRPEngine::isEngineRunning = false;
    // Takes the first word of each line after the first one, so any draw would show up as an extra
    // word.
    EXPECT_EQ(Find(Frame(), "\n *([a-z]+)"), "buffer\ntarget\nclear\n");
    SRPEngine::isEngineRunning = true;
}

TEST_F(FrameTest, ASteadyFrameAsksForNoMemory) {
    asset->quality.mainCameraResolution = RtDimensionSize::Percent50;
    asset->shadow.isSupportShadow = asset->shadow.isSupportSoftShadow = asset->shadow.useScreenShadow = true;
    asset->shadow.screenShadowShader = PlainShader();
    asset->depthmap = DepthMapOption::DelayBlit;
    asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
    asset->builtinResources->builtinShaders.copyDepthCS = PlainShader(R"("passes": [{"name": "CopyDepth", "compute": true}])");
    AddCamera("MainCamera", 0, CameraClear::Sky);
    AddCamera("UICamera", 1);
    SceneObject::Create("Sun").AddComponent<Light>()->shadows = ShadowMode::Soft;
    SceneObject::Create("Lamp").AddComponent<Light>()->type = LightType::Spot;
    const TestFeature feature(PassEvent::AfterRenderingOpaques, [](PipelineContext&) {});
    // The first three frames may still allocate while buffers and caches fill; the fourth may not.
    // `Frame` is avoided because its trace string would allocate too.
    for (int i = 0; i < 3; ++i) Graphics::Render();
    const int before = CountAllocations();
    Graphics::Render();
    EXPECT_EQ(CountAllocations(), before);
}

}    // namespace
}    // namespace client
