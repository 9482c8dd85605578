// Compares cubes in instanced batches with as many renderers, and mesh particles with a loop that moves as many quads and sets
// their colours.
#include <benchmark/benchmark.h>

#include <cmath>

#include "assets/pools/materials/MaterialPropertyBlocks.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Light.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "render/kernel/SRPEngine.h"
#include "render/optimize/RendererVisibles.h"
#include "render/optimize/instancing/GPUInstances.h"
#include "render/optimize/particles/MeshParticleRenderer.h"
#include "render/settings/QevRenderPipelineAsset.h"
#include "script/DescribeAll.h"

namespace client {
namespace {

// Sets two ways of drawing or moving many things against each other in the client's pipeline.
// DrawCubes puts the same grid of cubes into GPUInstances or into separate renderers and times
// whole frames. PlayMeshParticles and MoveQuads give their quads the same rise and colour change
// and time only the updates, without rendering in the loop. Each benchmark builds its own World
// and takes it down at the end, as they run one after another in one process.
constexpr int cubeCount = 10000, batchCount = 10, particleCount = 2000;

/// Sets up the client's pipeline, with a camera that sees a hundred units in each direction.
class World {
public:
    explicit World(bool isSilent) {
        DescribeAll();
        Graphics::Initialize({.width = 64, .height = 64, .isHeadless = true, .isSilent = isSilent});
        SRPEngine::StartUpEngine();
        RenderPipelineAsset::SetActive(MakeAsset<QevRenderPipelineAsset>());
        SceneObject& camera = SceneObject::Create("Camera");
        camera.tag = "MainCamera";
        camera.AddComponent<Camera>()->clearMode = CameraClear::Color;
        SceneObject::Create("Sun").AddComponent<Light>();
    }
    // Takes things down from the pipeline to the graphics. The last two calls are static: what
    // they handle does not end with a World and could otherwise reach the next benchmark.
    ~World() {
        RenderPipelineAsset::SetActive(nullptr);
        SRPEngine::DisposeEngine();
        Scene::Clear();
        Graphics::ShutDown();
        MaterialPropertyBlocks::OnGameStop();
        RendererVisibles::OnGameStop();
    }
    static Ref<Material> MaterialOf(const char* shader) {
        return Material::Create(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders" / shader).value()));
    }
    static MeshRenderer& Add(const Ref<Mesh>& mesh, const Ref<Material>& material, int place) {
        SceneObject& object = SceneObject::Create("Copy");
        object.AddComponent<MeshFilter>()->mesh = mesh;
        MeshRenderer& renderer = *object.AddComponent<MeshRenderer>();
        renderer.SetMaterial(material);
        object.GetTransform().SetLocalPosition(PlaceOf(place));
        return renderer;
    }
    // Fills a grid of 100 x 100: place 1234 gives x = 34 - 50 = -16 and, as integer division picks
    // the row, y = 12 - 50 = -38.
    static Vector3 PlaceOf(int place) { return {place % 100 - 50, place / 100 - 50, 100}; }
};

void DrawCubes(benchmark::State& bench, bool isInBatches, bool isSilent) {
    const World world(isSilent);
    const Ref<Material> material = World::MaterialOf("Lit.shader");
    std::vector<int> keys;
    for (int batch = 0; batch < batchCount; ++batch) {
        std::vector<Matrix4> places;
        // The end of one batch is the same expression as the start of the next, so no cube is lost
        // or doubled; batch 3 covers 3000 to 3999.
        for (int i = batch * cubeCount / batchCount; i < (batch + 1) * cubeCount / batchCount; ++i) {
            if (isInBatches)
                places.push_back(Pose(World::PlaceOf(i), noRotation, Vector3(1)));
            else
                World::Add(Mesh::Cube(), material, i);
        }
        if (isInBatches) keys.push_back(GPUInstances::Instance().AddInstancing(Mesh::Cube(), material, places, false, -1, {}));
    }
    const auto run = [&] {
        Clock::BeginFrame();
        Graphics::Render();
        // Within the timed call, so frames that use GL include the wait for the GPU.
        if (!isSilent) glFinish();
    };
    run();
    for (auto _ : bench) run();
    // Both ways must reach the same number: 10 batches have to count as 10 * 1000 instances, not
    // as 10 draws.
    if (Graphics::GetFigures().instances < cubeCount) bench.SkipWithError("cubes are missing");
    // GPUInstances is shared by the whole process and outlives this world, so the batches are
    // removed by their keys.
    for (const int key : keys) GPUInstances::Instance().RemoveInstancing(key);
}
BENCHMARK_CAPTURE(DrawCubes, batches, true, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawCubes, renderers, false, true)->Unit(benchmark::kMillisecond);
// Counts the processor time of all threads, including those that a GL driver may start in this
// process.
BENCHMARK_CAPTURE(DrawCubes, batches_gl, true, false)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(DrawCubes, renderers_gl, false, false)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

constexpr float frameSeconds = 1 / 50.0f;    // so that the particles move in every frame

void PlayMeshParticles(benchmark::State& bench) {
    const World world(true);
    const Ref<Material> material = World::MaterialOf("MeshParticle.shader");
    std::vector<MeshParticleRenderer*> particles;
    for (int i = 0; i < particleCount; ++i) {
        MeshParticleRenderer& particle = *World::Add(Mesh::Quad(), material, i).owner.AddComponent<MeshParticleRenderer>();
        particle.isLoop = particle.isLocal = true;
        particle.startLocalPos = World::PlaceOf(i);
        // At 1/50 s per update one pass takes 100 updates, a progress of 0.01 each, the same as in
        // MoveQuads.
        particle.duration = 2;
        particle.moveParticles = {.enable = true, .curveY = Curve::Line(0, 0, 1, 1), .curveDisScale = Vector3(1)};
        particle.vertColor.gradient = {.colors = {{0, white}, {1, {1, 0, 0, 1}}}, .alphas = {}};
        particles.push_back(&particle);
    }
    Clock::SetStep(frameSeconds);
    Graphics::Render();
    for (auto _ : bench) {
        // Called directly, so the loop times the particles' own work and no rendering.
        for (MeshParticleRenderer* particle : particles) particle->UpdateParticle(frameSeconds);
        MaterialPropertyBlocks::OnPipelineMonitorRenderBegin();
    }
    // The clock's step is static and would otherwise carry over into later benchmarks.
    Clock::SetStep(0);
}
BENCHMARK(PlayMeshParticles)->Unit(benchmark::kMicrosecond);

void MoveQuads(benchmark::State& bench) {
    const World world(true);
    const Ref<Material> material = World::MaterialOf("MeshParticle.shader");
    std::vector<MeshRenderer*> quads;
    for (int i = 0; i < particleCount; ++i) quads.push_back(&World::Add(Mesh::Quad(), material, i));
    const Curve height = Curve::Line(0, 0, 1, 1);
    const Gradient color{.colors = {{0, white}, {1, {1, 0, 0, 1}}}, .alphas = {}};
    // One block serves all the quads; its colour is set again before each use.
    PropertyBlock block;
    float progress = 0;
    for (auto _ : bench) {
        // After about 100 rounds progress reaches 1 and starts again near 0.
        progress = std::fmod(progress + frameSeconds / 2, 1.0f);
        for (int i = 0; i < particleCount; ++i) {
            Transform& place = quads[i]->GetTransform();
            place.SetLocalPosition(World::PlaceOf(i) + Vector3(0, height.At(progress), 0));
            // Rotation and scale get the same values each time and are written all the same, so
            // the loop pays for all three setters.
            place.SetLocalEuler({});
            place.SetLocalScale(Vector3(1));
            block.SetColor("_VertColor", color.At(progress));
            quads[i]->SetPropertyBlock(&block);
        }
    }
}
BENCHMARK(MoveQuads)->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace client
