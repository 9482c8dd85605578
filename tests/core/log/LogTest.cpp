#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/ServiceCalls.h"
#include "core/log/WebGLLogs.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class LogTest : public testing::Test {
protected:
    void SetUp() override {}
    void TearDown() override {
        Log::SetEnabled(true);
        WebGLLogs::OnGameStop();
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
    static bool isRepeated = false;
    if (std::exchange(isRepeated, true)) GTEST_SKIP() << "after a flood, the log can't be reopened in this process";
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

}    // namespace
}    // namespace client
