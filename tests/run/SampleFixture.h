#pragma once

#include <SDL2/SDL.h>

#include "core/host/WebGLPlayerPrefs.h"
#include "core/util/WebGLSharedBuffers.h"
#include "engine/base/Clock.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Screen.h"
#include "engine/object/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/graphics/Text.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "tools/server/ServerProcess.h"
#include "ui/emoji/EmojiTexts.h"

namespace client {

/// Runs the unchanged sample game, connected to a game server.
class SampleFixture : public GameFixture {
protected:
    void TearDown() override {
        EXPECT_TRUE(Settle()) << "requests are left over";
        // On the isle, only texts and scripts that have not run yet still use these buffers, with few bytes. A leaked buffer is far
        // larger.
        if (Find("isle") && !Find("login")) {
            EXPECT_LT(WebGLSharedBuffers::usingBufferSize, 100000);
        }
    }
    /// Collects the scripts' garbage and returns the kB that they still use.
    static float CollectScriptGarbage() {
        GameRoot::Instance()->ExecuteGm("collectgarbage() collectgarbage()");
        return GameRoot::Instance()->GetLuaMemoryInfo().x;
    }

    void Play(int gamePort) {
        Answer(gamePort);
        Start(*ReadFile(Path(SOURCE_DIR) / "sample/scripts/login/lib/startup.lua"));
        WebGLPlayerPrefs::SetInt("arrived", 1);    // skip the opening scene of new players
        WebGLPlayerPrefs::SetInt("hints", 1);      // skip the hint about the bag
    }
    static void PlayArrival() { GameRoot::Instance()->ExecuteGm("StartRoutine(require('arrival').Play) return 'on'"); }
    void Answer(int gamePort, std::map<std::string, std::string> others = {}) {
        others["/query"] = R"({"param_list": {"update_url": ")" + ServerUrl() +
                           R"(", "server_list": [{"host": "127.0.0.1", "port": )" + std::to_string(gamePort) + "}]}}";
        SetAnswers(others);
    }

    /// A part of a screen by its path, such as "login/Panel/Enter"; null while it is hidden.
    static SceneObject* Find(const std::string& path) {
        SceneObject* object = Scene::Find("GameRoot/UILayer/" + path);
        return object && object->IsActive() ? object : nullptr;
    }
    static std::string TextOf(const std::string& path) {
        SceneObject* object = Find(path);
        return object ? object->GetComponent<Text>()->GetText() : "";
    }
    testing::AssertionResult WaitFor(const std::string& path) {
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
    /// Sends a touch event of one finger, at a part of a screen.
    void Touch(Uint32 type, const std::string& path) {
        const std::optional<Vector2> place = EventSystem::FindPlaceToTap("GameRoot/UILayer/" + path);
        ASSERT_TRUE(place) << path;
        const Vector2 part = *place / Vector2(Screen::GetWidth(), Screen::GetHeight());
        SDL_Event event{.tfinger = {.type = type, .fingerId = 1, .x = part.x, .y = 1 - part.y}};
        SDL_PushEvent(&event);
        RunFrames(3);
    }
    /// Whether the client holds no more resources than before. It allows for speech bubbles and for people who have come into view,
    /// which need meshes, and for the sounds of steps, which need four objects each. A leaked map would add far more.
    static testing::AssertionResult HoldsNoMoreThan(const Holdings& before) {
        const Holdings now = Holdings::Count();
        const Graphics::Counts &is = now.graphics, &was = before.graphics;
        const bool isSound = now.objects <= before.objects + 40 && now.scriptReferences <= before.scriptReferences + 20 &&
                             is.meshes <= was.meshes + 6 && is.meshBytes <= was.meshBytes + 200000 &&
                             now.glNames <= before.glNames + 18 && now.instances <= before.instances &&
                             is.textures <= was.textures && is.textureBytes <= was.textureBytes && is.buffers <= was.buffers &&
                             is.programs <= was.programs && now.bundles <= before.bundles &&
                             now.borrowedBytes <= before.borrowedBytes;
        if (isSound) return testing::AssertionSuccess();
        return testing::AssertionFailure() << testing::PrintToString(now) << "\nbefore: " << testing::PrintToString(before);
    }
    static void Travel(int scene) { GameRoot::Instance()->ExecuteGm(Format("require('travel').Ask({0}) return 'off'", scene)); }
    /// Waits until the screen shows this number of players on the map.
    testing::AssertionResult WaitForCompany(const char* count) {
        return RunUntil([&] { return TextOf("isle/Who/Line").find(count) != std::string::npos; });
    }
    void Enter(const std::string& name) {
        Type("login/Panel/Name", name);
        Click("login/Panel/Enter");
        ASSERT_TRUE(RunUntil([] { return Find("isle") && !Find("login"); }));
    }
    /// Compiles a shader, which allocates some resources for good. Otherwise the client would do so at some time during the first
    /// visits, and the resources would look like a leak.
    static void WarmUpAProgram() {
        const Ref<Shader> shader = Shader::Find("UI/Default");
        const Ref<ShaderVariants> list = MakeAsset<ShaderVariants>();
        list->variants = {{.shader = shader, .pass = shader->GetPasses().front().name}};
        list->WarmUp(*shader);
    }
    /// Visits the isle several times, with a restart after each visit, and checks that the services' totals are then those of a
    /// fresh start. `leave` causes the restart; `check` runs after it.
    void VisitAndRestart(int visits, int gamePort, const std::function<void()>& leave, const std::function<void()>& check) {
        Play(gamePort);
        ASSERT_TRUE(WaitFor("login"));
        Clock::Advance(1);
        ASSERT_TRUE(Settle());
        WarmUpAProgram();
        const ServiceTotals fresh = ReadServiceTotals();
        for (int visit = 1; visit <= visits && !HasFailure(); ++visit) {
            SCOPED_TRACE("visit " + std::to_string(visit));
            Enter("小海");
            ASSERT_TRUE(Settle());
            EXPECT_TRUE(EmojiTexts::HasTexture());
            const Ref<GameRoot> root = GameRoot::Instance();
            leave();
            ASSERT_TRUE(RunUntil([&] { return !root && Find("login"); }));
            Clock::Advance(1);    // the pool keeps the isle's render textures for a second, and a restart may be quicker
            ASSERT_TRUE(Settle());
            ASSERT_EQ(ReadServiceTotals(), fresh);
            check();
        }
    }
};

}    // namespace client
