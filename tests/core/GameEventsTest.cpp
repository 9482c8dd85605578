/*
 * Checks that game events, given by name or by direct call, switch static settings for loading,
 * pools, networking and page memory. The fixture starts the render engine and turns off its
 * automatic updates, so time passes only as a test moves the clock. The state is static and
 * outlives a test, so TearDown sends the stop event before it disposes the engine.
 */
#include <gtest/gtest.h>

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "assets/delivery/resident/WebGLMemory.h"
#include "assets/pools/SceneObjects.h"
#include "core/DescribeCore.h"
#include "core/WebGLGameEngineEvent.h"
#include "core/page/WebGLJSGC.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "net/BaseNetClient.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"

namespace client {
namespace {

using Events = WebGLGameEngineEvent;
using Step = Events::LoginStepAction;

class GameEventsTest : public testing::Test {
protected:
    void SetUp() override {
        DescribeObjects();
        DescribeCore();
        DescribeKernel();
        Clock::SetStep(1);
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        SRPEngine::isAutoUpdate = false;
    }
    void TearDown() override {
        Events::OnGameStop();
        SRPEngine::DisposeEngine();
        Scene::Clear();
        Clock::SetStep(0);
    }
    // The clock moves before the single update, so that update already sees the new time however
    // long the wait is.
    static void Wait(double seconds) {
        Clock::Advance(seconds);
        SRPEngine::ExecuteUpdate();
    }
};

TEST_F(GameEventsTest, RememberWhereThePlayerIsUntilTheGameStops) {
    Events::OnExcute("LoginStep_StartGame");
    EXPECT_EQ(Events::loginStepAction, Step::LoginStep_StartGame);
    // Neither the name of the empty step nor an unknown name may overwrite the remembered step.
    Events::OnExcute("None");
    Events::OnExcute("Something");
    EXPECT_EQ(Events::loginStepAction, Step::LoginStep_StartGame);

    Events::OnReqRoleLogin(2, 3, 1);
    Events::SetIsInFullScreenView(true);
    EXPECT_TRUE(WebGLLoadUtility::isUseUIHighPriority);
    const double ofBeginners = AssetBundle::secondsPerFrame;
    Events::OnRoleLevelUp(30);
    EXPECT_LT(AssetBundle::secondsPerFrame, ofBeginners);
    // One number holds three fields: 30 * 100 + 3 * 10 + 1. The level has replaced the 2 from the
    // login, while the other two stay.
    EXPECT_EQ(Events::roleLevel * 100 + Events::roleProf * 10 + Events::roleSex, 3031);

    Events::OnOpenLoadingSceneView();
    EXPECT_FALSE(SceneObjects::isUseBudgetLimit || WebGLAssetPools::isUseBudgetLimit || BaseNetClient::isUseProcessBudgetLimit);
    Events::OnGameStop();
    EXPECT_TRUE(SceneObjects::isUseBudgetLimit && WebGLAssetPools::isUseBudgetLimit && BaseNetClient::isUseProcessBudgetLimit)
        << "the next game has budgets again";
    // The sum is -3 when each field is back at -1.
    EXPECT_EQ(Events::roleLevel + Events::roleProf + Events::roleSex, -3);
    EXPECT_FALSE(Events::isInFullScreenView || WebGLLoadUtility::isUseUIHighPriority);
    EXPECT_EQ(Events::loginStepAction, Step::None);
}

TEST_F(GameEventsTest, APageCollectsItsGarbageOnceBuffersHaveGrownMuch) {
    constexpr int mebibyte = 1024 * 1024;
    std::vector<int> collections;
    int starts = 0;
    WebGLJSGC::Initialize([&] { ++starts; }, [&](int strength) { collections.push_back(strength); });
    static int runs = 0;
    Wait(20 * ++runs);    // later than the last collection of an earlier run, as each run starts at the real time again
    WebGLJSGC::OnRecordGLBufferData(100 * mebibyte - 1);
    WebGLJSGC::Update();
    EXPECT_TRUE(collections.empty());
    // This byte completes 100 MiB, so the limit itself already counts as reached.
    WebGLJSGC::OnRecordGLBufferData(1);
    WebGLJSGC::Update();
    EXPECT_EQ(collections, std::vector<int>{1000000});

    Wait(4);
    WebGLJSGC::OnRecordGLBufferData(150 * mebibyte);
    WebGLJSGC::Update();
    EXPECT_EQ(collections.size(), 1u) << "not within five seconds";
    Wait(1.1);
    WebGLJSGC::Update();
    // The strength is 10000 per MiB. Only the 150 MiB since the last collection count, not all
    // 250.
    EXPECT_EQ(collections.back(), 1500000);

    WebGLMemory::memoryCapacity = MemoryCapacity::Big;
    Events::OnExcute("LoginStep_EnterGameScene");
    WebGLMemory::memoryCapacity = MemoryCapacity::Low;
    Events::OnExcute("LoginStep_EnterGameScene");
    EXPECT_EQ(starts, 1) << "only devices with little memory";
    // The callbacks refer to local variables, so they must be replaced before the test returns.
    WebGLJSGC::Initialize({}, {});
}

}    // namespace
}    // namespace client
