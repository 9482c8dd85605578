#include "engine/input/TouchGestures.h"

#include <SDL.h>

#include "engine/input/InputScript.h"
#include "engine/lua/Modules.h"
#include "engine/ui/UIFixture.h"
#include "support/AllocationCounter.h"
#include "support/Evaluate.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A screen of 400 x 300 with a button in its bottom left corner.
class TouchGesturesTest : public UIFixture {
protected:
    TouchGesturesTest() {
        gestures = SceneObject::Create("Gestures").AddComponent<TouchGestures>();
        AddImage(Add("Button", {0, 0, 100, 50}));
        TouchGestures::on.touchStart = Noting("start");
        TouchGestures::on.touchUp = Noting("up");
        TouchGestures::on.touchCancel = Noting("cancel");
        TouchGestures::on.simpleTap = Noting("tap");
        TouchGestures::on.swipeStart = Noting("swipe");
        TouchGestures::on.swipe = [this](const TouchGesture& gesture) { swiped += gesture.swipeVector; };
        TouchGestures::on.swipeEnd = Noting("swiped");
        TouchGestures::on.pinch = [this](const TouchGesture& gesture) { pinched += gesture.deltaPinch; };
        TouchGestures::on.pinchEnd = Noting("pinched");
        RunFrame();
    }
    ~TouchGesturesTest() override { TouchGestures::RemoveAllHandlers(); }

    std::function<void(const TouchGesture&)> Noting(std::string what) {
        return [this, what](const TouchGesture& gesture) {
            calls.push_back(what);
            last = gesture;
        };
    }
    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }

    /// Plays an input script, and two more frames after its end.
    void Play(const std::string& text) {
        InputScript script(text, &EventSystem::FindPlaceToTap);
        while (!script.IsFinished()) {
            script.Update();
            RunFrame();
        }
        RunFrame();
        RunFrame();
    }

    Ref<TouchGestures> gestures;
    std::vector<std::string> calls;
    TouchGesture last;
    Vector2 swiped{0.0f};
    float pinched = 0;
};

TEST_F(TouchGesturesTest, TellsTapsSwipesAndPinchesOfMouseAndFingersApart) {
    for (const std::string device : {"use mouse\n", "use fingers\n"}) {
        SCOPED_TRACE(device);
        Play(device + "tap 0.5 0.5");
        EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "tap"));
        EXPECT_EQ(last.position, Vector2(200, 150));
        Play(device + "drag 0.5 0.5 0.75 0.5 0.4");
        EXPECT_THAT(TakeCalls(), ElementsAre("start", "swipe", "swiped", "up"));
        EXPECT_EQ(std::exchange(swiped, Vector2(0.0f)), Vector2(100, 0));
    }
    Play("pinch 0.5 0.5 0.1 0.35 0.4");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "start", "pinched", "up", "up"));
    EXPECT_NEAR(std::exchange(pinched, 0.0f), 100, 1e-3);
    Play("scroll 0.5 0.5 -2");
    EXPECT_THAT(TakeCalls(), ElementsAre("pinched"));
    EXPECT_EQ(pinched, -100);
}

TEST_F(TouchGesturesTest, ATouchThatBeginsOnTheUIIsNoGesture) {
    Play("tap 0.1 0.1");
    Play("drag 0.1 0.1 0.9 0.9 0.4");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "start", "up"));
    Play("scroll 0.1 0.1 1");
    // A finger on the UI does not turn a tap on the world into a pinch.
    Input::BeginTouch(4, {20, 20});
    RunFrame();
    Play("use fingers\ndrag 0.5 0.5 0.6 0.5 0.2");
    Input::EndTouch(4);
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "start", "swipe", "swiped", "up", "up"));
    EXPECT_EQ(pinched, 0);
}

TEST_F(TouchGesturesTest, InputFilesHoldFingersWhileTheyDoOtherThings) {
    Play("hold 2 Canvas/Button\nmove 2 0.2 0.5 0.3\ntap 0.75 0.5\ndrag 0.5 0.5 0.75 0.5 0.2");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "start", "up", "tap", "start", "swipe", "swiped", "up"));
    ASSERT_EQ(Input::GetTouches().size(), 1U);
    EXPECT_EQ(Input::GetTouches().front().position, Vector2(80, 150));
    Play("hold 3 0.5 0.5\nmove 2 Canvas/Button 0.1\nrelease 2\nhold 2 0.75 0.5\ncancel 3\nrelease 2\nrelease 2");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "start", "cancel", "up"));
    EXPECT_THAT(Input::GetTouches(), IsEmpty());
    for (const char* line : {"hold", "hold 1 0.5 0.5", "hold 2", "hold 2 0.5", "hold x 0.5 0.5", "move 2 0.5 0.5",
                             "move 2 Button", "release", "release 2 0.5", "cancel 10"})
        EXPECT_THROW(InputScript(line, &EventSystem::FindPlaceToTap), std::runtime_error) << line;
}

