// The time from the start of a process to its first picture, and the memory used, compared with a minimal program that shows one
// triangle. Each measurement starts a new process.
#include <SDL2/SDL.h>
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <string>

#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/MeshRenderer.h"
#include "engine/graphics/device/gl/Gl.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

// Starts the program itself again as a child process and times it from spawn to exit. Called with
// the mode bare or engine, main shows one picture and leaves; otherwise it registers RunProcess
// for both modes. RunProcess also takes the child's peak memory from the system. The mode names in
// main's checks and in its registrations must agree, or a child would run the benchmarks itself
// and start more processes.
extern char** environ;

namespace engine {
namespace {

// Needs no vertex buffer: the IDs 0, 1 and 2 give the corners (-1, 0), (0, 1) and (1, 0).
constexpr const char* vertexCode = "#version 310 es\nvoid main() { gl_Position = vec4(gl_VertexID - 1, gl_VertexID & 1, 0, 1); }";
constexpr const char* fragmentCode = "#version 310 es\nprecision highp float;\nout vec4 color;\nvoid main() { color = vec4(1); }";

void ShowBareTriangle() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_Init(SDL_INIT_VIDEO);
    // These attributes apply only to windows and contexts created after them; the shaders need
    // version 3.1 for their #version 310 es.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 1280, 720, SDL_WINDOW_OPENGL);
    SDL_GL_CreateContext(window);
    const GLuint program = glCreateProgram();
    for (const auto& [stage, code] : {std::pair(GL_VERTEX_SHADER, vertexCode), std::pair(GL_FRAGMENT_SHADER, fragmentCode)}) {
        const GLuint shader = glCreateShader(stage);
        glShaderSource(shader, 1, &code, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
    }
    glLinkProgram(program);
    glUseProgram(program);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    SDL_GL_SwapWindow(window);
    // The process must not end before the picture is drawn, as its exit ends the measured time.
    glFinish();
}

void ShowEngineFrame() {
    DescribeObjects();
    DescribeGraphics();
    Graphics::Initialize({.width = 1280, .height = 720, .isHeadless = true});
    SceneObject::Create("Camera").AddComponent<Camera>();
    SceneObject& cube = SceneObject::Create("Cube");
    cube.AddComponent<MeshFilter>()->mesh = Mesh::Cube();
    cube.AddComponent<MeshRenderer>()->SetMaterial(
        Material::Create(Shader::Create(*ReadFile(Path(SOURCE_DIR) / "shaders/Lit.shader"))));
    cube.GetTransform().SetPosition({0, 0, 5});
    Clock::BeginFrame();
    Graphics::Render();
    Graphics::Present();
    glFinish();
}

void RunProcess(benchmark::State& bench, const char* mode) {
    std::string program = "/proc/self/exe", argument = mode;
    // posix_spawn expects a list that ends in null; the mode arrives in main as arguments[1].
    char* arguments[] = {program.data(), argument.data(), nullptr};
    long memory = 0;
    for (auto _ : bench) {
        pid_t child = 0;
        int status = 0;
        rusage usage{};
        posix_spawn(&child, program.c_str(), nullptr, nullptr, arguments, environ);
        // Status 0 means a normal exit with code 0, so a crash counts as a failure too.
        if (wait4(child, &status, 0, &usage) < 0 || status != 0) bench.SkipWithError("the program failed");
        memory = usage.ru_maxrss;
    }
    // Linux gives ru_maxrss in KiB, so 51200 becomes 50 MiB; the value is that of the last round.
    bench.counters["MiB"] = static_cast<double>(memory) / 1024;
}

}    // namespace
}    // namespace engine

int main(int count, char** arguments) {
    const std::string mode = count > 1 ? arguments[1] : "";
    if (mode == "bare") engine::ShowBareTriangle();
    if (mode == "engine") engine::ShowEngineFrame();
    if (mode == "bare" || mode == "engine") _exit(0);    // skips the shutdown, which is not measured
    benchmark::Initialize(&count, arguments);
    // The work is done in the child, which the CPU time of this process leaves out.
    benchmark::RegisterBenchmark("BareTriangle", engine::RunProcess, "bare")->Unit(benchmark::kMillisecond)->UseRealTime();
    benchmark::RegisterBenchmark("FirstFrame", engine::RunProcess, "engine")->Unit(benchmark::kMillisecond)->UseRealTime();
    benchmark::RunSpecifiedBenchmarks();
}
