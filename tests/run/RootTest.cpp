#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/pools/warmup/ShaderWarmup.h"
#include "root/GameRoot.h"

#include "core/ServiceCalls.h"
#include "core/WebGLGameEngineEvent.h"
#include "engine/base/Clock.h"
#include "engine/base/MemoryUse.h"
#include "engine/base/Text.h"
#include "engine/graphics/Screen.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/web/Web.h"
#include "render/settings/QualityConfig.h"
#include "root/LuaCall.h"
#include "run/GameFixture.h"
#include "support/Rounds.h"

extern "C" std::size_t __sanitizer_get_current_allocated_bytes();

namespace client {
namespace {

class RootTest : public GameFixture {
protected:
    RootTest() {
        serviceListener = [this](const char* line) { calls.push_back(NameOf(line)); };
    }
    ~RootTest() override { serviceListener = nullptr; }

    /// Shortens a call: "AvatarPools::Instance().Update()" becomes "AvatarPools.Update".
    static std::string NameOf(std::string line) {
        for (const char* noise : {"Instance()->", "Instance().", "profileWindow->"}) line = Replace(line, noise, "");
        line = Replace(Replace(line, "->", "::"), "::", ".");
        return line.substr(0, line.find('('));
    }
    /// Compares the first call of each name.
    void ExpectOrder(std::initializer_list<const char*> names) const {
        auto last = calls.begin();
        for (const char* name : names) {
            const auto call = std::find(calls.begin(), calls.end(), name);
            EXPECT_TRUE(call != calls.end() && call >= last) << name << " is missing or too early:\n" << Join(calls, "\n");
            last = call;
        }
    }

