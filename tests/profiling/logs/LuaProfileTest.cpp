#include "profiling/logs/WebGLLuaProfile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "profiling/ProfilePanel.h"
#include "profiling/ReportServer.h"
#include "profiling/WebGLProfiles.h"

namespace client {
namespace {

using testing::ElementsAre;

class LuaProfileTest : public testing::Test {
protected:
    LuaProfileTest() {
        Clock::SetStep(0.25);
        RunFrame();
    }
    ~LuaProfileTest() override { Clock::SetStep(0); }

    static WebGLLuaProfile& Profile() { return WebGLProfiles::GetProfile<WebGLLuaProfile>(); }
    void GiveActions() {
        Profile().SetLuaAction([this](int type) { calls += "start" + std::to_string(type) + ' '; },
                               [this] {
                                   calls += "stop ";
                                   return text;
                               },
                               [this] { return text; }, [this] { return std::exchange(isFull, false); });
    }
    void RunFrame() {
        Clock::BeginFrame();
        server.RunFrame();
        if (hasStarted) Profile().Update();
    }
    /// Reports the results of the scripts so far, and returns how that ended.
    std::string Report(std::string& section) {
        server.outcome.clear();
        Profile().GenerateReport(section, server.Note());
        server.RunUntilDone();
        return server.outcome;
    }
    std::string Summary() { return server.Get("alldevice_lua_summary_kp62_cn_dev.csv"); }

