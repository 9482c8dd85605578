#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <functional>
#include <optional>
#include <thread>

#include "GameBuilder.h"
#include "core/native/LocalPhone.h"
#include "engine/app/Application.h"
#include "engine/base/MemoryUse.h"
#include "engine/bridge/DeviceFacts.h"
#include "engine/bridge/SettingFile.h"
#include "engine/object/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/web/Web.h"
#include "root/GameRoot.h"
#include "script/DescribeAll.h"
#include "tools/server/ServerProcess.h"

namespace client {

/// A part of a screen by its path; null while it is hidden.
inline SceneObject* FindShown(const std::string& path) {
    SceneObject* object = Scene::Find("GameRoot/UILayer/" + path);
    return object && object->IsActive() ? object : nullptr;
}

/// Runs the client with the sample game for a new player. The server runs in a separate process.
class Game {
public:
    /// Each frame takes `step` seconds of game time; 0 uses real time. A silent game makes no calls to the GPU.
    Game(int width, int height, double step, bool isSilent = false) {
        MemoryUse::KeepFreedMemory();
        DescribeAll();
        builder::GameBuilder(Path(SOURCE_DIR) / "sample").Build(server.folder);
        SettingFile::Set({{"queryUrl", Format("http://127.0.0.1:{0}/query", server.port)}, {"platType", "Android"}});
        DeviceFacts::Get().packagePath = (server.folder / "app").string();
        Options options;
        options.isHeadless = true;
        options.step = step;
        options.data = server.folder / "data";
        application.emplace(options, Application::Look{.title = "bench", .width = width, .height = height, .isSilent = isSilent});
        if (!application->IsOpen()) throw std::runtime_error("There is no way to draw");
        UseLocalPhone();
        GameRoot::Launch();
        RunUntil([] { return FindShown("login"); });
    }

    void RunFrame() {
        const std::clock_t start = std::clock();
        application->RunFrame();
        slowestFrame = std::max(slowestFrame, static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
    }
    /// The slowest frame so far, in seconds of processor time of all threads.
    double GetSlowestFrame() const { return slowestFrame; }
    int GetGamePort() const { return server.gamePort; }

    /// Returns the number of frames. The clock of `bench` is stopped while a request is open.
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
        RunUntil([&] { return ++frames > 30 && Web::CountOpen() == 0; });    // until the map and the people are loaded
    }

    int Restart(benchmark::State* bench = nullptr) {
        const Ref<GameRoot> old = GameRoot::Instance();
        old->Restart();
        return RunUntil([&] { return !old && FindShown("login"); }, bench);
    }

private:
    ServerProcess server;
    std::optional<Application> application;
    double slowestFrame = 0;
};

}    // namespace client
