// Compares post-processing effects on a picture of 1280 x 720 with plain copies of it. Only the GPU's work is measured.
#include <benchmark/benchmark.h>

#include "engine/base/Files.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/object/Scene.h"
#include "render/features/Features.h"
#include "render/features/screen/BlurNewV9.h"
#include "render/kernel/SRPEngine.h"
#include "render/pipeline/PipelineContext.h"
#include "render/post/PostProcessing.h"
#include "render/targets/RenderTextures.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// Runs a rendering step many times inside one real camera frame and times it until the GPU has
// finished. RepeatInFrame builds the engine, pipeline and camera, registers a Repeater and renders
// a single frame; the benchmark loop runs within that frame, when the feature is called. The
// benchmarks differ in the step they hand over: a plain copy, the bloom or the blur. A step
// creates what needs a running engine on its first call, which is not timed.
Ref<Shader> ShaderOf(const std::string& name) {
    return Shader::Create(ReadFile(SOURCE_DIR "/shaders/" + name + ".shader").value());
}

/// Repeats and measures a step at the end of a camera's frame.
class Repeater final : public IFeature {
public:
    Repeater(benchmark::State& bench, std::function<void(PipelineContext&)> step) : bench(bench), step(std::move(step)) {}

    // The loop over a benchmark state can run only once, so this must be called once per run;
    // RepeatInFrame keeps to that by rendering one frame.
    void Execute(PassEvent, PipelineContext& context) override {
        step(context);
        // Empties the GPU's queue, or the first measured round would also wait for the untimed
        // step and the frame's earlier work.
        glFinish();
        for (auto _ : bench) {
            step(context);
            // GL calls may return before the GPU has run them; waiting here puts the work of a
            // step into its own round.
            glFinish();
        }
    }
    void Execute(ProcessStep, PipelineContext&) override {}
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate | AttributeFlag::HDR; }
    std::string_view GetFeatureType() const override { return "Repeater"; }

private:
    benchmark::State& bench;
    std::function<void(PipelineContext&)> step;
};

void RepeatInFrame(benchmark::State& bench, std::function<void(PipelineContext&)> step) {
    DescribeAll();
    Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true});
    SRPEngine::StartUpEngine();
    const Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
    asset->enableLimitFrameRate = false;
    asset->postProcessing.scenePostProcessing = PipelinePostProcessingSetting::PostProcessingFlag::Bloom;
    asset->postProcessing.bloomPrefilterSize = RtDimensionSize::Percent50;
    asset->postProcessing.bloomPyramidSize = 6;
    asset->builtinResources->postShaders = {.bloom = ShaderOf("Bloom"), .uber = ShaderOf("FinalBlitSmooth")};
    asset->builtinResources->featureMaterials.blur = Material::Create(ShaderOf("Blur"));
    asset->builtinResources->builtinShaders.blit = ShaderOf("Blit");
    RenderPipelineAsset::SetActive(asset);
    SceneObject& camera = SceneObject::Create("Camera");
    camera.tag = "MainCamera";
    camera.AddComponent<Camera>()->background = {0.9f, 0.8f, 0.7f, 1};

    {
        // The feature is registered by address and refers to the benchmark's state, so it has to
        // live until Render returns.
        Repeater repeater(bench, std::move(step));
        Features::Instance().AddFeature(&repeater, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing, false,
                                        nullptr, true);
        Graphics::Render();
    }
    RenderPipelineAsset::SetActive(nullptr);
    SRPEngine::DisposeEngine();
    Scene::Clear();
    Graphics::ShutDown();
}

void CopyPicture(benchmark::State& bench, TextureFormat format) {
    Ref<RenderTexture> copy;
    RepeatInFrame(bench, [&](PipelineContext& context) {
        // Made inside the step because graphics start only in RepeatInFrame; the reference outside
        // the step keeps the texture for later rounds.
        if (!copy) copy = RenderTexture::Create({.width = 1280, .height = 720, .format = format});
        const auto cmd = CommandBuffer::Take("Copy");
        cmd->Blit(RenderTarget::Instance().GetActiveColorRT(), copy);
        context.context->Execute(*cmd);
    });
}
// Waiting in glFinish can take little processor time, so real time is used. At 8 bytes a pixel
// this copy writes 1280 * 720 * 8 = 7,372,800 bytes; the screen variant, with 4 bytes, writes half
// of that.
BENCHMARK_CAPTURE(CopyPicture, hdr, TextureFormat::RgbaHalf)->UseRealTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(CopyPicture, screen, TextureFormat::Rgba8)->UseRealTime()->Unit(benchmark::kMicrosecond);

void DrawBloom(benchmark::State& bench) {
    UberData result;
    VolumeStack volumes;
    BloomPost bloom(result, volumes);
    const Ref<VolumeProfile> profile = MakeAsset<VolumeProfile>();
    profile->components = {std::make_shared<Bloom>()};
    profile->Find<Bloom>()->intensity = {1, 0};
    profile->Find<Bloom>()->intensity.overrideState = true;
    RepeatInFrame(bench, [&](PipelineContext& context) {
        // Holds until Update has gathered the volume, so the component is added once and later
        // rounds measure just the bloom.
        if (!volumes.Find<Bloom>()) {
            context.camera->owner.AddComponent<Volume>()->profile = profile;
            volumes.Update({}, {});
        }
        if (bloom.IsOpening(context)) bloom.Execute(ProcessStep::CamerRender, context);
    });
    // Without this check, a bloom that was not drawn would pass as a very fast one.
    if (!result.bloomIsActed) bench.SkipWithError("there is no glow");
}
BENCHMARK(DrawBloom)->UseRealTime()->Unit(benchmark::kMicrosecond);

void BlurSnapshot(benchmark::State& bench) {
    BlurNewV9 blur("Bench");
    blur.SetValueAll(1.5f, 1);
    RepeatInFrame(bench, [&](PipelineContext& context) {
        const RenderTextures::Size size = RenderTextures::GetRenderTextureSize(RtDimensionSize::Percent30);
        static Ref<RenderTexture> target;
        if (!target) target = RenderTexture::Create({.width = size.width, .height = size.height});
        // The size constant must be the one that gave the target its size above.
        blur.SetOverrideDestRt(target, RtDimensionSize::Percent30);
        blur.Execute(PassEvent::BeforeRenderingPostProcessing, context);
    });
}
BENCHMARK(BlurSnapshot)->UseRealTime()->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
