// Compares many moving cubes, each a separate object, with the simplest OpenGL ES code that draws the same. Measures the main
// thread; the wait for the GPU is not included.
#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"

namespace engine {
namespace {

// Times whole frames of a scene full of cubes in several setups: separate, instanced, moved by a
// script, out of view and without the GPU. World holds the engine, one camera and the cubes, and
// RunFrame moves each cube and renders. A frame run before a loop keeps the cost of first use out
// of the timing, and BareLoop also draws with the GL state that this frame leaves behind. Checks
// on the frame's figures turn missing or unwanted draws into errors.
constexpr const char* shaderText = R"({"name": "Cube", "passes": [{"name": "Forward", "tag": "Forward"}]}
---
interpolated vec3 normal;
#ifdef VERTEX
void main() { normal = DirectionToWorld(vertexNormal); gl_Position = LocalToClip(vertexPosition); }
#else
void main() { fragmentColor = vec4(vec3(0.3 + 0.7 * max(0.0, dot(normal, vec3(0.5, 0.7, -0.5)))), 1.0); }
#endif
)";

// Fills layers of 100 x 100 cubes and sways x by up to 1. Cube 12345 in frame 0 gets x = 45 - 50 =
// -5, y = 23 - 50 = -27 and z = 100 + 1 = 101. moveScript repeats this formula, so change both
// together.
Vector3 PlaceOf(int cube, int frame) {
    return {cube % 100 - 50 + std::sin(frame * 0.1f), cube / 100 % 100 - 50, 100 + cube / 10000};
}

// Moves the cubes to the same places as the C++ code.
constexpr const char* moveScript = R"(
function Move(frame)
    for i, transform in ipairs(cubes) do
        local cube = i - 1
        transform.localPosition =
            Vector3(cube % 100 - 50 + math.sin(frame * 0.1), math.floor(cube / 100) % 100 - 50, 100 + math.floor(cube / 10000))
    end
end
)";

struct World {
    explicit World(bool isSilent = false) {
        DescribeObjects();
        DescribeGraphics();
        Graphics::Initialize({.width = 64, .height = 64, .isHeadless = true, .isSilent = isSilent});
        Camera* camera = SceneObject::Create("Camera").AddComponent<Camera>();
        camera->clearMode = CameraClear::Color;
    }
    ~World() {
        // Objects go first, while the graphics that their meshes and materials use still run.
        Scene::Clear();
        Graphics::ShutDown();
    }

    void AddCubes(int count, bool areInstanced = false) {
        const Ref<Material> material = Material::Create(Shader::Create(shaderText));
        material->isInstanced = areInstanced;
        for (int i = 0; i < count; ++i) {
            SceneObject& cube = SceneObject::Create("Cube");
            cube.AddComponent<MeshFilter>()->mesh = Mesh::Cube();
            cube.AddComponent<MeshRenderer>()->SetMaterial(material);
            cubes.push_back(&cube.GetTransform());
        }
    }

    // The index in cubes is the number given to PlaceOf. The counter is raised first, so the first
    // picture is frame 1.
    void RunFrame(Vector3 offset = {}) {
        Clock::BeginFrame();
        ++frame;
        for (int i = 0; i < static_cast<int>(cubes.size()); ++i) cubes[i]->SetLocalPosition(PlaceOf(i, frame) + offset);
        Graphics::Render();
    }

    // Owned by the scene; valid until Scene::Clear in the destructor.
    std::vector<Transform*> cubes;
    int frame = 0;
};

/// The reference: draws the same picture with one loop over the cubes.
void BareLoop(benchmark::State& bench) {
    World world;
    world.AddCubes(1);
    world.RunFrame();    // leaves the program, mesh and target bound for the loop below
    GLint program = 0;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program);
    // GL ignores a uniform at place -1 without an error, so the name must match the one in the
    // engine's program, or the cubes would not move.
    const GLint matrixPlace = glGetUniformLocation(program, "_ObjectToWorld");
    const int count = static_cast<int>(bench.range(0));
    std::vector<Matrix4> matrices(count, Matrix4(1.0f));
    int frame = 0;
    for (auto _ : bench) {
        ++frame;
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (int i = 0; i < count; ++i) {
            // Column 3 holds the translation; the rest stays the identity matrix.
            matrices[i][3] = Vector4(PlaceOf(i, frame), 1);
            glUniformMatrix4fv(matrixPlace, 1, GL_FALSE, &matrices[i][0].x);
            // 36 indices are 12 triangles of 3 corners; the null pointer is an offset of 0 into
            // the bound index buffer.
            glDrawElements(GL_TRIANGLES, 36, GL_UNSIGNED_SHORT, nullptr);
        }
        bench.PauseTiming();
        // Lets each round start with an idle GPU; otherwise queued frames could pile up and stall
        // a measured call.
        glFinish();
        bench.ResumeTiming();
    }
}
BENCHMARK(BareLoop)->Arg(10000)->Arg(20000)->Unit(benchmark::kMillisecond);

void DrawCubes(benchmark::State& bench, bool areInstanced) {
    World world;
    world.AddCubes(static_cast<int>(bench.range(0)), areInstanced);
    world.RunFrame();
    for (auto _ : bench) {
        world.RunFrame();
        bench.PauseTiming();
        glFinish();
        bench.ResumeTiming();
    }
    if (Graphics::GetFigures().instances < bench.range(0)) bench.SkipWithError("cubes are missing");
}
BENCHMARK_CAPTURE(DrawCubes, single, false)->Arg(10000)->Arg(20000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawCubes, instanced, true)->Arg(10000)->Unit(benchmark::kMillisecond);

void CubesMovedByScript(benchmark::State& bench) {
    World world;
    world.AddCubes(static_cast<int>(bench.range(0)));
    world.RunFrame();
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    lua::Modules(state).AddClass<Vector3>();
    // Lua counts the list from 1, which is why the script subtracts 1 to get the cube's number.
    state.SetGlobal("cubes", world.cubes);
    state.Run(moveScript, "move");
    const lua::Function move = state.GetFunction("Move");
    for (auto _ : bench) {
        Clock::BeginFrame();
        // Takes the place of RunFrame, which would move the cubes from C++ as well. The counter
        // goes on from 1, so the first measured frame is 2.
        move.Call(++world.frame);
        Graphics::Render();
        bench.PauseTiming();
        glFinish();
        bench.ResumeTiming();
    }
    if (Graphics::GetFigures().instances < bench.range(0)) bench.SkipWithError("cubes are missing");
}
BENCHMARK(CubesMovedByScript)->Arg(10000)->Unit(benchmark::kMillisecond);

void CubesOutOfView(benchmark::State& bench) {
    World world;
    world.AddCubes(static_cast<int>(bench.range(0)));
    // Puts the cubes at z = 100 - 500 = -400, behind the camera. The loop leaves them there, so it
    // times frames without any movement.
    world.RunFrame({0, 0, -500});
    for (auto _ : bench) {
        Clock::BeginFrame();
        Graphics::Render();
    }
    if (Graphics::GetFigures().draws > 0) bench.SkipWithError("cubes are seen");
}
BENCHMARK(CubesOutOfView)->Arg(10000)->Unit(benchmark::kMillisecond);

void CubesWithoutGpu(benchmark::State& bench) {
    World world(true);
    world.AddCubes(static_cast<int>(bench.range(0)));
    for (auto _ : bench) world.RunFrame();
}
BENCHMARK(CubesWithoutGpu)->Arg(10000)->Arg(20000)->Unit(benchmark::kMillisecond);

}    // namespace
}    // namespace engine
