#include <gtest/gtest.h>

#include <thread>

#include "core/DescribeCore.h"
#include "core/schedule/Scheduler.h"
#include "core/schedule/SdkScheduler.h"
#include "engine/base/Clock.h"
#include "engine/lua/Modules.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "support/CapturedLog.h"

namespace client {
namespace {

class SchedulerTest : public testing::Test {
protected:
    void SetUp() override {
        DescribeObjects();
        DescribeCore();
        Clock::SetStep(0.25);
    }
    void TearDown() override {
        Scene::Clear();
        Clock::SetStep(0);
    }
    static void RunFrame() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        FrameCalls::RunRoutines();
        FinishDestroys();
    }
    auto Note(const std::string& what) {
        return [this, what] { notes += what; };
    }
    /// Runs a frame, and returns what it has noted.
    std::string Frame() {
        notes.clear();
        RunFrame();
        return notes;
    }

    std::string notes;
    CapturedLog log;
};

TEST_F(SchedulerTest, AFrameRunsListenersThenPostedThenDelayedThenDueWork) {
    Scheduler::Delay(Note("due "), 0.25f);
    Scheduler::Delay([this] {
        notes += "next ";
        Scheduler::Delay(Note("afterwards "));
    });
    std::thread([this] { Scheduler::PostTask(Note("posted ")); }).join();
    Scheduler::AddFrameListener([this] {
        notes += "listener ";
        if (notes == "listener ") Scheduler::Delay(Note("same frame "));
    });
    RunFrame();
    EXPECT_EQ(notes, "") << "nothing runs without the component";

    Scheduler::Instance();
    EXPECT_EQ(Frame(), "listener posted next same frame due ");
    EXPECT_EQ(Frame(), "listener afterwards same frame ");
}

TEST_F(SchedulerTest, DelaysEndInTheirOrderOnceRealTimeHasReachedThem) {
    Scheduler::Instance();
    // Frames are a quarter of a second apart. Delays end well before them, because the time since the start is rounded.
    Scheduler::Delay(Note("b"), 0.4f);
    Scheduler::Delay(Note("c"), 0.65f);
    Scheduler::Delay(Note("a"), 0.15f);
    Scheduler::Delay(Note("d"), 0.4f);
    EXPECT_EQ(Frame(), "a");
    EXPECT_EQ(Frame(), "bd");
    EXPECT_EQ(Frame(), "c");
}

TEST_F(SchedulerTest, ListenersAndTasksMayChangeTheListsDuringAPass) {
    Scheduler::Instance();
    Scheduler::FrameListener first = 0, second = 0;
    first = Scheduler::AddFrameListener([&] {
        notes += "first ";
        Scheduler::RemoveFrameListener(first);
        Scheduler::RemoveFrameListener(second);
        Scheduler::RemoveFrameListener(second);
    });
    second = Scheduler::AddFrameListener(Note("second "));
    Scheduler::AddFrameListener(Note("third "));
    Scheduler::Delay([this] {
        notes += "clearing ";
        Scheduler::Clear();
    });
    Scheduler::Delay(Note("never "));
    EXPECT_EQ(Frame(), "first third clearing ");
    EXPECT_EQ(Frame(), "third ") << "listeners stay";
}

TEST_F(SchedulerTest, AFailureIsLoggedByOneSchedulerAndIgnoredByTheOther) {
    const auto fail = [this] {
        notes += "x";
        throw std::runtime_error("it broke");
    };
    Scheduler::Instance();
    const auto listener = Scheduler::AddFrameListener(fail);
    Scheduler::Delay(fail);
    Scheduler::Delay(Note("on"));
    EXPECT_EQ(Frame(), "xxon");
    EXPECT_EQ(Frame(), "x") << "a failing listener stays";
    EXPECT_EQ(log.Lines(), std::vector<std::string>(3, "it broke"));

    Scheduler::RemoveFrameListener(listener);
    log.Clear();
    SdkScheduler::PostTask(Note("early "));
    SdkScheduler::Instance();
    SdkScheduler::AddFrameListener(fail);
    SdkScheduler::PostTask(fail);
    SdkScheduler::PostTask(Note("on"));
    EXPECT_EQ(Frame(), "xearly xon") << "work posted before the component exists is kept";
    EXPECT_EQ(Frame(), "") << "a failing listener is removed";
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(SchedulerTest, WorkRunsOnceEvenWithSeveralComponents) {
    Scheduler::Instance();
    SceneObject::Create("copy").AddComponent<Scheduler>();
    Scheduler::AddFrameListener(Note("once"));
    EXPECT_EQ(Frame(), "once");
    Destroy(Scene::Find("copy"));
    EXPECT_EQ(Frame(), "once");
    Destroy(&Scheduler::Instance());
    EXPECT_EQ(Frame(), "");
    Scheduler::Instance();
    EXPECT_EQ(Frame(), "") << "the lists are cleared with the component";
}

TEST_F(SchedulerTest, RoutinesRunOnTheComponent) {
    const int routine = Scheduler::RunRoutine([](std::string& notes) -> Routine {
        for (;;) {
            notes += "step";
            co_await NextFrame();
        }
    }(notes));
    EXPECT_EQ(notes, "step");
    EXPECT_EQ(Frame(), "step");
    Scheduler::StopShcRoutine(routine);
    EXPECT_EQ(Frame(), "");
}

TEST_F(SchedulerTest, ScriptsDelayCallsAndLateOnesAreHarmless) {
    lua::DescribeCallback<Callback<void()>>("Std.Callback");
    lua::ScriptReader reader;
    lua::State state(reader);
    lua::Modules(state).AddClass<Scheduler>();
    Scheduler::Instance();
    state.SetGlobal("note", 0);
    state.Run("Scheduler.Delay(function() note = note + 1 end) Scheduler.Delay(function() note = note + 10 end, 0.5)", "test");
    RunFrame();
    state.Run("assert(note == 1, note)", "test");
    state.Close();
    RunFrame();
    RunFrame();
    EXPECT_TRUE(log.Lines().empty());
}

}    // namespace
}    // namespace client
