// Compares the reports of the profiles with the frames, loads and screens of a known visit.
#include <numeric>

#include "core/page/JsToClient.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Text.h"
#include "engine/object/Scene.h"
#include "engine/ui/controls/Button.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "root/GameRoot.h"
#include "run/GameFixture.h"
#include "scene/RSceneLoads.h"

namespace client {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

class TimingRunTest : public GameFixture {
protected:
    /// Starts the game in profile mode, with a host page.
    void Open() {
        Start(R"(
            local screens, maps = require "screens", require "map_list"
            function RsceneEngine_GetSceneName(scene) return maps[scene] and maps[scene].name or "" end
            function GetLuaProfileName() return "visit" end
            function ExecuteGm(command) assert(loadstring(command))() end)",
              {{"useProfile", true}, {"platType", "Web"}, {"reportUrl", ServerUrl() + "/profile/report"}});
        ASSERT_TRUE(RunUntil([] { return GameRoot::HasStarted(); }));
    }
    void Visit(const std::string& map) {
        bool isThere = false;
        RSceneLoads::LoadScene(map, [&](bool ok) { isThere = ok; });
        ASSERT_TRUE(RunUntil([&] { return isThere; }));
    }
    void ShowScreen(const std::string& name) {
        Run("StartRoutine(require('screens').Open, '" + name + "')");
        ASSERT_TRUE(RunUntil([&] { return Scene::Find("GameRoot/UILayer/" + name); }));
    }
    static void Run(const std::string& command) { GameRoot::Instance()->ExecuteGm(command); }
    /// Presses a profile's button in the profile window.
    static void Press(const std::string& name) {
        SceneObject* button = Scene::Find("GameRoot/ProfileWindow/BackGround/Panel/" + name);
        ASSERT_TRUE(button) << name;
        button->GetComponent<Button>()->onClick.Invoke();
    }
    /// Stops the profile, waits for its upload of that kind, and returns the content.
    std::string Report(const std::string& button, const std::string& kind) {
        Press(button);
        const std::string head = "filename=\"visit_" + kind + "\"";
        std::string file;
        EXPECT_TRUE(RunUntil([&] {
            for (const std::string& request : TakeRequests())
                if (const auto place = request.find(head); place != std::string::npos) {
                    const auto begin = request.find("\r\n\r\n", place) + 4;
                    file = request.substr(begin, request.rfind("\r\n--", request.size() - 5) - begin);
                }
            return !file.empty();
        })) << kind;
        return file;
    }
};

TEST_F(TimingRunTest, ReportsAgreeWithWhatHasHappened) {
    Open();
    JsToClient& page = *JsToClient::Instance();
    RunFrames(60);    // the first second is not recorded
    Visit("cave_main");
    page.SetWebGLRenderInfo("");    // the page's numbers count from here on
    const int start = SRPTime::GetFrameCount();
    ShowScreen("message");
    RunFrames(50);
    const int frames = SRPTime::GetFrameCount() - start;
    page.SetWebGLRenderInfo(Format("0|0|{0}|{1}|{2}|{3}|{4}|{5}|0|0|0|0|0|0|{6}|{7}|{8}", 100 * frames, 10000 * frames,
                                   180 * frames, 80 * frames, 8000 * frames, 120 * frames, 20 * frames, 2000 * frames,
                                   40 * frames));
    RunFrames(110);
    Run("require('screens').Hide('message')");
    RunFrames(20);
    Visit("wood_main");

    // Cause a slow frame while the CPU profile runs.
    Press("CpuProfile");
    RunFrames(3);
    Run("StartRoutine(function() WaitFrames() local start = os.clock() while os.clock() - start < 0.3 do end end)");
    RunFrames(5);
    const Json events = Json::parse(Report("CpuProfile", "cpuprofile.json")).at("traceEvents");
    const auto hangs = [](const Json& event) { return event["name"] == "GameRoot_Update" && event["dur"] >= 300'000; };
    EXPECT_TRUE(std::any_of(events.begin(), events.end(), hangs)) << events;

    // Each frame takes 0.02 s of game time, so the frame rate is always 50.
    const std::vector<std::string> seconds = Split(Report("FpsProfile", "fps_graph.csv"), '\n');
    ASSERT_GT(seconds.size(), 5u);
    for (std::size_t i = 2; i + 1 < seconds.size(); ++i) EXPECT_THAT(seconds[i], StartsWith("50.0,20,0,"));
    const std::string all = std::accumulate(seconds.begin(), seconds.end(), std::string());
    for (const char* event : {"OnLoadScene cave_main;", "OpenView message;", "CloseView message;", "OnLoadScene wood_main;"})
        EXPECT_THAT(all, HasSubstr(event));

    EXPECT_THAT(Report("Scene", "scene.csv"), HasSubstr("\ncave_main,1,3,50.0,50.0,80,80,8,8\n"));
    EXPECT_THAT(Report("UI", "ui.csv"), HasSubstr("\nmessage,1,3,20\n"));
    EXPECT_THAT(Report("GLRenderInfo", "glcmd_graph.csv"), HasSubstr("\n180,120,0,0,40,"));

    // The page captures two frames, with one command after each tag.
    std::string commands;
    WebGLProfiles::GetProfile<WebGLFrameDebugProfile>().SetFrameDebugAction(
        [] {}, [] {}, [&](int tag) { commands += std::to_string(tag) + ";0;"; });
    Press("FrameDebug");
    RunFrames(2);
    Press("FrameDebug");
    page.SetFrameDebugGLCmdNames("_glClear");
    page.OnCaptureFrameDebugCmdData(commands);
    std::string listing;
    ASSERT_TRUE(RunUntil([&] {
        for (const std::string& request : TakeRequests())
            if (request.find("visit_framedebug.txt") != std::string::npos) listing = request;
        return !listing.empty();
    }));
    EXPECT_THAT(listing, testing::AllOf(HasSubstr("第2帧, 指令总数:2\n"),
                                        HasSubstr("########第2帧开始######## \n_glClear\n【UICamera】\n_glClear\n")));
}

}    // namespace
}    // namespace client
