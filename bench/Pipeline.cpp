// Compares the client's render pipeline with the engine's plain one, on a scene of many moving cubes with lights. Measures the main
// thread; the wait for the GPU is not included.
#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Light.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "render/settings/QevRenderPipelineAsset.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

enum class Drawing { Plain, Client, WithLamps, WithShadows };

void DrawCubes(benchmark::State& bench, Drawing drawing) {
    DescribeAll();
    Graphics::Initialize({.width = 64, .height = 64, .isHeadless = true});
    SRPEngine::StartUpEngine();
    const Ref<QevRenderPipelineAsset> asset = MakeAsset<QevRenderPipelineAsset>();
    asset->shadow.isSupportShadow = drawing == Drawing::WithShadows;
    asset->shadow.shadowDistance = 150;
    if (drawing != Drawing::Plain) RenderPipelineAsset::SetActive(asset);

    SceneObject& camera = SceneObject::Create("Camera");
    camera.tag = "MainCamera";
    camera.AddComponent<Camera>()->clearMode = CameraClear::Color;
    SceneObject::Create("Sun").AddComponent<Light>()->shadows = ShadowMode::Hard;
    for (int i = 0; i < 8 && drawing == Drawing::WithLamps; ++i) {
        SceneObject& lamp = SceneObject::Create("Lamp");
        lamp.GetTransform().SetPosition({i * 10 - 35, 0, 95});
        lamp.AddComponent<Light>()->type = LightType::Point;
    }
    const Ref<Material> material = Material::Create(Shader::Create(ReadFile(SOURCE_DIR "/shaders/Lit.shader").value()));
    std::vector<Transform*> cubes;
    for (int i = 0; i < bench.range(0); ++i) {
        SceneObject& cube = SceneObject::Create("Cube");
        cube.AddComponent<MeshFilter>()->mesh = Mesh::Cube();
        MeshRenderer& renderer = *cube.AddComponent<MeshRenderer>();
        renderer.SetMaterial(material);
        renderer.renderingLayers |= static_cast<std::uint32_t>(RenderingLayerMask::ShadowCaster);
        cubes.push_back(&cube.GetTransform());
    }

    int frame = 0;
    const auto run = [&] {
        Clock::BeginFrame();
        const float sway = std::sin(static_cast<float>(++frame) * 0.1f);
        for (int i = 0; i < static_cast<int>(cubes.size()); ++i)
            cubes[i]->SetLocalPosition({i % 100 - 50 + sway, i / 100 - 50, 100});
        Graphics::Render();
    };
    run();
    for (auto _ : bench) {
        run();
        bench.PauseTiming();
        glFinish();
        bench.ResumeTiming();
    }
    if (Graphics::GetFigures().instances < bench.range(0)) bench.SkipWithError("cubes are missing");
    RenderPipelineAsset::SetActive(nullptr);
    SRPEngine::DisposeEngine();
    Scene::Clear();
    Graphics::ShutDown();
}
BENCHMARK_CAPTURE(DrawCubes, plain, Drawing::Plain)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawCubes, client, Drawing::Client)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawCubes, lamps, Drawing::WithLamps)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawCubes, shadows, Drawing::WithShadows)->Arg(10000)->Unit(benchmark::kMillisecond);

}    // namespace
}    // namespace client