    std::vector<std::string> calls;
};

TEST_F(RootTest, ServicesRunAfterThoseThatTheyRelyOn) {
    Start("function LooperUpdate() end");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    // The agent reads which host this is. The device derives the size of the memory from it, and the pools their limits from that.
    ExpectOrder({"RestoreSettings", "WebGLChannelAgent.Initialize", "WebGLDevice.Initialize", "WebGLMemory.Initialize",
                 "TexturePools.Initialize"});

    struct {
        bool isInFullScreenView;
        int wished, passes;
    } const cases[] = {{false, 2, 1}, {true, 2, 2}, {true, 0, 0}, {true, -1, 0}, {false, 0, 1}};
    for (const auto& one : cases) {
        LuaCall::updateLoopInHighPriority = one.wished;
        WebGLGameEngineEvent::SetIsInFullScreenView(one.isInFullScreenView);
        calls.clear();
        RunFrames(1);
        for (const char* call : {"WebGLAssetPools.ClearInEveryFrame", "SceneObjects.Update"})
            EXPECT_EQ(std::count(calls.begin(), calls.end(), call), one.passes) << call;
    }
    LuaCall::updateLoopInHighPriority = 2;
    // The profile measures the whole frame. What scripts request is loaded in the same frame, with the budget of that frame.
    EXPECT_EQ(calls.front(), "WebGLProfiles.OnGameUpdateBegin");
    ExpectOrder({"SRPEngine.ExecuteUpdate", "luaState.Update", "WebGLAssetPools.ClearInEveryFrame", "SceneObjects.Update"});
    EXPECT_EQ(calls.back(), "WebGLProfiles.OnGameUpdateEnd");

    // The script function "GameStop" still uses the services. The small pictures return their buffer.
    calls.clear();
    GameRoot::Instance()->Restart();
    GameRoot::Instance()->Restart();
    ExpectOrder({"CallEntry", "UIMinLods.OnGameStop", "WebGLSharedBuffers.OnGameStop"});
    EXPECT_EQ(std::count(calls.begin(), calls.end(), "CallEntry"), 1) << "the second call does nothing";

    // The services stop again, as the old scripts may have changed their settings after the request.
    calls.clear();
    RunFrames(1);
    ExpectOrder({"oldState.Close", "WebGLMemory.OnGameStop", "Scene.LoadFirst", "WebGLMemory.Initialize"});
}

double CountHeapBytes() {
#ifdef __SANITIZE_ADDRESS__
    // The sanitizer has its own heap, so the numbers of the C library are useless here.
    return __sanitizer_get_current_allocated_bytes();
#else
    return MemoryUse::Read().inUse;
#endif
}

TEST_F(RootTest, TheGameComesBackAfterEachRestartAndLeavesNothing) {
    AllowException("on purpose");
    Start(R"(
        function Restart()
            GameRoot.Instance:Restart()
            Scheduler.Clear()    -- what the scripts still do in that frame must not get in the way
        end
        function LooperUpdate() if isDue then Restart() end end
        function GameStop() if fails then error("on purpose") end end
        function ExecuteGm(text) assert(loadstring(text))() end
    )");
    // Restart from each place that calls scripts.
    const char* const ways[] = {
        "isDue = true",
        "isDue, fails = true, true",
        R"(local box = Engine.SceneObject.FindByPath("GameRoot/UILayer/Loading/MessageBox")
           box:SetActive(true)
           box:Find("Panel/box_btn"):GetComponent("Button").onClick:AddListener(Restart))",
        "Restart()",
        "Scheduler.Delay(Restart)",
        "StartRoutine(function() WaitFrames() Restart() WaitFrames() error('too late') end)",
        "Tween.Tweens.TweenManager.To(function() return 0 end, function() end, 1, 0.01):OnComplete(Restart):OnKill(Restart)",
        "ClientUtil.RequestGet('http://127.0.0.1:1', Restart, 1)",
        "SceneObjects.Create('uis/screens', 'login.template', true, Restart, LoadPriority.High)",
        "AssetLoadPools.LoadAsset('uis/screens', 'login.template', 'SceneObject', Restart, LoadPriority.High, true)",
        "GameRoot.Instance:DownloadLuaBundles(function() end, Restart)",
    };
    // From the fifth run on, the numbers must not change any more.
    const int runs = Rounds(static_cast<int>(std::size(ways))) + 1;
    std::vector<Holdings> remains;
    ServiceTotals fresh;
    double heap = 0;
    for (int run = 0; run < runs; ++run) {
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); })) << run;
        RunFrames(5);
        ASSERT_TRUE(RunUntil([] { return Web::CountOpen() == 0; }));
        remains.push_back(Holdings::Count());
        if (run == 0) fresh = ReadServiceTotals();
        EXPECT_EQ(ReadServiceTotals(), fresh) << run;
        calls = {};
        log.Clear();
        TakeRequests();
        if (run == 4) heap = CountHeapBytes();
        // The software GL driver frees some memory later.
        EXPECT_TRUE(run <= 4 || RunUntil([&] { return CountHeapBytes() <= heap * 1.02; })) << run;
        if (IsLongRun())
            std::printf("Run %d: %s, %.0f bytes\n", run, testing::PrintToString(remains.back()).c_str(), CountHeapBytes());
        const Ref<GameRoot> root = GameRoot::Instance();
        const std::string way = ways[run % std::size(ways)];
        root->ExecuteGm(way);
        RunFrames(1);
        if (way.find("box_btn") != way.npos) Tap(36, 76);
        ASSERT_TRUE(RunUntil([&] { return !root; })) << run;
    }
    EXPECT_GT(heap, 0);
    EXPECT_GT(remains.back().glNames, 0);
    for (std::size_t run = 5; run < remains.size(); ++run) EXPECT_EQ(remains[run], remains[4]) << run;
    if (HasFailure())
        for (const auto& [type, count] : Object::CountByType()) std::printf("%s %d\n", type.c_str(), count);
}

TEST_F(RootTest, NothingOfTheOldSceneIsSeenAfterARestart) {
    Start(R"(
        local camera = Engine.SceneObject("Eye"):AddComponent("Camera")
        camera.clearMode, camera.background, camera.depth = Engine.CameraClearFlags.Color, Color(1, 0, 1, 1), 100
    )");
    const auto isOldSceneSeen = [] { return Screen::ReadPixels().front() == Color32{255, 0, 255, 255}; };
    ASSERT_TRUE(RunUntil([&] { return GameRoot::HasStarted() && isOldSceneSeen(); }));
    GameRoot::Instance()->Restart();
    for (int frame = 0; frame < 3; ++frame) {
        RunFrames(1);
        EXPECT_FALSE(isOldSceneSeen()) << frame;
    }
}

