// Compares 200 effects of 100 particles, whose colour and size change over their life, with the simplest code that does the same.
#include <benchmark/benchmark.h>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/particles/DescribeParticles.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/ParticleSystemRenderer.h"

namespace engine {
namespace {

constexpr int systemCount = 200, particleCount = 100;
constexpr float life = 2, step = 1 / 60.0f;
const Gradient colors{{{0, {1, 0.9f, 0.5f, 1}}, {0.5f, {1, 0.4f, 0.1f, 1}}, {1, {0.3f, 0.3f, 0.3f, 1}}},
                      {{0, 0}, {0.2f, 1}, {1, 0}}};
const Curve sizes{{{0, 0.2f, 0, 2}, {0.4f, 1, 0, 0}, {1, 0.5f, -1, 0}}};

Vector3 PlaceOf(int system) { return {(system % 20 - 9.5f) * 1.5f, (system / 20 - 4.5f) * 1.5f, 20}; }

struct World {
    explicit World(bool isSilent) {
        DescribeObjects();
        DescribeGraphics();
        DescribeParticles();
        Graphics::Initialize({.width = 640, .height = 360, .isHeadless = true, .isSilent = isSilent});
        Clock::SetStep(step);
        camera = SceneObject::Create("Camera").AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
        paint = Material::Create(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/Particle.shader")));
    }
    ~World() {
        Scene::Clear();
        Graphics::ShutDown();
        Clock::SetStep(0);
    }

    void AddSystems() {
        for (int i = 0; i < systemCount; ++i) {
            SceneObject& object = SceneObject::Create("Effect");
            object.GetTransform().SetPosition(PlaceOf(i));
            object.AddComponent<ParticleSystemRenderer>()->SetMaterial(paint);
            ParticleSystem& system = *object.AddComponent<ParticleSystem>();
            system.rate = particleCount / life;
            system.life = {life, life};
            system.speed = {0.3f, 0.6f};
            system.size = {0.2f, 0.4f};
            system.colorOverLife = colors;
            system.sizeOverLife = sizes;
            systems.push_back(&system);
        }
        for (float time = 0; time < life * 1.5f; time += step) RunFrame();
    }

    void RunFrame() {
        Clock::BeginFrame();
        FrameCalls::RunLateFrame();
        Graphics::Render();
    }

    Camera* camera = nullptr;
    Ref<Material> paint;
    std::vector<ParticleSystem*> systems;
};

void WithoutGpu(benchmark::State& bench, bool isCulled) {
    World world(true);
    world.AddSystems();
    if (isCulled) world.camera->GetTransform().SetForward(-forward);
    for (int i = 0; i < 3; ++i) world.RunFrame();
    for (auto _ : bench) world.RunFrame();
}
BENCHMARK_CAPTURE(WithoutGpu, seen, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(WithoutGpu, culled, true)->Unit(benchmark::kMicrosecond);

void PlainLoop(benchmark::State& bench) {
    struct Particle {
        Vector3 position, velocity;
        float age, size;
    };
    std::vector<Particle> particles;
    for (int i = 0; i < systemCount * particleCount; ++i)
        particles.push_back({PlaceOf(i / particleCount),
                             {Random::Between(-0.2f, 0.2f), Random::Between(-0.2f, 0.2f), 0.5f},
                             Random::Between(0, life),
                             Random::Between(0.2f, 0.4f)});
    std::vector<Vector3> corners(particles.size() * 4);
    std::vector<Vector2> uvs(corners.size());
    std::vector<Color32> tints(corners.size());
    for (auto _ : bench) {
        std::size_t corner = 0;
        for (Particle& particle : particles) {
            particle.age += step;
            particle.position += particle.velocity * step;
            if (particle.age >= life) {
                particle.position -= particle.velocity * life;
                particle.age -= life;
            }
            const float part = particle.age / life, half = particle.size * sizes.At(part) * 0.5f;
            const Color32 color = colors.At(part);
            for (const Vector2& side : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
                corners[corner] = particle.position + right * (half * (side.x * 2 - 1)) + up * (half * (side.y * 2 - 1));
                uvs[corner] = side;
                tints[corner++] = color;
            }
        }
        benchmark::DoNotOptimize(corners.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(PlainLoop)->Unit(benchmark::kMicrosecond);

void WithGl(benchmark::State& bench) {
    World world(false);
    world.AddSystems();
    for (auto _ : bench) {
        world.RunFrame();
        glFinish();
    }
}
BENCHMARK(WithGl)->UseRealTime()->Unit(benchmark::kMicrosecond);

/// Draws the same squares in one draw call, from a mesh that is written only once.
void BareDraw(benchmark::State& bench) {
    World world(false);
    world.AddSystems();
    const Ref<Mesh> mesh = MakeAsset<Mesh>();
    std::vector<std::uint32_t> indices;
    for (const ParticleSystem* system : world.systems) {
        for (const ParticleSystem::Particle& particle : system->GetParticles()) {
            const Vector3 middle = system->GetTransform().TransformPoint(particle.position);
            const float half = particle.size * sizes.At(particle.part) * 0.5f;
            const auto first = static_cast<std::uint32_t>(mesh->positions.size());
            for (const Vector2& side : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
                mesh->positions.push_back(middle + right * (half * (side.x * 2 - 1)) + up * (half * (side.y * 2 - 1)));
                mesh->uvs[0].push_back(side);
                mesh->colors.push_back(colors.At(particle.part));
            }
            for (const std::uint32_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(first + corner);
        }
        Destroy(&system->owner);
    }
    FinishDestroys();
    mesh->SetIndices(indices);
    mesh->MarkChanged();
    SceneObject& object = SceneObject::Create("Squares");
    object.AddComponent<MeshFilter>()->mesh = mesh;
    object.AddComponent<MeshRenderer>()->SetMaterial(world.paint);
    Graphics::Render();    // leaves the program, mesh and target bound for the loop below
    for (auto _ : bench) {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(indices.size()), GL_UNSIGNED_INT, nullptr);
        glFinish();
    }
}
BENCHMARK(BareDraw)->UseRealTime()->Unit(benchmark::kMicrosecond);

}    // namespace
}    // namespace engine