    ReportServer server;
    ProfilePanel panel;
    std::string calls;    // to the scripts
    std::string text = "{}";
    bool isFull = false, hasStarted = false;
    const std::string head = "tag, name, costTime(ms), totalCostTime(ms), costMem, totalCostMem(ms), totalCount, reportTimes\n";
};

TEST_F(LuaProfileTest, OneModeRunsAtATime) {
    GiveActions();
    panel.Open(Profile());
    EXPECT_EQ(panel.Labels(), "own|开始Cpu|开始Mem|开始监测|");
    panel.Click("LuaCpu");
    EXPECT_EQ(panel.Labels(), "own|结束Cpu|开始Mem|开始监测|");
    panel.Click("LuaMemory");
    text = "a\nb";
    panel.Click("LuaSummary");
    EXPECT_EQ(panel.Labels(), "own|开始Cpu|开始Mem|结束监测|");
    EXPECT_EQ(panel.Console(), "正在上传，请稍候...");
    text = "";
    panel.Click("LuaSummary");
    panel.Click("LuaCpu");
    panel.Click("LuaCpu");
    EXPECT_EQ(calls, "start0 stop start2 stop start1 stop start0 stop ");
    EXPECT_EQ(panel.Labels(), "own|开始Cpu|开始Mem|开始监测|");
    EXPECT_THAT(server.TakeUploads(), ElementsAre("title_luacpu0.json application/json", "title_luamem.csv application/csv",
                                                  "title_luasummary.csv application/csv", "title_luacpu1.json application/json"));
    RunFrame();
    EXPECT_EQ(panel.Console(), "上传成功");
    EXPECT_EQ(server.Get("title_luacpu0.json"), "{}");
    EXPECT_EQ(server.Get("title_luamem.csv"),
              "tag, name, costMem(kb), totalCostmem(kb), selfCostMem(kb), selfTotalCostmem(kb), totalCount\na\nb\n");

    server.refusedUpload = "luacpu";
    panel.Click("LuaCpu");
    panel.Click("LuaCpu");
    RunFrame();
    EXPECT_EQ(panel.Console(), "上传失败，原因：the disk is full");
    bool isStopped = false;
    Profile().Stop([&](bool isSucc, const std::string& info) { isStopped = isSucc && info.empty(); });
    EXPECT_TRUE(isStopped);
    EXPECT_EQ(panel.Labels(), "own|");
    Profile().Start();
    EXPECT_EQ(panel.Labels(), "own|开始Cpu|开始Mem|开始监测|");
}

TEST_F(LuaProfileTest, OnceASecondAFullRecordIsUploaded) {
    GiveActions();
    Profile().SetIsAutoLuaProfile(false, true, false);
    panel.Open(Profile());
    hasStarted = true;
    EXPECT_EQ(calls, "start1 ");
    isFull = true;
    RunFrame();
    EXPECT_EQ(calls, "start1 stop start1 ") << "in the same mode";
    isFull = true;
    for (int i = 0; i < 3; ++i) RunFrame();
    EXPECT_TRUE(isFull);
    RunFrame();
    EXPECT_FALSE(isFull);
    calls.clear();
    Profile().Stop({});
    isFull = true;
    for (int i = 0; i < 8; ++i) RunFrame();
    EXPECT_TRUE(isFull) << "the scripts are not asked while the panel is closed";
    server.TakeUploads();
    Profile().OnEnterGameScene();
    EXPECT_EQ(calls, "stop start1 ");
    EXPECT_THAT(server.TakeUploads(), testing::IsEmpty());
}

TEST_F(LuaProfileTest, AModeChosenBeforeTheScriptsRunStartsWithThem) {
    Profile().SetIsAutoLuaProfile(false, true, false);
    panel.Open(Profile());
    hasStarted = true;
    RunFrame();
    panel.Click("LuaMemory");
    GiveActions();
    EXPECT_EQ(calls, "start2 ");
    EXPECT_EQ(panel.Labels(), "own|开始Cpu|结束Mem|开始监测|");
}

TEST_F(LuaProfileTest, DevicesAddUpInOneSummary) {
    std::string section;
    GiveActions();
    EXPECT_EQ(Report(section), "ok ");
    EXPECT_EQ(section, "") << "nothing runs";
    Profile().SetIsAutoLuaProfile(true, true, true);
    Profile().Start();
    EXPECT_EQ(calls, "start2 ");
    Profile().OnClickSummaryProfileBtn();
    text = "isle,Walk,5,50,1,10,100\nisle,Talk,1,2,3,4,5\nshort,1,2\nisle,Bad,1,x,3,4,5";
    EXPECT_EQ(Report(section), "ok thanks");
    EXPECT_EQ(section, "\n【LuaSummaryProfile】\n热点函数个数：2, \n");
    EXPECT_EQ(server.Get("title_luasummary.csv"),
              "tag, name, costTime(ms), totalCostTime(ms), costMem(kb), totalCostMem(kb), totalCount\n" + text + '\n');
    EXPECT_EQ(Summary(), head + "isle,Walk,5,50,1,10,100,1\nisle,Talk,1,2,3,4,5,1\n");

    WebGLProfiles::OnGameStop();
    GiveActions();
    Profile().Start();
    Profile().OnClickSummaryProfileBtn();
    text = "isle,Walk,4,60,1,9,200\nwood,Walk,1,1,1,1,1";
    EXPECT_EQ(Report(section), "ok thanks");
    EXPECT_EQ(Summary(), head + "isle,Walk,5,60,1,10,200,2\nisle,Talk,1,2,3,4,5,1\nwood,Walk,1,1,1,1,1,1\n");

    const std::string marked = head + "isle,Walk,5,60,1,10,200,2\n【ignore】isle,Talk,1,2,3,4,5,1\nbad,Line,,,,,\n";
    server.Put("alldevice_lua_summary_kp62_cn_dev.csv", marked);
    server.refusedDownload = "lua_summary";
    EXPECT_THAT(Report(section), testing::StartsWith("failed 合并汇总记录失败，"));
    EXPECT_EQ(Summary(), marked);
    server.refusedDownload.clear();
    text = "isle,Talk,9,9,9,9,9";
    EXPECT_EQ(Report(section), "ok thanks");
    EXPECT_EQ(Summary(), head + "isle,Walk,5,60,1,10,200,2\nisle,Talk,9,9,9,9,9,1\n");
    EXPECT_EQ(server.Get("alldevice_lua_ignore_kp62_cn_dev.csv"), "ignoreFunction\nTalk\n");
    EXPECT_EQ(Report(section), "ok thanks");
    EXPECT_EQ(Summary(), head + "isle,Walk,5,60,1,10,200,2\n");
}

}    // namespace
}    // namespace client