TEST_F(RootTest, NoOtherScriptRunsAfterARestartInTheSameFrame) {
    Start(R"(
        function ExecuteGm(text) assert(loadstring(text))() end
        StartRoutine(function()
            while not isDue do WaitFrames() end
            GameRoot.Instance:Restart()
        end)
        StartRoutine(function()
            while not isDue do WaitFrames() end
            error("a routine")
        end)
        function LooperUpdate() assert(not isDue, "a frame call") end
    )");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    const Ref<GameRoot> root = GameRoot::Instance();
    root->ExecuteGm("isDue = true");
    ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
}

TEST_F(RootTest, SettingsOfTheOldScriptsEndWithThem) {
    Start(R"(
        function ExecuteGm(text) assert(loadstring(text))() end
        function Settings()
            local app = Engine.Application
            return table.concat({app.targetFrameRate, tostring(app.runsInBackground), Engine.Time.scale,
                                 tostring(Tween.Tweens.TweenManager.defaultEase), DeviceTool.GetScreenBrightness(),
                                 tostring(WebGLChannelAgent.LoginEvent), UIFollowTarget.StopType}, " ")
        end)");
    const auto settings = [&] {
        GameRoot::Instance()->ExecuteGm("print_log(Settings())");
        return log.Last();
    };
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    const std::string fresh = settings();
    const Ref<GameRoot> root = GameRoot::Instance();
    root->ExecuteGm(R"(
        local root = GameRoot.Instance
        root:Restart()
        Engine.Application.targetFrameRate, Engine.Application.runsInBackground = 7, true
        Engine.Time.scale = 0
        Tween.Tweens.TweenManager.defaultEase = Tween.Tweens.Ease.Linear
        DeviceTool.SetScreenBrightness(0.1)
        WebGLChannelAgent.LoginEvent = function() end
        QualityConfig.QualityLevel, UIFollowTarget.StopType = 0, 5
        WebGLGameEngineEvent.OnRoleLevelUp(50)
        WebGLLoadUtility.SetDoloadSpeedRatio(0.1)
        assert(Settings():find("^7 true 0 Linear 0.1"), Settings())
        root:UpdateLogEnable(true))");
    ASSERT_TRUE(RunUntil([&] { return !root && GameRoot::HasStarted(); }));
    EXPECT_EQ(settings(), fresh);
    EXPECT_EQ(WebGLGameEngineEvent::roleLevel, -1);
    EXPECT_EQ(WebGLLoadUtility::GetLimitMaxDownloadCount(), 10);
    EXPECT_EQ(QualityConfig::GetQualityLevel(), 2) << "as after every restart";
}

TEST_F(RootTest, AStartScriptMayAskForARestart) {
    Start(R"(
        if ClientUtil.GetCacheData("isSecondRun") then return end
        ClientUtil.CacheData("isSecondRun", true)
        GameRoot.Instance:Restart()
    )");
    EXPECT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
}

TEST_F(RootTest, AFailingStartScriptIsLoggedAndShownAndNothingCallsItsFunctions) {
    AllowException("no start today");
    Start("function GameFocus() error('called') end error('no start today')");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    EXPECT_EQ(log.Count("no start today"), 1);
    EXPECT_TRUE(Scene::Find("GameRoot/UILayer/Loading/MessageBox")->IsActive());
    FrameCalls::SendFocus(false);
    EXPECT_EQ(log.Count("called"), 0);
    EXPECT_EQ(GameRoot::Instance()->GetMainRoleLevel(), 0);
    RunFrames(3);
}

