#include "core/schedule/SRPTime.h"
#include "profiling/HubFixture.h"
#include "profiling/capture/WebGLFrameDebugProfile.h"
#include "profiling/capture/WebGLGLRenderInfoProfile.h"
#include "profiling/timing/WebGLSceneProfile.h"
#include "profiling/timing/WebGLUIProfile.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class PageTest : public HubFixture {
protected:
    PageTest() {
        info.SetProfileGLRenderInfoAction([this] { calls += "count "; }, [this] { calls += "end "; });
        frames.SetFrameDebugAction([this] { calls += "capture "; }, [this] { calls += "deliver "; },
                                   [this](int tag) { calls += std::to_string(tag) + ' '; });
    }
    /// Runs `count` frames, then sends a message.
    void Send(int count, const std::string& message) {
        RunFrames(count, 1.0 / 64);
        info.RecordInfo(message);
    }
    std::string TakeCalls() { return std::exchange(calls, {}); }

    std::string calls;    // that the page has received
    CapturedLog log;
    WebGLGLRenderInfoProfile& info = WebGLProfiles::GetProfile<WebGLGLRenderInfoProfile>();
    WebGLFrameDebugProfile& frames = WebGLProfiles::GetProfile<WebGLFrameDebugProfile>();
};

constexpr const char* message = "8388608|2097151|400|80000|4000|200|40000|2000|100|20000|1000|60|12000|600|40|8000|400";

TEST_F(PageTest, TotalsOfAnIntervalBecomeValuesPerFrame) {
    WebGLSceneProfile& scenes = WebGLProfiles::GetProfile<WebGLSceneProfile>();
    WebGLUIProfile& screens = WebGLProfiles::GetProfile<WebGLUIProfile>();
    scenes.Start();
    screens.Start();
    WebGLProfiles::OnLoadSceneBegin("town");
    WebGLProfiles::OnLoadSceneEnd("town");
    WebGLProfiles::OnOtherEvent("OpenView bag");

    Send(1, message);
    info.Start();
    Send(1, message);    // only marks the beginning of the next interval
    Send(4, message);
    info.RecordInfo(message);    // in the same frame
    WebGLProfiles::OnOtherEvent("rain, again");
    RunFrames(58, 1.0 / 64);    // the next second
    Send(2, "0|1048576|-7|9|" + std::string("11|5|5|5|0|0|0|0|0|0|9|9|9|more|than|that"));
    EXPECT_EQ(Report<WebGLGLRenderInfoProfile>("glrenderinfo_graph.csv"),
              "glBufferDataSize(m),glBufferSubDataSize(m),dc,triangle(k),Event\n"
              "8,1,100,20,rain  again;Show{avgBD:4m avgSBD:1m avgDC:50 avgTri:10k glCmd:500}\n"
              "0,1,0,0,\n");
    EXPECT_EQ(host["title_dc_graph.csv"],
              "all,scene,role,effect,ui,Event\n"
              "100,50,25,15,10,rain  again;Show{avgDC all:50 scene:25 role:12 effect:7 ui:5}\n0,0,0,0,0,\n");
    EXPECT_EQ(host["title_triangle_graph.csv"],
              "all(k),scene(k),role(k),effect(k),ui(k),Event\n"
              "20,10,5,3,2,rain  again;Show{avgTriangle all:10k scene:5k role:2k effect:1k ui:1k}\n0,0,0,0,0,\n");
    EXPECT_EQ(host["title_glcmd_graph.csv"],
              "all,scene,role,effect,ui,Event\n"
              "1000,500,250,150,100,rain  again;Show{avgGLCmd all:500 scene:250 role:125 effect:75 ui:50}\n0,0,0,0,0,\n");
    EXPECT_EQ(TakeCalls(), "count end ");

    std::string text;
    info.GenerateReport(text, Note());
    for (const bool isSucc : {true, false, false, true}) host.AnswerOne(isSucc);    // one after the other, whatever the answer
    EXPECT_EQ(text,
              "\n【GLRenderInfo】\n平均每秒显存分配: 4M,  平均每秒显存数据更新: 1M\n"
              "平均DC:50, 场景:25, 角色:12, 特效:7, UI:5\n平均面数:10k, 场景:5k, 角色:2k, 特效:1k, UI:1k\n"
              "平均GLCmd:500, 场景:250, 角色:125, 特效:75, UI:50\n");
    EXPECT_THAT(outcomes, testing::ElementsAre("ok thanks", "ok thanks"));
    EXPECT_EQ(host.uploads.size(), 8u);
    EXPECT_EQ(host.uploads.back().type, "application/txt");

    WebGLProfiles::OnOtherEvent("CloseView bag");
    WebGLProfiles::OnLoadSceneBegin("wood");
    EXPECT_THAT(Report<WebGLSceneProfile>("scene.csv"), testing::EndsWith(",50,50,10,10\n"));
    EXPECT_EQ(Report<WebGLUIProfile>("ui.csv"), "name, openCount, totalTime(s), dc\nbag,1,1,10\n");
}

