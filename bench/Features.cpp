// Compares the whole isle with the render features of a quality level and the same picture without them. Includes the GPU's work.
#include <benchmark/benchmark.h>

#include "engine/graphics/device/gl/Gl.h"
#include "engine/graphics/volumes/Volume.h"
#include "engine/object/FrameCalls.h"
#include "render/settings/QualityConfig.h"
#include "support/Isle.h"

namespace client {
namespace {

Isle& SharedIsle() {
    // The function literal runs at the first call. Later benchmarks get the same isle, which lives
    // until the program ends, so loading is paid for once and outside the timing.
    static auto& isle = [&]() -> Isle& {
        Isle::StartDrawing(1280, 720);
        Isle& made = *new Isle(Path(BUILD_DIR) / "village");
        made.Show();
        // Static, so that the levels stay loaded after this function literal returns.
        // SetQualityLevel is called later without being given them.
        static const Ref<QualityConfig> levels = Isle::LoadAsset<QualityConfig>("misc/bundle", "qualityconfig.asset");
        Camera& camera = Isle::AddCamera("MainCamera", 0);
        camera.fieldOfView = 50;
        camera.GetTransform().SetPosition({34, 36, -60});
        camera.GetTransform().LookAt({});
        camera.owner.AddComponent<Volume>()->profile = Isle::LoadAsset<VolumeProfile>("misc/bundle", "night.volume");
        return made;
    }();
    return isle;
}

void DrawIsle(benchmark::State& bench, int level, bool hasFeatures) {
    SharedIsle();
    // The level is set before the asset is read, so the settings saved below are those of this
    // level.
    QualityConfig::SetQualityLevel(level);
    const Ref<QevRenderPipelineAsset> asset = As<QevRenderPipelineAsset>(RenderPipelineAsset::GetActive().Get());
    const auto profile = asset->srpFeaturesSetting;
    const auto settings = asset->featuresSetting;
    const auto postProcessing = asset->postProcessing;
    const auto renderFeatures = asset->renderFeatures;
    const auto quality = asset->quality;
    if (!hasFeatures) {
        // New profiles replace the loaded ones, which `profile` and `settings` still hold. They
        // are thus unchanged when they are put back.
        asset->srpFeaturesSetting = MakeAsset<SrpFeaturesProfile>();
        asset->featuresSetting = MakeAsset<FeaturesSettings>();
        asset->postProcessing = {};
        asset->quality.isHDR = false;
        asset->renderFeatures.clear();
        asset->quality.shaderQuality = ShaderQuality::Mid;    // draws the sea without reflections
        asset->MarkDirty();
    }
    const auto draw = [] {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        Graphics::Render();
        // Waits until the GPU is done. Otherwise the time would end when the commands are handed
        // over.
        glFinish();
    };
    for (int i = 0; i < 20; ++i) draw();    // until all shader programs are compiled
    for (auto _ : bench) draw();
    // The benchmarks share this asset, so each leaves it as found. `quality` is restored as a
    // whole, with isHDR and shaderQuality.
    asset->srpFeaturesSetting = profile;
    asset->featuresSetting = settings;
    asset->postProcessing = postProcessing;
    asset->renderFeatures = renderFeatures;
    asset->quality = quality;
    asset->MarkDirty();
}
// MeasureProcessCPUTime counts the CPU time of all threads in the process, so work that a driver
// does in threads of its own is included.
BENCHMARK_CAPTURE(DrawIsle, best, 0, true)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(DrawIsle, best_plain, 0, false)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(DrawIsle, lowest, 3, true)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(DrawIsle, lowest_plain, 3, false)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}    // namespace
}    // namespace client
