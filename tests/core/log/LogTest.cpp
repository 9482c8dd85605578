#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/ServiceCalls.h"
#include "core/log/WebGLLoginLog.h"
#include "core/log/WebGLLogs.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "profiling/ReportHost.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"
#include "render/kernel/SRPTime.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class LogTest : public testing::Test {
protected:
    void SetUp() override {}
    void TearDown() override {
        Log::SetEnabled(true);
        WebGLLogs::OnGameStop();
        WebGLLoginLog::OnGameStop();
        Clock::SetStep(0);
    }
    CapturedLog log;
};

TEST_F(LogTest, ARepeatedErrorIsLoggedOnceOrTenTimes) {
    for (int i = 0; i < 12; ++i) {
        WebGLLogs::LogError(WebGLLogType::Error_More, "again");
        WebGLLogs::LogError(WebGLLogType::Error_One, i == 0 ? "first" : "other", "tag");
    }
    EXPECT_EQ(std::ranges::count(log.Lines(), "again"), 10);
    EXPECT_EQ(std::ranges::count(log.Lines(), "first"), 1);
    EXPECT_EQ(log.Lines().size(), 11u);
    for (int i = 0; i < 12; ++i) WebGLLogs::LogError(WebGLLogType::Error, "each");
    EXPECT_EQ(log.Lines().size(), 23u);
    WebGLLogs::OnGameStop();
    WebGLLogs::LogError(WebGLLogType::Error_One, "anew", "tag");
    EXPECT_EQ(log.Last(), "anew");
}

TEST_F(LogTest, AServiceThatHoldsUpTheFrameIsNamed) {
    Clock::SetStep(0.05);
    for (const double seconds : {0.2, 0.3}) RunService("Packs::Read()", [&] { Clock::Advance(seconds); });
    EXPECT_THAT(log.Lines(), testing::ElementsAre("Packs::Read() held up the frame for 300 ms"));
}

TEST_F(LogTest, AFloodOfMessagesEndsTheLog) {
    DescribeObjects();
    DescribeKernel();
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    const int ear =
        Log::AddListener([](std::string_view, std::string_view, LogType) { WebGLLogs::OnEngineErrorMessageReceived(); });
    const auto flood = [](int frames) {
        for (int i = 0; i < frames; ++i) {
            SRPEngine::ExecuteUpdate();
            Log::Error("a");
            Log::Info("b");
        }
    };
    flood(100);
    SRPEngine::ExecuteUpdate();    // one quiet frame
    flood(100);
    EXPECT_TRUE(Log::IsEnabled());
    Log::SetEnabled(false);
    WebGLLogs::ReopenLog();
    EXPECT_TRUE(Log::IsEnabled());
    flood(1);
    EXPECT_FALSE(Log::IsEnabled());
    WebGLLogs::ReopenLog();
    EXPECT_FALSE(Log::IsEnabled()) << "after a flood it stays off";
    EXPECT_THAT(log.Lines(),
                testing::Contains("[WebGLLogs] 正在每帧狂刷日志或报错，为了防止崩溃和卡顿，将停止日志输出,  BigBug！！！！"));
    Log::RemoveListener(ear);
    SRPEngine::DisposeEngine();
    Scene::Clear();
}

TEST_F(LogTest, TheLoginLogRecordsUntilTheGameScene) {
    ReportHost host;
    Clock::SetStep(0.5);
    const auto wait = [] { Clock::Advance(0.5 + std::ceil(Clock::Seconds()) - Clock::Seconds()); };
    wait();
    const int start = static_cast<int>(Clock::Seconds());
    const auto at = [&](double seconds) { return ToText(static_cast<float>(start + seconds)); };

    WebGLLoginLog::LogStep("closed");
    WebGLLoginLog::Open();
    WebGLLoginLog::LogStep("begin");
    WebGLLoginLog::LogReqDownload("bundle", 1023);
    Clock::Advance(2);
    WebGLLoginLog::LogReqDownload("bundle", 1023);
    WebGLLoginLog::LogDownloadComplete("bundle", 3 << 20);
    WebGLLoginLog::LogDownloadComplete("unasked", 2048);
    WebGLLoginLog::LogWWW("http://a", 0);
    WebGLLoginLog::LogSocketMsg("hello");
    WebGLLoginLog::TryCompleteLoginLog();
    WebGLLoginLog::LogStep("late");

    std::string report = "before";
    std::string answer;
    WebGLLoginLog::GenerateReport(report, [&](bool ok, const std::string& info) { answer = (ok ? "ok " : "failed ") + info; });
    host.Answer();
    EXPECT_EQ(answer, "ok thanks");
    EXPECT_EQ(report, "before\n【Login】\n待完善\n");
    const std::string first = at(0.5), second = at(2.5);
    EXPECT_EQ(host.uploads.front().type, "application/txt");
    EXPECT_EQ(host["title_login_alllog.txt"],
              "下载总数:4, 总大小:3M, 总时间:2\nWWW总数:1\nCPU耗时:0\n"
              "【Step " +
                  first +
                  "】begin\n"
                  "【ReqDownload " +
                  first +
                  "】bundle, size=0kb\n"
                  "【ReqDownload " +
                  second +
                  "】bundle, size=0kb\n"
                  "【DownloadEnd " +
                  second +
                  "】bundle, size=3072kb, time=2\n"
                  "【DownloadEnd " +
                  second +
                  "】unasked, size=2kb, time=0\n"
                  "【WWW " +
                  second +
                  "】http://a, size=0kb\n"
                  "【Socket " +
                  second + "】hello\n");
}

}    // namespace
}    // namespace client