TEST_F(PageTest, WrongMessagesLeaveOneLineEachAndNoRecord) {
    info.Start();
    Send(1, "");
    const std::string huge(1 << 20, '|'), good = message;
    for (const std::string& wrong : {std::string(), std::string("1|2|3"), good.substr(0, good.rfind('|')), good + "0000000000",
                                     "1.5" + good, huge, std::string("\0\xff|\n", 4)}) {
        Send(1, wrong);
        EXPECT_EQ(log.Take().size(), 1u);
    }
    const std::string head = "all,scene,role,effect,ui,Event\n";
    Report<WebGLGLRenderInfoProfile>("dc_graph.csv");
    EXPECT_EQ(host["title_dc_graph.csv"], head);
    EXPECT_EQ(host["title_glcmd_graph.csv"], head);
}

TEST_F(PageTest, CapturedCommandsAreListedByFrame) {
    frames.Start();
    RunFrames(1, 1.0 / 64);
    WebGLProfiles::OnPipelineMonitorRenderBegin();
    WebGLProfiles::OnPipelineMonitorRenderEnd();
    frames.Stop(Note());
    WebGLProfiles::OnPipelineMonitorRenderBegin();
    EXPECT_EQ(TakeCalls(), "capture 10000 1000 1005 deliver ");
    EXPECT_EQ(host.uploads.size(), 0u);

    frames.SetFrameDebugGLCmdNames("_glClear _glUseProgram _glDrawElements _glEnable");
    frames.OnCaptureFrameDebugCmdData(
        "10000;1000;1001;2;1,1;3,7;2;;1002;1,4;3,1,2;77;2;1005;"
        "1000;1003;1004;0;1,9;2;1,0;2;1005");
    host.Answer();
    EXPECT_THAT(outcomes, testing::ElementsAre("ok thanks"));
    const std::string listing = host["title_framedebug.txt"];
    frames.OnCaptureFrameDebugCmdData("1000;1005");
    host.Answer();
    EXPECT_EQ(outcomes.size(), 1u) << "later messages of the page have no callback";
    EXPECT_EQ(listing,
              "【FrameDebug汇总分析】\n"
              "第1帧, 指令总数:8\n"
              "Shader/Unknown:0     Shader/Scene:3     Shader/Role:0     Shader/Effect:0     Shader/UI:4     \n\n"
              "第2帧, 指令总数:5\n"
              "Shader/Unknown:2     Shader/Scene:0     Shader/Role:0     Shader/Effect:0     Shader/UI:0     \n\n"
              "\n\n"
              "UnknowCmdName\n"
              "########第1帧开始######## \n【MainCamera】\n_glDrawElements\n_glUseProgram Shader/Scene\n_glEnable\n"
              "_glDrawElements Shader/Scene\n【UICamera】\n_glUseProgram Shader/UI\n_glEnable\nUnknowCmdName\n"
              "_glDrawElements Shader/UI\n########第1帧结束########  \n\n\n"
              "########第2帧开始######## \n【UISceneCamera】\n【DefautlCamera】\n_glClear\n_glUseProgram Shader/Unknown\n"
              "_glDrawElements Shader/Unknown\n_glUseProgram Shader/Unknown\n_glDrawElements Shader/Unknown\n"
              "########第2帧结束########  \n\n\n");
}

TEST_F(PageTest, CommandsThatCannotBeReadEndTheReport) {
    frames.SetFrameDebugGLCmdNames("_glClear _glUseProgram");
    for (const char* wrong : {"1000;x", "-1", "1,scene", "99999999999", "1;\xff\xfe", " 1"}) {
        frames.Start();
        frames.Stop(Note());
        frames.OnCaptureFrameDebugCmdData(wrong);
        EXPECT_THAT(std::exchange(outcomes, {}), testing::ElementsAre("failed The page's commands can't be read")) << wrong;
        EXPECT_EQ(log.Take().size(), 1u);
    }
    EXPECT_EQ(host.uploads.size(), 0u);
}

}    // namespace
}    // namespace client
