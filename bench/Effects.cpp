// What effects cost a frame, when there are many: the walk that asks them for their quality and the pass over their boxes.
#include <benchmark/benchmark.h>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/Effects.h"
#include "render/optimize/SRPEffect.h"
#include "render/pipeline/PipelineContext.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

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
    context.SetCamera(*SceneObject::Create("Camera").AddComponent<Camera>());
    context.isMainCamera = true;
    const auto run = [&] {
        context.calcedFlag = CameraCalcedFlag::None;
        Effects::Instance().Execute(ProcessStep::CameraRenderBegin, context);
        WebGLBoundsCullings::Instance().Execute(ProcessStep::CamerRenderEnd, context);
    };
    while (WebGLBoundsCullings::Instance().GetUsedSlotCount() < count) run();
    for (int i = 0; i < count / 50; ++i) run();
    for (auto _ : bench) run();
    Scene::Clear();
    RenderPipelineAsset::SetActive(nullptr);
    SRPEngine::DisposeEngine();
    Graphics::ShutDown();
}
BENCHMARK(WalkAndBoundsPass)->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
