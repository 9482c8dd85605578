#include <SDL2/SDL.h>

#include "core/GameRoot.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "run/GameFixture.h"
#include "tools/server/Player.h"
#include "tools/server/ServerProcess.h"

namespace client {
namespace {

using server::Message;
using testing::HasSubstr;

/// The sample as players get it, with its game server.
class SampleTest : public GameFixture {
protected:
    void Play(int gamePort) {
        Answer(gamePort);
        Start(*ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua"));
    }
    void Answer(int gamePort, std::map<std::string, std::string> others = {}) {
        others["/query"] = R"({"param_list": {"update_url": ")" + ServerUrl() +
                           R"(", "server_list": [{"host": "127.0.0.1", "port": )" + std::to_string(gamePort) + "}]}}";
        SetAnswers(others);
    }

    /// A part of an open screen, "login/Panel/Enter"; null while it is hidden.
    static SceneObject* Find(const std::string& path) {
        SceneObject* object = Scene::Find("GameRoot/UILayer/" + path);
        return object && object->IsActive() ? object : nullptr;
    }
    static std::string TextOf(const std::string& path) {
        SceneObject* object = Find(path);
        return object ? object->GetComponent<Text>()->GetText() : "";
    }
    bool WaitFor(const std::string& path) {
        return RunUntil([&] { return Find(path); });
    }
    void Click(const std::string& path) {
        ASSERT_TRUE(WaitFor(path)) << path;
        Find(path)->GetComponent<Button>()->onClick.Invoke();
    }
    void Type(const std::string& path, const std::string& text) {
        ASSERT_TRUE(WaitFor(path)) << path;
        Find(path)->GetComponent<InputField>()->SetText(text);
    }
    void Enter(const std::string& name) {
        Type("login/Panel/Name", name);
        Click("login/Panel/Enter");
        ASSERT_TRUE(RunUntil([] { return Find("isle") && !Find("login"); }));
    }
};

TEST_F(SampleTest, PlayersMeetAndTalkOnTheIsle) {
    ServerProcess server;
    Play(server.gamePort);
    Click("login/Panel/Enter");
    EXPECT_THAT(TextOf("login/Panel/State"), HasSubstr("名字"));
    Enter("小海");
    EXPECT_EQ(TextOf("isle/Who/Name"), "小海");

    Player anna(server.gamePort);
    anna.Say(Message::Login, "Anna");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Welcome));
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Moved));
    EXPECT_THAT(anna.heard, HasSubstr("小海"));
    anna.Say(Message::Move, 2.0f, 0.0f, 3.0f);
    EXPECT_TRUE(RunUntil([] { return TextOf("isle/Who/Line").find("2") != std::string::npos; }));
    anna.Say(Message::Chat, "hello");
    EXPECT_TRUE(RunUntil([] { return TextOf("isle/Talk/Text").find("hello") != std::string::npos; }));

    Type("isle/Words", "你好");
    Click("isle/Say");
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));    // her own words first
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Said));
    EXPECT_THAT(anna.heard, HasSubstr("你好"));

    // A touch of the ground in the middle of the screen.
    SDL_Event event{.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 40, .y = 80}};
    SDL_PushEvent(&event);
    RunFrames(2);
    EXPECT_EQ(anna.Hear(), static_cast<int>(Message::Moved));
    anna.stream.close();
    EXPECT_TRUE(RunUntil([] { return TextOf("isle/Who/Line").find("1") != std::string::npos; }));
    EXPECT_EQ(CountLines("Script routine"), 0);
}

TEST_F(SampleTest, TheGameComesBackFromAllThatGoesWrong) {
    auto server = std::make_unique<ServerProcess>();
    const int port = server->gamePort;
    Play(port);
    std::string scripts;    // a pack of the second stage
    for (const auto& entry : std::filesystem::directory_iterator(folder / "game/server/lzmas"))
        if (entry.path().filename().string().starts_with("lua_game_")) scripts = "/lzmas/" + entry.path().filename().string();
    Answer(port, {{scripts, ""}});
    Type("login/Panel/Name", "小海");
    Click("login/Panel/Enter");
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "the download fails";
    Answer(port);
    GameRoot* root = GameRoot::Instance();
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([&] { return GameRoot::Instance() != root && Find("login"); }));
    EXPECT_EQ(Find("login/Panel/Name")->GetComponent<InputField>()->GetText(), "小海") << "nobody types twice";

    Enter("小海");
    Type("isle/Words", "还没说完");
    SDL_Event turned{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_SIZE_CHANGED, .data1 = 128, .data2 = 72}};
    SDL_PushEvent(&turned);
    server->Stop();
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "the server has gone";
    Click("message/Panel/Yes");
    RunFrames(3);
    ASSERT_TRUE(WaitFor("message/Panel/Yes")) << "it is still away";
    server = std::make_unique<ServerProcess>(std::vector<std::string>{"--game-port", std::to_string(port)});
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([] { return !Find("message") && TextOf("isle/Talk/Text").find("又连上了") != std::string::npos; }));
    EXPECT_EQ(Find("isle/Words")->GetComponent<InputField>()->GetText(), "还没说完");

    root = GameRoot::Instance();
    Click("isle/Again");
    Click("message/Panel/Yes");
    ASSERT_TRUE(RunUntil([&] { return GameRoot::Instance() != root && Find("login"); }));
    Enter("小海");
    EXPECT_EQ(CountLines("Script routine"), 0);
}

TEST_F(SampleTest, WithoutAGameServerThePlayerIsAskedWhatToDo) {
    SetAnswers({{"/query", R"({"param_list": {"update_url": ")" + ServerUrl() + R"(", "server_list": []}})"}});
    Start(*ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua"));
    Type("login/Panel/Name", "小海");
    Click("login/Panel/Enter");
    EXPECT_TRUE(WaitFor("message/Panel/Yes"));
}

TEST_F(SampleTest, ScreensLeaveNothingBehind) {
    Play(1);
    ASSERT_TRUE(WaitFor("login"));
    const auto run = [](const std::string& script) { GameRoot::Instance()->ExecuteGm(script); };
    const auto count = [&] {
        run("collectgarbage()");
        RunFrames(5);
        const Graphics::Counts graphics = Graphics::CountResources();
        return std::array{Object::CountAlive(), graphics.textures, graphics.meshes, graphics.programs};
    };
    const auto openAll = [&](int times) {
        run("done = false StartRoutine(function() local screens = require 'screens' for i = 1, " + std::to_string(times) +
            " do for _, name in ipairs {'login', 'message', 'isle'} do screens.Open(name) WaitFrames() screens.Hide(name) "
            "screens.Open(name) WaitFrames() screens.Close(name) end end done = true end)");
        RunFrames(times * 12 + 20);
        run("assert(done)");
    };
    openAll(3);
    const auto before = count();
    const float scriptMemory = GameRoot::Instance()->GetLuaMemoryInfo().x;
    openAll(50);
    EXPECT_EQ(count(), before) << "objects, textures, meshes, programs";
    EXPECT_LT(GameRoot::Instance()->GetLuaMemoryInfo().x, scriptMemory + 20) << "kB";
    EXPECT_EQ(CountLines("Script routine"), 0);
}

}    // namespace
}    // namespace client