TEST_F(RootTest, ScriptsAndServicesFindWhatTheyAskTheRootFor) {
    AllowException("broken");
    Start(R"(
        function GetMainRoleLevel() return 12 end
        function GetLuaProfileName() return "isle" end
        function GetLuaMemoryInfo() return Vector2(1, 2) end
        function Collectgarbage(what) return #what + 0.25 end
        function GetDebugTrackback() error("broken") end
        function GameFocus(hasFocus) focus = hasFocus end
        function ExecuteGm(text) print_log(loadstring(text)()) end
    )");
    EXPECT_FALSE(GameRoot::HasStarted());
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    GameRoot& root = *GameRoot::Instance();
    EXPECT_EQ(root.GetMainRoleLevel(), 12);
    EXPECT_EQ(root.GetReportTitle(), "isle");
    EXPECT_EQ(root.GetLuaMemoryInfo(), Vector2(1, 2));
    EXPECT_EQ(root.Collectgarbage("count"), 5.25);
    EXPECT_EQ(root.GetDebugTrackback(), "");
    FrameCalls::SendFocus(true);

    const struct {
        const char *code, *result;
    } cases[] = {
        {"return focus", "true"},
        {"return GAME_ASSETBUNDLE and CLIENT_ANDROID", "true"},
        {"return #GameRoot.GetQueryContent() > 0", "true"},
        {"return #GameRoot.GetQueryContent()", "0"},    // only the first call returns the content
        {"return GameRoot.GetPackageVersion()", "20230202"},
        {"return GameRoot.Instance:RequieNeedUseFullPath()", "false"},
        {"return AddLuaBundle == package.loaded", "true"},
        {"return require('cjson').decode('[7]')[1] + require('cjson.safe').decode('[1]')[1]", "8"},
        {"return (require('mime.core').b64('abc'))", "YWJj"},
        {"return struct.unpack('>I2', struct.pack('>I2', 513))", "513    3"},
        {"return create_cfg_ud({__index = function(_, key) return key .. '!' end}).name", "name!"},
        {"return pcall(create_cfg_ud, 5) or pcall(require, 'ffi')", "false"},
        {"return GameRoot.Instance:GetFPSSampler() == GameRoot.Instance:GetFPSSampler()", "true"},
    };
    for (const auto& one : cases) {
        root.ExecuteGm(one.code);
        EXPECT_EQ(log.Last(), one.result) << one.code;
    }
}

TEST_F(RootTest, TheShadersOfTheGameAreMadeWhileThePlayerLogsIn) {
    Start("");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    RunFrames(5);
    const auto count = [] { return Graphics::CountResources().programs; };
    const int before = count();
    WebGLGameEngineEvent::OnReqRoleLogin(1, 0, 0);
    RunFrames(10);
    EXPECT_EQ(count(), before) << "it waits for more than 0.2 s, so that the login screen can change first";
    EXPECT_TRUE(RunUntil(ShaderWarmup::IsAllWamupComplete));
    const int after = count();
    EXPECT_GE(after, before + 10);
    RunFrames(50);
    EXPECT_EQ(count(), after);
}

TEST_F(RootTest, EachUploadEndsInOneCall) {
    Start("");
    ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    std::vector<std::string> ends;
    const IWebGLLoad::UploadCallback note = [&](bool ok, const std::string& info) {
        ends.push_back((ok ? "ok " : "failed ") + info);
    };
    GameRoot::ReportUrl = ServerUrl() + "/upload";
    TakeRequests();
    GameRoot::Instance()->UploadFile("a.txt", "content", "text/plain", note);
    EXPECT_TRUE(ends.empty());
    ASSERT_TRUE(RunUntil([&] { return !ends.empty(); }));
    EXPECT_THAT(TakeRequests(), testing::Contains(testing::AllOf(testing::StartsWith("/upload?game_id=kp62_cn_dev"),
                                                                 testing::HasSubstr("filename=\"a.txt\""))));
    GameRoot::ReportUrl.clear();
    GameRoot::Instance()->UploadFile("a.txt", "content", "text/plain", note);
    EXPECT_EQ(ends.size(), 1u) << "the callback comes in a later frame";
    RunFrames(1);
    EXPECT_THAT(ends, testing::ElementsAre("ok ", "failed [GameRoot] UploadFile失败，没有指点上报地址, a.txt"));
}

}    // namespace
}    // namespace client