TEST_F(TouchGesturesTest, EachGestureEndsEvenWhenTheWindowLosesTheFocus) {
    const auto swipe = [](int finger) {
        Input::BeginTouch(finger, {200, 150});
        RunFrame();
        Input::MoveTouch(finger, {250, 150});
        RunFrame();
    };
    const auto loseFocus = [] {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
        Input::Handle(event);
    };
    // The system cancels the touch; the window loses the focus; the input is reset without an event; the gestures are disabled.
    const std::function<void()> ends[] = {[] { Input::EndTouch(1, true); }, loseFocus, [] { Input::Reset(); },
                                          [&] { gestures->owner.SetActive(false); }};
    for (const auto& end : ends) {
        swipe(1);
        end();
        RunFrame();
        EXPECT_THAT(TakeCalls(), ElementsAre("start", "swipe", "swiped", "cancel"));
        EXPECT_EQ(std::exchange(swiped, Vector2(0.0f)), Vector2(50, 0));
        Input::Reset();
        gestures->owner.SetActive(true);
        RunFrame();
        Play("tap 0.5 0.5");
        EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "tap"));
    }
    // If the window loses the focus while the mouse button is down, there is no tap.
    Input::MoveMouse({200, 150});
    Input::PressMouse(0);
    RunFrame();
    loseFocus();
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "cancel"));
    // The finger is lifted and back again within one slow frame.
    Input::BeginTouch(1, {200, 150});
    RunFrame();
    Input::EndTouch(1);
    Input::BeginTouch(1, {200, 150});
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "tap", "start"));
    Input::EndTouch(1);
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("up", "tap"));
    // A second finger turns the swipe into a pinch, a third changes nothing, and the last one left goes on swiping.
    swipe(1);
    Input::BeginTouch(2, {300, 150});
    RunFrame();
    Input::MoveTouch(2, {320, 150});
    Input::BeginTouch(3, {10, 290});
    RunFrame();
    Input::EndTouch(1);
    RunFrame();
    Input::EndTouch(3);
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "swipe", "start", "swiped", "start", "pinched", "up", "up"));
    EXPECT_EQ(pinched, 20);
    Input::MoveTouch(2, {320, 200});
    RunFrame();
    Input::EndTouch(2);
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("swipe", "swiped", "up"));
}

TEST_F(TouchGesturesTest, TheMouseDoesNotMoveAFinger) {
    Input::BeginTouch(0, {200, 150});
    Input::PressMouse(0);
    RunFrame();
    Input::MoveMouse({300, 250});
    RunFrame();
    Input::ReleaseMouse(0);
    RunFrame();
    ASSERT_EQ(Input::GetTouches().size(), 1U);
    EXPECT_EQ(Input::GetTouches().front().position, Vector2(200, 150));
    Input::EndTouch(0);
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "tap"));
}

TEST_F(TouchGesturesTest, AWindowThatLosesTheFocusKeepsNoFingers) {
    SDL_Event event{.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 7, .x = 0.5f, .y = 0.5f}};
    Input::Handle(event);
    RunFrame();
    Input::Handle({.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}});
    RunFrame();
    RunFrame();
    event.type = SDL_FINGERUP;    // this event may still arrive
    Input::Handle(event);
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "cancel"));
    Play("use fingers\ntap 0.5 0.5");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "tap"));
}

TEST_F(TouchGesturesTest, HandlersMayDoWhatTheyLike) {
    // If a handler ends a gesture early, its beginning has been reported before its end.
    TouchGestures::on.touchDown = [this](const TouchGesture& gesture) {
        if (gesture.deltaPosition.x > 0) gestures->owner.SetActive(false);
    };
    Input::BeginTouch(1, {200, 150});
    RunFrame();
    Input::MoveTouch(1, {250, 150});
    RunFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "swipe", "swiped", "cancel"));
    TouchGestures::on.touchDown = {};
    Input::Reset();
    gestures->owner.SetActive(true);
    RunFrame();

    // The second component takes over in the next frame, and does not report the same events again.
    SceneObject::Create("More").AddComponent<TouchGestures>();
    TouchGestures::on.touchStart += [this](const TouchGesture&) {
        Input::Reset();
        Destroy(&gestures->owner);
        gestures->owner.SetActive(false);
        TouchGestures::on.touchStart = Noting("start");
    };
    Play("tap 0.5 0.5");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "cancel"));
    Play("tap 0.5 0.5");
    EXPECT_THAT(TakeCalls(), ElementsAre("start", "up", "tap"));
}

TEST_F(TouchGesturesTest, ASwipeAllocatesNothing) {
    Input::BeginTouch(1, {200, 150});
    int before = 0;
    for (int frame = 0; frame < 30; ++frame) {
        if (frame == 10) before = CountAllocations();
        Input::MoveTouch(1, {200 + frame * 5, 150});
        RunFrame();
    }
    EXPECT_EQ(CountAllocations(), before);
    EXPECT_GT(swiped.x, 100);
}

TEST_F(TouchGesturesTest, ScriptsListenToSwipesAndPinches) {
    const int before = TouchGestures::CountHandlers();
    lua::ScriptReader noFiles;
    lua::State state(noFiles);
    lua::Modules modules(state);
    modules.AddClass<TouchGestures>();
    EXPECT_EQ(Evaluate(state, R"(
        swiped, pinched = 0, 0
        function Swipe(gesture) swiped = swiped + gesture.swipeVector.y end
        function Pinch(gesture) pinched = pinched + gesture.deltaPinch end
        TouchGestures.ListenSwipe(Swipe)
        TouchGestures.ListenPinch(Pinch))"),
              "nil");
    Play("drag 0.5 0.5 0.5 0.75 0.3\nscroll 0.5 0.5 1");
    EXPECT_EQ(Evaluate(state, "return swiped .. ' ' .. pinched"), "75 50");
    Evaluate(state, "TouchGestures.UnlistenSwipe(Swipe) TouchGestures.UnlistenPinch(Pinch)");
    EXPECT_EQ(TouchGestures::CountHandlers(), before);
}

}    // namespace
}    // namespace engine
