// The cost of many effects in a frame: updating their quality and culling their bounds.
#include <benchmark/benchmark.h>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/Effects.h"
#include "render/optimize/SRPEffect.h"
#include "render/pipeline/PipelineContext.h"
#include "script/DescribeAll.h"
#include "support/Records.h"

namespace client {
namespace {

/// The first argument is the number of effects. The second is the number of plain records, each as large as an effect.
void WalkAndBoundsPass(benchmark::State& bench) {
    DescribeAll();
    Graphics::Initialize({.width = 64, .height = 64, .isHeadless = true, .isSilent = true});
    SRPEngine::StartUpEngine();
    const Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
    RenderPipelineAsset::SetActive(asset);
    asset->modulesSetting->effect.useCulling = asset->modulesSetting->effect.useQualityLod = true;
    const int count = static_cast<int>(bench.range(0));
    for (int i = 0; i < count; ++i) {
        SceneObject& root = SceneObject::Create("Effect");
        root.SetActive(false);
        root.GetTransform().SetPosition({i % 100 - 50, i / 100, 50});
        root.AddComponent<SRPEffect>()->cullingRendererList = {{root.AddComponent<MeshRenderer>(), 1}};
        root.SetActive(true);
    }
    PipelineContext context;
    asset->GetSetting(context);
    SceneObject& eye = SceneObject::Create("Camera");
    eye.tag = "MainCamera";    // other cameras cull no effects
    context.SetCamera(*eye.AddComponent<Camera>());
    const auto run = [&] {
        context.calcedFlag = CameraCalcedFlag::None;
        Effects::Instance().Execute(ProcessStep::CameraRenderBegin, context);
        WebGLBoundsCullings::Instance().Execute(ProcessStep::CamerRenderEnd, context);
    };
    while (WebGLBoundsCullings::Instance().GetUsedSlotCount() < count) run();
    for (int i = 0; i < count / 50; ++i) run();
    Records others(bench.range(1), sizeof(SRPEffect) + sizeof(Transform));
    constexpr int costOfOne = 6;    // an idle effect's share of the budget for updates
    for (auto _ : bench) {
        run();
        others.Visit(asset->modulesSetting->effect.budgetPerFrame / costOfOne);
    }
    Scene::Clear();
    RenderPipelineAsset::SetActive(nullptr);
    SRPEngine::DisposeEngine();
    Graphics::ShutDown();
}
BENCHMARK(WalkAndBoundsPass)->Args({2000, 18000})->Args({20000, 0})->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
