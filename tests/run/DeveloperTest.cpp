#include "engine/bridge/StoredSettings.h"
#include "engine/input/Input.h"
#include "engine/object/Scene.h"
#include "engine/ui/ImmediateUI.h"
#include "profiling/tools/DeveloperGm.h"
#include "profiling/tools/DeveloperHotupdate.h"
#include "profiling/tools/DeveloperQuickLogin.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "script/LuaConst.h"
#include "support/Evaluate.h"

namespace client {
namespace {

using testing::ElementsAre;

class DeveloperTest : public GameFixture {
protected:
    ~DeveloperTest() override {
        DeveloperGm::historyList.clear();
        DeveloperGm::history_index = 0;
        DeveloperGm::is_reloaded = false;
        DeveloperGm::GmContent.clear();
        DeveloperHotupdate::fileModifyTimeDic.clear();
        StoredSettings::DeleteAll();
    }
    static void Type(const std::string& command) {
        DeveloperGm::GmContent = command;
        DeveloperGm::ExecuteGm();
    }
    static void Change(const std::string& module) {
        const Path file = Path(LuaConst::luaDir()) / (module + ".lua");
        const bool isNew = !std::filesystem::exists(file);
        ASSERT_TRUE(WriteFile(file, "return 1"));
        static int age = 0;    // gives each change a different time, even when they follow quickly
        if (!isNew) std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) + std::chrono::seconds(++age));
    }
    static std::string Heard() { return Evaluate(*GameRoot::Instance()->GetLuaState(), "return table.concat(heard, ' ')"); }
};

TEST_F(DeveloperTest, CommandsReachTheScriptsAndOutliveTheProgram) {
    Start("heard = {} function ExecuteGm(command) heard[#heard + 1] = command end");
    ASSERT_TRUE(RunUntil(&GameRoot::HasStarted));
    StoredSettings::SetInt("history_gm_count", 2);
    StoredSettings::SetString("history_gm_0", "old");
    StoredSettings::SetString("history_gm_1", "older");

    for (int i = 0; i < 23; ++i) Type("c" + std::to_string(i));
    Type("c22");
    EXPECT_EQ(DeveloperGm::historyList.size(), 21u);
    EXPECT_TRUE(Heard().ends_with("c21 c22 c22"));

    // Load the history as the next start does.
    const std::vector<std::string> history = DeveloperGm::historyList;
    DeveloperGm::historyList.clear();
    DeveloperGm::is_reloaded = false;
    EXPECT_EQ(DeveloperGm::GetLastGm(), "c22");
    EXPECT_EQ(DeveloperGm::historyList, history);

    bool isTaken = false;
    const auto press = [&](KeyCode key) {
        Input::BeginFrame();
        Input::PressKey(key);
        Input::ReleaseKey(key);
        ImmediateUI::FinishFrame();
        return std::exchange(isTaken, false);
    };
    const Event<>::Listener onKey = [&] { isTaken = DeveloperGm::OnKeyUp(); };
    ImmediateUI::KeyReleased().AddListener(onKey);
    EXPECT_TRUE(press(KeyCode::DownArrow));
    EXPECT_EQ(DeveloperGm::GmContent, "c22");
    for (int i = 0; i < 25; ++i) EXPECT_TRUE(press(KeyCode::UpArrow));
    EXPECT_EQ(DeveloperGm::GmContent, "c2");
    EXPECT_TRUE(press(KeyCode::Return));
    EXPECT_TRUE(Heard().ends_with("c22 c2"));
    EXPECT_FALSE(press(KeyCode::A));
    ImmediateUI::KeyReleased().RemoveListener(onKey);
}

TEST_F(DeveloperTest, ChangedScriptsReachTheRunningGame) {
    AllowException("broken");
    Start(R"(heard = {}
        function ExecuteHotUpdate(module)
            if module == broken then error("broken") end
            heard[#heard + 1] = module
        end)");
    ASSERT_TRUE(RunUntil(&GameRoot::HasStarted));
    DeveloperHotupdate::StartHotupdate();
    EXPECT_TRUE(log.Count("Hotupdate Fail")) << "there is no folder yet";

    Change("battle/skill");
    Change("start");
    std::filesystem::create_directory_symlink("..", Path(LuaConst::luaDir()) / "battle/again");
    DeveloperHotupdate::CacheAllFileModifyTime();
    Change("battle/skill");
    DeveloperHotupdate::StartHotupdate();
    DeveloperHotupdate::StartHotupdate();
    EXPECT_EQ(Heard(), "battle.skill");

    lua::State& state = *GameRoot::Instance()->GetLuaState();
    Change("start");
    DeveloperQuickRestart::Restart();
    EXPECT_TRUE(log.Count("QuickRestart Fail"));
    state.Run("heard = {} function ExecuteQuickRestart(modules) heard[1] = modules end", "test");
    DeveloperQuickRestart::Restart();
    EXPECT_EQ(Heard(), "start|") << "no earlier call has loaded the change";
    DeveloperQuickRestart::Restart();
    EXPECT_EQ(Heard(), "");

    // A script that fails is not updated again, but those after it are.
    state.Run("heard = {}", "test");
    Change("start");
    Change("battle/skill");
    std::vector<std::string> order;
    DeveloperHotupdate::GetNeedUpdateList(order);
    DeveloperHotupdate::Forget(order);
    state.SetGlobal("broken", std::string(order[0] == "start" ? "start" : "battle.skill"));
    EXPECT_THROW(DeveloperHotupdate::StartHotupdate(), lua::LuaException);
    state.SetGlobal("broken", std::string());
    DeveloperHotupdate::StartHotupdate();
    EXPECT_EQ(Heard(), order[0] == "start" ? "battle.skill" : "start");
}

TEST_F(DeveloperTest, PartsForTheContentToolDoNothingInTheGame) {
    EXPECT_EQ(DeveloperQuickLogin::GetServerId(), "1");
    DeveloperQuickLogin::SetServerId("7");
    EXPECT_EQ(DeveloperQuickLogin::GetServerId(), "7");

    Start(R"(
        Engine.SceneObject("Driver"):AddComponent("SceneDriver")
        Engine.SceneObject("Box"):AddComponent("DrawColorBoxColider")
        answers = { tostring(EditorResourceMgr.IsExistsAsset("a", "b")), tostring(EditorResourceMgr.LoadSceneObject("a", "b") == nil),
                    tostring(RuntimeGUIMgr.Instance:IsGUIOpening()), RuntimeGUIMgr.Instance:GetGameSpeed() })");
    ASSERT_TRUE(RunUntil(&GameRoot::HasStarted));
    RunFrames(1);
    EXPECT_FALSE(Scene::Find("Driver"));
    ASSERT_TRUE(Scene::Find("Box"));
    EXPECT_EQ(Scene::Find("Box")->GetComponents().size(), 1u) << "only its transform is left";
    EXPECT_EQ(Evaluate(*GameRoot::Instance()->GetLuaState(), "return table.concat(answers, ' ')"), "true true false -1");
}

}    // namespace
}    // namespace client
