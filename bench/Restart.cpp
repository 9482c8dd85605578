// The sample game starts over: from the isle until the login screen stands again. The time in which the client only waits for
// the server does not count.
#include <benchmark/benchmark.h>

#include <chrono>
#include <optional>
#include <thread>

#include "GameBuilder.h"
#include "core/GameRoot.h"
#include "core/native/LocalPhone.h"
#include "engine/app/Application.h"
#include "engine/base/MemoryUse.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/SettingFile.h"
#include "engine/object/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/web/Web.h"
#include "script/DescribeAll.h"
#include "tools/server/ServerProcess.h"

namespace client {
namespace {

/// A part of an open screen; null while it is hidden.
SceneObject* FindShown(const std::string& path) {
    SceneObject* object = Scene::Find("GameRoot/UILayer/" + path);
    return object && object->IsActive() ? object : nullptr;
}

/// The client on the sample game, with its server in a process of its own.
class Game {
public:
    Game() {
        MemoryUse::KeepFreedMemory();
        DescribeAll();
        builder::GameBuilder(Path(SOURCE_DIR) / "sample").Build(server.folder);
        SettingFile::Set({{"queryUrl", Format("http://127.0.0.1:{0}/query", server.port)}, {"platType", "Android"}});
        DeviceFacts::Get().packagePath = (server.folder / "app").string();
        Options options;
        options.isHeadless = true;
        options.step = 1.0 / 60;
        options.data = server.folder / "data";
        // Small, or the figure would tell how fast the machine fills pixels in software.
        application.emplace(options, Application::Look{.title = "restart", .width = 72, .height = 128});
        if (!application->IsOpen()) throw std::runtime_error("There is no way to draw");
        UseLocalPhone();
        GameRoot::Launch();
        RunUntil([] { return FindShown("login"); });
    }

    void RunFrame() { application->RunFrame(); }

    /// Gives the number of frames. `bench` stops its clock while a request is under way.
    int RunUntil(const std::function<bool()>& condition, benchmark::State* bench = nullptr) {
        int frames = 0;
        for (; !condition(); ++frames) {
            if (frames > 5000) throw std::runtime_error("The game does not get on");
            RunFrame();
            if (bench && Web::CountOpen() == 0) continue;
            if (bench) bench->PauseTiming();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            if (bench) bench->ResumeTiming();
        }
        return frames;
    }

    void EnterIsle() {
        FindShown("login/Panel/Name")->GetComponent<InputField>()->SetText("Ann");
        FindShown("login/Panel/Enter")->GetComponent<Button>()->onClick.Invoke();
        RunUntil([] { return FindShown("isle") && !FindShown("login"); });
        int frames = 0;
        RunUntil([&] { return ++frames > 30 && Web::CountOpen() == 0; });    // for the map and the people
    }

    int Restart(benchmark::State* bench = nullptr) {
        const Ref<GameRoot> old = GameRoot::Instance();
        old->Restart();
        return RunUntil([&] { return !old && FindShown("login"); }, bench);
    }

private:
    ServerProcess server;
    std::optional<Application> application;
};

void RestartFromTheIsle(benchmark::State& bench, Game& game) {
    int frames = 0;
    for (auto _ : bench) {
        bench.PauseTiming();
        game.EnterIsle();
        bench.ResumeTiming();
        frames += game.Restart(&bench);
    }
    bench.SetLabel(std::to_string(frames / bench.iterations()) + " frames");
}

void FrameOfTheLoginScreen(benchmark::State& bench, Game& game) {
    for (auto _ : bench) game.RunFrame();
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game;
    game.EnterIsle();    // from now on all files are on the disk
    game.Restart();
    benchmark::RegisterBenchmark("RestartFromTheIsle", RestartFromTheIsle, std::ref(game))
        ->Iterations(5)
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime();
    benchmark::RegisterBenchmark("FrameOfTheLoginScreen", FrameOfTheLoginScreen, std::ref(game))
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime();
    benchmark::RunSpecifiedBenchmarks();
}
