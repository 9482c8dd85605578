#include <gtest/gtest.h>

#include <thread>

#include "core/log/WebGLLogs.h"
#include "core/schedule/SRPTime.h"
#include "engine/base/Clock.h"
#include "engine/graphics/drawing/RenderTrace.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/Executers.h"
#include "render/kernel/SRPEngine.h"
#include "render/kernel/SRPScheduler.h"
#include "render/kernel/WebGLJobs.h"
#include "render/pipeline/DescribePipeline.h"
#include "render/pipeline/PipelineContext.h"
#include "render/settings/QevRenderPipelineAsset.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class KernelTest : public testing::Test {
protected:
    void SetUp() override {
        DescribeObjects();
        DescribeKernel();
        DescribePipeline();
        Clock::SetStep(0.25);
        SRPEngine::isAutoUpdate = true;
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        log.Clear();
    }
    void TearDown() override {
        SRPEngine::DisposeEngine();
        Scene::Clear();
        WebGLLogs::OnGameStop();
        Clock::SetStep(0);
    }
    auto Note(const std::string& what) {
        return [this, what] { notes += what; };
    }
    std::string Frame() {
        notes.clear();
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
        FinishDestroys();
        return notes;
    }

    SRPScheduler& scheduler = SRPScheduler::Instance();
    std::string notes;
    CapturedLog log;
};

TEST_F(KernelTest, TheTimeStaysTheSameWithinAFrame) {
    Frame();
    const int frame = SRPTime::GetFrameCount();
    const float time = SRPTime::GetFrameTime();
    Clock::Advance(5);
    EXPECT_EQ(SRPTime::GetFrameTime(), time);
    EXPECT_EQ(SRPTime::GetLogerTimeStr(), MakeLogTimeStamp(SRPTime::GetFrameDateTimeNow(), frame));
    Frame();
    EXPECT_EQ(SRPTime::GetFrameCount(), frame + 1);
    EXPECT_FLOAT_EQ(SRPTime::GetFrameTime(), time + 5.25f);

    EXPECT_EQ(MakeLogTimeStamp({.hour = 9, .minute = 5, .second = 3, .millisecond = 7}, 1000), "【09:05:03.07-1】");
    EXPECT_EQ(MakeLogTimeStamp({.hour = 12, .millisecond = 250}, 998), "【12:00:00.250-998】");
}

TEST_F(KernelTest, TheRootDrivesTheEngineOnceItHasTakenOver) {
    const int frame = SRPTime::GetFrameCount();
    const int engineFrame = SRPEngine::FrameCount;
    SRPEngine::isAutoUpdate = false;
    Frame();
    EXPECT_EQ(SRPTime::GetFrameCount(), frame);
    EXPECT_EQ(SRPEngine::FrameCount, engineFrame + 1);
    SRPEngine::ExecuteUpdate();
    EXPECT_EQ(SRPTime::GetFrameCount(), frame + 1);
    EXPECT_TRUE(log.Lines().empty());

    SRPEngine::isAutoUpdate = true;
    SRPEngine::ExecuteUpdate();
    EXPECT_EQ(SRPTime::GetFrameCount(), frame + 2);
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{"[SRPEngine] ExecuteUpdateEngine, 必须关掉isAutoUpdate才能调用该方法!"}));
}

TEST_F(KernelTest, ADelayFromAListenerWaitsOnePassAndAnyOtherTwo) {
    scheduler.Delay(Note("outside "));
    const auto first = scheduler.AddFrameListener([&] {
        if (notes.empty()) scheduler.Delay(Note("listener "));
        notes += ".";
    });
    scheduler.PostTask([&] { scheduler.Delay(Note("task ")); });
    EXPECT_EQ(Frame(), ".");
    scheduler.RemoveFrameListener(first);
    EXPECT_EQ(Frame(), "outside listener ");
    EXPECT_EQ(Frame(), "task ");

    // A delay of 0 seconds is over in the same frame.
    scheduler.AddFrameListener([&] { scheduler.Delay(Note("x"), 0); });
    EXPECT_EQ(Frame(), "x");
}

TEST_F(KernelTest, ARestartDropsAllWorkAndStopsTheRoutines) {
    const auto addWork = [&] {
        scheduler.AddFrameListener(Note("listener "));
        scheduler.Delay(Note("next "));
        scheduler.Delay(Note("later "), 0.25f);
        std::thread([&] { scheduler.PostTask(Note("posted ")); }).join();
    };
    addWork();
    scheduler.RunRoutine([](std::string& notes) -> Routine {
        for (;;) {
            co_await NextFrame();
            notes += "routine ";
        }
    }(notes));
    scheduler.PostTask([&] {
        SRPEngine::DisposeEngine();
        addWork();
    });
    scheduler.PostTask(Note("never "));
    const int frame = SRPTime::GetFrameCount();
    EXPECT_EQ(Frame(), "listener posted ");
    EXPECT_EQ(Frame(), "");
    SRPEngine::StartUpEngine();
    SRPEngine::StartUpEngine();
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"[SRPEngine] StartUp"});
    EXPECT_EQ(Frame() + Frame() + Frame(), "");
    EXPECT_EQ(SRPTime::GetFrameCount(), frame + 4);
    EXPECT_TRUE(SRPEngine::isEngineRunning);
}

