#include <gtest/gtest.h>

#include "core/DescribeCore.h"
#include "core/FrameOrder.h"
#include "core/host/DescribeHost.h"
#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/page/JsToClient.h"
#include "core/page/WebGLTouch.h"
#include "core/schedule/Scheduler.h"
#include "core/schedule/SdkScheduler.h"
#include "engine/base/Clock.h"
#include "engine/bridge/SettingFile.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Json.h"
#include "engine/object/Scene.h"
#include "engine/ui/UI.h"
#include "engine/ui/events/EventSystem.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"
#include "root/DescribeRoot.h"
#include "root/GameRoot.h"

namespace client {
namespace {

class TouchTest : public testing::Test {
protected:
    void SetUp() override {
        DescribeObjects();
        DescribeUI();
        DescribeCore();
        DescribeHost();
        DescribeKernel();
        UseHost("Web");
        WebGLDevice::platform = PlatformName::iosWeb;
        Clock::SetStep(0.25);
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        SRPEngine::isAutoUpdate = true;
        SceneObject& root = SceneObject::Create("GameRoot");
        eventSystem = SceneObject::Create("EventSystem", &root).AddComponent<EventSystem>();
        WebGLTouch::Initialize();
        JsToClient::Initialize();
    }
    void TearDown() override {
        SRPEngine::DisposeEngine();
        Scene::Clear();
        Clock::SetStep(0);
        UseHost("Android");
    }
    static void UseHost(const char* name) {
        SettingFile::Set({{"platType", name}});
        WebGLChannelAgent::Initialize();
        WebGLDevice::Initialize();
    }
    /// Runs a frame, and returns the touches that the UI sees in it.
    std::string Frame() {
        Clock::BeginFrame();
        FrameCalls::RunFrame();
        std::string seen;
        InputSource& source = *eventSystem->GetInputModule()->inputOverride;
        for (int i = 0; i < source.GetTouchCount(); ++i) {
            const Touch touch = source.GetTouch(i);
            seen += Format("{0}:{1}@{2},{3} ", touch.fingerId, static_cast<int>(touch.phase), touch.position.x, touch.position.y);
        }
        FrameCalls::RunLateFrame();
        return seen;
    }
    Ref<EventSystem> eventSystem;
};

TEST_F(TouchTest, ThePagesTouchesReachTheUIInEachPhase) {
    std::string events;
    const WebGLTouch::TouchEvent::Listener note = [&](int finger, const Vector2& position) {
        events += Format("{0}@{1} ", finger, position.x);
    };
    WebGLTouch::On_TouchStart.AddListener(note);
    WebGLTouch::On_TouchUp.AddListener(note);
    JsToClient& page = *JsToClient::Instance();

    Frame();
    page.OnTouchStart("3,100,200,4,10,20,5,6");
    EXPECT_EQ(Frame(), "3:0@100,200 4:0@10,20 ");
    EXPECT_EQ(Frame(), "3:2@100,200 4:2@10,20 ");
    page.OnTouchMove("3,110,200,");
    EXPECT_EQ(WebGLTouch::GetTouchPhase(0), TouchPhase::Moved);
    EXPECT_EQ(WebGLTouch::GetTouchPhase(5), TouchPhase::Stationary);
    const Touch moved = eventSystem->GetInputModule()->inputOverride->GetTouch(0);
    EXPECT_EQ(moved.deltaPosition, Vector2(10, 0));
    EXPECT_FLOAT_EQ(moved.deltaTime, 0.5f);
    EXPECT_EQ(moved.rawPosition, Vector2(100, 200));
    EXPECT_EQ(Frame(), "3:1@110,200 4:2@10,20 ");
    page.OnTouchEnd("3,110,200");
    page.OnTouchCancel("4,10,20");
    page.OnTouchEnd("9,1,1");
    EXPECT_EQ(Frame(), "3:3@110,200 4:4@10,20 ") << "the UI sees the end before the touch is removed";
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(events, "3@100 4@10 3@110 9@1 ");

    // One invalid field makes the whole message fail.
    for (const char* text : {"1,2,x", "1,2,3,4,,5", "1,2,99999999999"}) EXPECT_ANY_THROW(page.OnTouchStart(text)) << text;
    page.OnTouchStart("");
    EXPECT_EQ(WebGLTouch::GetTouchCount(), 0);
    EXPECT_EQ(eventSystem->GetInputModule()->inputOverride->GetTouch(-1).pressure, 0);
    WebGLTouch::On_TouchStart.RemoveAllListeners();
    WebGLTouch::On_TouchUp.RemoveAllListeners();
}

TEST_F(TouchTest, OtherHostsHaveNoPageAndReadTheEnginesTouches) {
    JsToClient& page = *JsToClient::Instance();
    EXPECT_EQ(Scene::Find("JsToClient"), &page.owner);
    UseHost("Android");
    page.OnTouchStart("1,2,3");
    EXPECT_EQ(WebGLTouch::GetTouchCount(), 0);

    eventSystem->owner.GetComponent<WebGLTouchInputOverride>()->SetEnabled(false);
    EXPECT_FALSE(eventSystem->GetInputModule()->inputOverride);
    Scene::Clear();
    EXPECT_FALSE(JsToClient::Instance());
    for (const int index : {-1, 0}) EXPECT_EQ(WebGLTouch::GetTouchPhase(index), TouchPhase::Stationary) << index;
    JsToClient::Initialize();
    EXPECT_FALSE(JsToClient::Instance());
}

TEST(FrameOrder, TheSchedulersComeFirstAndTheEventSystemAfterTheRoot) {
    DescribeUI();
    DescribeCore();
    DescribeKernel();
    DescribeRoot();
    const int orders[] = {TypeOf<Scheduler>().GetFrameOrder(),
                          TypeOf<SdkScheduler>().GetFrameOrder(),
                          TypeOf<SRPEngine>().GetFrameOrder(),
                          TypeOf<GameRoot>().GetFrameOrder(),
                          TypeOf<EventSystem>().GetFrameOrder(),
                          0,
                          frameOrder::camera};
    for (std::size_t i = 1; i < std::size(orders); ++i) EXPECT_LT(orders[i - 1], orders[i]) << i;
    EXPECT_EQ(TypeOf<EventSystem>().GetFrameOrder(), frameOrder::eventSystem);
}

}    // namespace
}    // namespace client
