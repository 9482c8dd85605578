#include "profiling/logs/WebGLLoginLog.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "profiling/ReportHost.h"

namespace client {
namespace {

TEST(LoginLog, RecordsUntilTheGameScene) {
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
    WebGLLoginLog::OnGameStop();
    Clock::SetStep(0);
}

}    // namespace
}    // namespace client