TEST_F(KernelTest, AFailureCostsOneCallAndIsLogged) {
    scheduler.AddFrameListener([] { throw std::runtime_error("listener broke"); });
    scheduler.AddFrameListener(Note("on "));
    for (int i = 0; i < 12; ++i) EXPECT_EQ(Frame(), "on ");
    EXPECT_EQ(log.Lines(), std::vector<std::string>(10, "listener broke"));
    log.Clear();
    scheduler.PostTask([] { throw std::runtime_error("task broke"); });
    scheduler.PostTask(Note("and on"));
    EXPECT_EQ(Frame(), "on and on");
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"task broke"});
}

TEST_F(KernelTest, ALongLoopIsCutIntoFrames) {
    struct Body : IWebGLJobBody {
        explicit Body(std::string& notes) : notes(notes) {}
        void Execute(int index) override { notes += std::to_string(index); }
        std::string& notes;
    };
    WebGLJobs::Instance().Add({.webGLJobBody = std::make_shared<Body>(notes), .length = 10, .loopCountInFrame = 4});
    WebGLJobs::Instance().Add({.webGLJobBody = std::make_shared<Body>(notes), .length = 0, .loopCountInFrame = 4});
    EXPECT_EQ(Frame(), "0123");
    EXPECT_EQ(Frame(), "4567");
    EXPECT_EQ(Frame(), "89");
    EXPECT_TRUE(WebGLJobs::Instance().IsEmpty());
}

TEST_F(KernelTest, StepsRunInTheOrderOfTheirRegistration) {
    struct Step : IExecute {
        Step(std::string& notes, char name) : notes(notes), name(name) {}
        void Execute(ProcessStep step, PipelineContext&) override { (notes += name) += std::to_string(static_cast<int>(step)); }
        std::string& notes;
        char name;
    };
    Step a(notes, 'a'), b(notes, 'b');
    Executers& executers = Executers::Instance();
    executers.AddExecuter(a, false);
    executers.AddExecuter(b, true);
    executers.AddExecuter(a, true);
    EXPECT_EQ(log.Lines(), std::vector<std::string>{"[Executers] AddExecuter，不允许重复添加Executer"});
    PipelineContext context;
    const auto runAll = [&] {
        notes.clear();
        for (int step = 0; step < 6; ++step) executers.Execute(static_cast<ProcessStep>(step), context);
        return notes;
    };
    EXPECT_EQ(runAll(), "a0b0a1b1a2b2a3b3a4b4a5b5");
    context.isEditModeCamera = true;
    EXPECT_EQ(runAll(), "a0b0b1a2b2b3a4b4a5b5");
    executers.RemoveExectuter(a);
    executers.RemoveExectuter(a);
    EXPECT_EQ(runAll(), "b0b1b2b3b4b5");
}

TEST_F(KernelTest, RegisteredAssetsEndWithTheSceneOrTheRestart) {
    const Ref<Object> ofScene = SceneObject::CreateTemplate("a"), ofGame = SceneObject::CreateTemplate("b"),
                      kept = SceneObject::CreateTemplate("c");
    SRPEngine::AddAsset(ofScene, true);
    SRPEngine::AddAsset(ofScene, true);
    SRPEngine::AddAsset(ofGame, false);
    SRPEngine::AddAsset(kept, true);
    SRPEngine::RemoveAsset(kept);
    SRPEngine::OnPrepareChangeScene();
    EXPECT_FALSE(ofScene);
    EXPECT_TRUE(ofGame);
    SRPEngine::UnloadAllAssets();
    EXPECT_FALSE(ofGame);
    EXPECT_TRUE(kept);
}

TEST_F(KernelTest, ADisposedEngineLeavesABlackScreenAndItsPipelineForTheNextStart) {
    const Ref<RenderPipelineAsset> standard = RenderPipelineAsset::GetActive();
    const Ref<RenderPipelineAsset> ofQualityLevel = MakeAsset<QevRenderPipelineAsset>();
    RenderPipelineAsset::SetActive(ofQualityLevel);
    EXPECT_EQ(SRPEngine::GetPipelineAsset(), ofQualityLevel.Get());

    std::string trace;
    RenderTrace::WriteTo(&trace);
    SRPEngine::DisposeEngine();
    RenderTrace::WriteTo(nullptr);
    EXPECT_NE(trace.find("clear"), std::string::npos) << trace;
    EXPECT_TRUE(standard);
    EXPECT_EQ(RenderPipelineAsset::GetActive(), standard);
}

}    // namespace
}    // namespace client
