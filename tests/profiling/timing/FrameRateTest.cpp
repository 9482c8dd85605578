#include <chrono>
#include <cmath>
#include <thread>

#include "engine/base/Stopwatch.h"
#include "profiling/HubFixture.h"
#include "profiling/timing/FrameTimes.h"
#include "profiling/timing/WebGLFpsProfile.h"

namespace client {
namespace {

class FrameRateTest : public HubFixture {
protected:
    WebGLFpsProfile& fps = WebGLProfiles::GetProfile<WebGLFpsProfile>();
    const std::string head = "AvgFPS, FrameTime(ms), LuaTime(ms), Event\n";
};

TEST_F(FrameRateTest, EachSecondHasItsRateItsSlowestFrameAndItsEvents) {
    WebGLProfiles::OnOtherEvent("before the start");
    fps.Start();
    RunFrames(32, 1.0 / 32);
    WebGLProfiles::OnOtherEvent("storm, at\nsea");
    WebGLProfiles::OnRoleLevelUp(12);
    RunFrames(16, 1.0 / 32);
    RunFrames(1, 0.5);
    const std::string first = "32.0,31.25,0,storm  at sea;OnRoleLevelUp 12;", second = "\n17.0,500,0,\n";
    EXPECT_EQ(Report<WebGLFpsProfile>("fps_graph.csv"), head + first + "Show{AvgFps:24.5 1%Low:-1}" + second);

    // The next report contains everything once. It has over 100 frames, so it also has a rate for the slowest 1%.
    fps.Start();
    RunFrames(96, 1.0 / 32);
    std::string text = "before";
    fps.GenerateReport(text, Note());
    EXPECT_EQ(text, "before\n【CPU性能】\n平均帧率: 29.0f,  1%Low：2.0f\nLua平均耗时: 0ms,  最大耗时：0ms\n");
    host.Answer();
    const std::string third = "32.0,31.25,0,\n";
    EXPECT_EQ(host["title_fps_graph.csv"], head + first + "Show{AvgFps:29 1%Low:2}" + second + third + third + third);
    EXPECT_THAT(outcomes, testing::ElementsAre("ok thanks", "ok thanks"));
}

TEST_F(FrameRateTest, AStalledFrameIsReportedWithItsFullLength) {
    fps.Start();
    Clock::SetStep(0);
    Clock::Advance(0);
    // The first frame only moves the clock to the middle of a second, so that the others belong to one record.
    const double first = 4.5 + std::ceil(Clock::Seconds()) - Clock::Seconds();
    for (const double seconds : {first, 0.5, 0.5, 2.0}) {
        Clock::Advance(seconds);
        Clock::BeginFrame();
        SRPEngine::ExecuteUpdate();
        if (seconds < 4) WebGLProfiles::Update();
    }
    EXPECT_THAT(Report<WebGLFpsProfile>("fps_graph.csv"), testing::HasSubstr("1.0,2000,0,Show{AvgFps:1 "));
}

TEST_F(FrameRateTest, APausedGameHasNoFrameRate) {
    fps.Start();
    Clock::SetScale(0);
    RunFrames(64, 1.0 / 32);
    Clock::SetScale(1);
    EXPECT_EQ(Report<WebGLFpsProfile>("fps_graph.csv"), head + "0.0,0,0,Show{AvgFps:-1 1%Low:-1}\n0.0,0,0,\n");
}

TEST_F(FrameRateTest, TheCostOfMessagesIsThatOfTheWorstFrameOfTheSecond) {
    fps.Start();
    RunFrames(1, 1.0 / 64);
    std::int64_t worst = 0;    // the longest frame, measured from outside
    for (int frame = 0; frame < 3; ++frame) {
        const Stopwatch watch;
        WebGLProfiles::OnNetClientProcessReadBufferBegin();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        WebGLProfiles::OnNetClientProcessReadBufferEnd();
        RunFrames(1, 1.0 / 64);
        worst = std::max(worst, watch.GetTicks() / 1000);
    }
    RunFrames(60, 1.0 / 64);
    const std::string text = Report<WebGLFpsProfile>("fps_graph.csv");
    int cost = 0;
    ASSERT_EQ(std::sscanf(text.c_str() + head.size(), "64.0,15.625,%d,", &cost), 1) << text;
    EXPECT_GE(cost, 20);
    EXPECT_LE(cost, worst) << "frames are not added up";
}

TEST(FrameTimesTest, HoldTheLastHour) {
    FrameTimes times;
    EXPECT_EQ(times.GetAverageFps(), -1);
    for (int i = 0; i < 99; ++i) times.Add(0.5f);
    EXPECT_EQ(times.GetLowFps(0.01f), -1);
    times.Add(0.5f);
    EXPECT_EQ(times.GetLowFps(0.01f), 2);
    for (int i = 0; i < 216001; ++i) times.Add(1.0f / 64);    // one more than an hour has at 60 a second
    EXPECT_EQ(times.GetAverageFps(), 64);
    EXPECT_EQ(times.GetLowFps(0.01f), 64) << "the slow ones are gone";
    times.Add(0.5f);
    times.Clear();
    EXPECT_EQ(times.GetAverageFps(), -1);
}

}    // namespace
}    // namespace client
