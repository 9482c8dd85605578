#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "profiling/ReportServer.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/logs/WebGLErrorLogProfile.h"

namespace client {
namespace {

using testing::ElementsAre;

class ErrorLogTest : public testing::Test {
protected:
    ErrorLogTest() { server.RunFrame(); }

    static WebGLErrorLogProfile& Profile() { return WebGLProfiles::GetProfile<WebGLErrorLogProfile>(); }
    /// Simulates another device, or a restart of this one.
    static void Restart() {
        WebGLProfiles::OnGameStop();
        Profile().Start();
    }
    static void Write(const std::string& text, LogType type = LogType::Error, const std::string& trace = {}) {
        Log::Write(type, text, trace);
    }
    /// Reports the new messages, and returns the result.
    std::string Report() {
        server.outcome.clear();
        Profile().ReportLog(server.Note());
        server.RunUntilDone();
        return server.outcome;
    }
    std::string Summary() { return server.Get("alldevice_errorlog_summary_kp62_cn_dev.csv"); }
    std::string Ignored() { return server.Get("alldevice_errorlog_ignore_kp62_cn_dev.csv"); }

    ReportServer server;
    const std::string head = "time,message,stacktrace,reportTimes\n";
};

TEST_F(ErrorLogTest, SplitsMessagesIntoTextAndStackTrace) {
    Write("too early");
    Profile().Start();
    const std::string stamp = SRPTime::GetLogerTimeStr();
    const struct {
        std::string text, trace;
        LogType type;
        std::string line;    // in the report, after the time stamp
    } cases[] = {
        {" a, b,c ", "", LogType::Error, "a， b，c "},
        {"low", "at x, y", LogType::Warning, "low stackTrace: at x， y"},
        {stamp + "  two " + stamp + "stamps", "at x", LogType::Exception, "two stamps"},
        {"[Lua报错] a.lua:1: no\r\nvalue\nstack traceback:\n\tin b", "at x", LogType::Exception,
         "[Lua报错] a.lua:1: novalue stackTrace: \n\tin bat x"},
        {"plain", "", LogType::Log, ""},
        {"asserted", "", LogType::Assert, ""},
    };
    std::string expected;
    for (const auto& one : cases) {
        Write(one.text, one.type, one.trace);
        if (!one.line.empty()) expected += stamp + ' ' + one.line + '\n';
    }
    Profile().ConsoleErrorLog("of the page");
    expected += stamp + " of the page stackTrace: [Console.JS]\n";
    Profile().SetUseStackTrace(false);
    Write("short", LogType::Error, "at x");
    expected += stamp + " short\n";
    std::string analysis;
    Profile().GenerateReport(analysis, server.Note());
    server.RunUntilDone();
    EXPECT_EQ(server.Get("title_errorlog.txt"), expected);
    EXPECT_EQ(analysis, "\n【ErrorLog】\n日志数: 6,  Lua报错：1, \n");
    EXPECT_THAT(server.TakeUploads(),
                ElementsAre("title_errorlog.txt application/txt", "alldevice_errorlog_summary_kp62_cn_dev.csv application/csv",
                            "alldevice_errorlog_ignore_kp62_cn_dev.csv application/csv"));

    Profile().Stop(server.Note());
    Profile().ConsoleErrorLog("too late");
    Write("too late");
    EXPECT_EQ(Report(), "ok ") << "nothing is new";
    EXPECT_THAT(server.TakeUploads(), testing::IsEmpty());
}

TEST_F(ErrorLogTest, DevicesAddUpInOneSummary) {
    Profile().Start();
    const std::string stamp = SRPTime::GetLogerTimeStr();
    for (const char* text : {"a", "b", "a", "two\nlines"}) Write(text);
    EXPECT_EQ(Report(), "ok thanks");
    EXPECT_EQ(Summary(), head + stamp + ",a,,2\n" + stamp + ",b,,1\n" + stamp + ",two【换行】lines,,1\n");
    EXPECT_EQ(Ignored(), "ignoreMessage\n");

    Restart();
    for (const char* text : {"b", "two\nlines", "c"}) Write(text, LogType::Warning, "at\nx");
    EXPECT_EQ(Report(), "ok thanks");
    const std::string later = SRPTime::GetLogerTimeStr();
    EXPECT_THAT(Summary(),
                testing::StartsWith(head + stamp + ",a,,2\n" + stamp + ",b,,2\n" + stamp + ",two【换行】lines,,2\n【"));
    EXPECT_THAT(Summary(), testing::EndsWith("】,c,at【换行】x,1\n"));
}

TEST_F(ErrorLogTest, RowsMarkedAsIgnoredAreRemovedForGood) {
    server.Put("alldevice_errorlog_summary_kp62_cn_dev.csv",
               head +
                   "【ignore】【1】,known,,7\r\n【2】,useful,,2147483647\r\n【3】,known,,1\r\n【4】,old,,1\r\n【5】,old,,"
                   "1\r\n【6】,no count,\r\n");
    server.Put("alldevice_errorlog_ignore_kp62_cn_dev.csv", "ignoreMessage\r\nboring\r\n\r\n");
    Profile().Start();
    for (const char* text : {"boring", "known", "useful", "old"}) Write(text);
    EXPECT_EQ(Report(), "ok thanks");
    EXPECT_EQ(Summary(), head + "【2】,useful,,2147483647\n【3】,known,,2\n【4】,old,,2\n【5】,old,,2\n【6】,no count,,0\n");
    EXPECT_EQ(Ignored(), "ignoreMessage\nboring\nknown\n");
    Write("known");
    EXPECT_EQ(Report(), "ok thanks");
    EXPECT_THAT(Summary(), testing::Not(testing::HasSubstr("known")));
    EXPECT_EQ(Ignored(), "ignoreMessage\nboring\nknown\n");
}

TEST_F(ErrorLogTest, AFailureKeepsTheSummaryAndTheMessages) {
    const std::string old = head + "【1】,old,,5\n";
    server.Put("alldevice_errorlog_summary_kp62_cn_dev.csv", old);
    Profile().Start();
    Write("new");
    server.refusedUpload = "title_errorlog";
    EXPECT_EQ(Report(), "failed the disk is full");
    server.refusedUpload = "summary";
    EXPECT_EQ(Report(), "failed 合并汇总记录失败，the disk is full");
    server.refusedUpload.clear();
    for (const char* file : {"errorlog_ignore", "errorlog_summary"}) {
        server.refusedDownload = file;
        server.TakeUploads();
        EXPECT_THAT(Report(), testing::StartsWith("failed 合并汇总记录失败，"));
        EXPECT_THAT(server.TakeUploads(), ElementsAre("title_errorlog.txt application/txt")) << file;
    }
    EXPECT_EQ(Summary(), old);
    server.refusedDownload.clear();
    EXPECT_EQ(Report(), "ok thanks");
    EXPECT_THAT(Summary(), testing::MatchesRegex(head + "【1】,old,,5\n.*,new,,1\n"));
}

TEST_F(ErrorLogTest, NothingIsLostOrCountedTwiceWhileAReportIsOnItsWay) {
    Profile().Start();
    Write("first");
    Profile().ReportLog(server.Note());
    for (const char* step : {"title_errorlog", "errorlog_summary"}) {
        server.heldUpload = step;
        for (int i = 0; i < 50; ++i) server.RunFrame();
        Write("meanwhile");
        Profile().ReportLog(server.Note());
    }
    server.heldUpload.clear();
    server.RunUntilDone();
    EXPECT_EQ(server.outcome, "ok thanks, ok thanks, ok thanks");
    EXPECT_THAT(Summary(), testing::MatchesRegex(head + ".*,first,,1\n.*,meanwhile,,2\n"));
    EXPECT_THAT(server.Get("title_errorlog.txt"), testing::MatchesRegex(".* meanwhile\n.* meanwhile\n"));
}

TEST_F(ErrorLogTest, OnlyUnreadableLinesOfATableAreLost) {
    Profile().Start();
    std::string huge = head;
    for (int i = 0; i < 50000; ++i) huge += "【1】,message " + std::to_string(i) + ",,1\n";
    const std::pair<std::string, std::size_t> tables[] = {{"", 0},
                                                          {"\n\n,\n,,\n", 1},
                                                          {head + "【1】,a,b,x\n【1】,a,b,99999999999\n【1】,a,b,-3", 1},
                                                          {std::string(5000, '\0'), 0},
                                                          {huge, 50000}};
    for (const auto& [table, kept] : tables) {
        server.Put("alldevice_errorlog_summary_kp62_cn_dev.csv", table);
        Write("new");
        EXPECT_EQ(Report(), "ok thanks");
        EXPECT_GE(static_cast<std::size_t>(std::ranges::count(Summary(), '\n')), kept + 2);
        EXPECT_THAT(Summary(), testing::HasSubstr(",new,,1\n"));
    }
}

TEST_F(ErrorLogTest, ATableThatIsTooLongLosesItsRarestRows) {
    std::string table = head;
    for (int i = 1; i <= 340; ++i) table += Format("【1】,message {0},{1},{0}\n", i, std::string(100000, 'x'));
    server.Put("alldevice_errorlog_summary_kp62_cn_dev.csv", table);
    Profile().Start();
    Write("message 340");
    EXPECT_EQ(Report(), "ok thanks");
    const std::string merged = Summary();
    EXPECT_LT(merged.size(), std::size_t{5000000});
    EXPECT_EQ(merged.find("message 299,"), std::string::npos);
    EXPECT_NE(merged.find("message 300,"), std::string::npos);
    EXPECT_TRUE(merged.ends_with("xx,341\n"));
}

TEST_F(ErrorLogTest, NoFrameWaitsForAMerge) {
    SharedSummary summary("alldevice_test", "ignored");
    summary.Merge([](const auto&, IgnoreList&) { return Format("on the main thread: {0}", MainThread::IsCurrent()); },
                  server.Note());
    server.RunUntilDone();
    EXPECT_EQ(server.Get("alldevice_test_summary_kp62_cn_dev.csv"), "on the main thread: False");
    summary.Merge([](const auto&, IgnoreList&) -> std::string { throw std::bad_alloc(); }, server.Note());
    server.RunUntilDone();
    EXPECT_EQ(server.outcome, "ok thanks, failed 合并汇总记录失败，std::bad_alloc");
}

TEST_F(ErrorLogTest, AFloodEndsAfterTenThousandMessages) {
    Profile().Start();
    for (int i = 0; i < 10010; ++i) Profile().ConsoleErrorLog("flood " + std::to_string(i));
    EXPECT_EQ(Report(), "ok thanks");
    EXPECT_EQ(std::ranges::count(server.Get("title_errorlog.txt"), '\n'), 10000);
    Write("one more");
    EXPECT_EQ(Report(), "ok ");
}

TEST_F(ErrorLogTest, NoCallbackIsCalledAfterARestart) {
    // At each point of a report: its upload, both downloads, and the upload of the summary.
    for (int frames = 0; frames < 12; ++frames) {
        Restart();
        Write("one");
        bool isCalled = false;
        Profile().ReportLog([&](bool, const std::string&) { isCalled = true; });
        for (int i = 0; i < frames && !isCalled; ++i) server.RunFrame();
        const bool wasCalled = isCalled;
        WebGLProfiles::OnGameStop();
        Write("nobody listens");
        for (int i = 0; i < 5; ++i) server.RunFrame();
        EXPECT_EQ(isCalled, wasCalled);
    }
}

}    // namespace
}    // namespace client
