/*
 * Checks how pointer and touch input becomes events: which graphic is hit, which object handles
 * the event, and in what order the calls arrive. Recorder components on the objects append a line
 * for each event to one shared list, and most tests compare that list whole, so order and surplus
 * events count. The fixture registers the recorders and empties the list before each test, and
 * TakeCalls hands the lines over and starts afresh between steps. The pointer stays where it was
 * between steps, so a second click on the same object brings no new enter. Other tests replace the
 * touch source or destroy objects from within handlers.
 */
#include <SDL.h>

#include "engine/ui/UIFixture.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/events/InputModule.h"
#include "engine/ui/events/InputSource.h"
#include "engine/ui/graphics/RectMask2D.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Shared by the recorders so that the order across different objects can be seen. It outlives a
// single test, which is why the fixture clears it.
std::vector<std::string> calls;

// Notes pointer events as the name of its object and a word, such as "panel down". Clicks after
// the first of a quick series read "click again".
class PointerRecorder : public Component,
                        public PointerEnterHandler,
                        public PointerExitHandler,
                        public PointerDownHandler,
                        public PointerUpHandler,
                        public PointerClickHandler {
public:
    static void Describe() { Description<PointerRecorder>("PointerRecorder").Base<Component>(); }
    void OnPointerEnter(PointerEventData&) override { Note("enter"); }
    void OnPointerExit(PointerEventData&) override { Note("exit"); }
    void OnPointerDown(PointerEventData&) override { Note("down"); }
    void OnPointerUp(PointerEventData&) override { Note("up"); }
    void OnPointerClick(PointerEventData& data) override { Note(data.clickCount == 1 ? "click" : "click again"); }

private:
    void Note(const char* what) { calls.push_back(owner.name + " " + what); }
};

// Notes where a drag begins, ends and drops. The movements in between are merely counted, as their
// number depends on the frames. OnDrop runs on the receiver and reads the name of the dragged
// object from the event, which therefore has to be set.
class DragRecorder : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler, public DropHandler {
public:
    static void Describe() { Description<DragRecorder>("DragRecorder").Base<Component>(); }
    void OnBeginDrag(PointerEventData&) override { calls.push_back(owner.name + " begins"); }
    void OnDrag(PointerEventData&) override { ++drags; }
    void OnEndDrag(PointerEventData&) override { calls.push_back(owner.name + " ends"); }
    void OnDrop(PointerEventData& data) override { calls.push_back(data.pointerDrag->name + " dropped on " + owner.name); }
    int drags = 0;
};

/// An input source with touches that the test sets.
class HandSource : public InputSource {
public:
    static void Describe() { Description<HandSource>("HandSource").Base<InputSource>(); }
    int GetTouchCount() override { return static_cast<int>(touches.size()); }
    // There is no range check, so the index has to be below GetTouchCount.
    Touch GetTouch(int index) override { return touches[index]; }
    std::vector<Touch> touches;
};

// Prepares the recorder types before a test adds them, and offers objects that can be hit and that
// note what happens to them.
class EventTest : public UIFixture {
protected:
    EventTest() {
        PointerRecorder::Describe();
        DragRecorder::Describe();
        HandSource::Describe();
        calls.clear();
        RunFrame();
    }
    SceneObject& AddRecorder(const std::string& name, SceneObject& parent, const Rectangle& place) {
        SceneObject& object = Add(name, parent, place);
        AddImage(object);
        object.AddComponent<PointerRecorder>();
        return object;
    }
    static std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }
};

TEST_F(EventTest, TheTopmostGraphicIsHitAndEventsRiseToTheirHandler) {
    SceneObject& panel = AddRecorder("panel", canvas->owner, {0, 0, 200, 200});
    SceneObject& picture = Add("picture", panel, {50, 50, 50, 50});    // handles no events itself
    AddImage(picture);
    SceneObject& cover = AddRecorder("cover", canvas->owner, {150, 0, 100, 100});
    // The picture is hit but has no handler, so the events rise to the panel that contains it.
    Click({75, 75});
    EXPECT_THAT(TakeCalls(), ElementsAre("panel enter", "panel down", "panel up", "panel click"));
    // Panel and cover overlap between x = 150 and 200. The cover was added later and lies on top,
    // until it becomes the first sibling below.
    Click({180, 50});
    EXPECT_THAT(TakeCalls(), ElementsAre("panel exit", "cover enter", "cover down", "cover up", "cover click"));
    cover.SetSiblingIndex(0);
    Click({180, 50});
    EXPECT_THAT(TakeCalls(), ElementsAre("cover exit", "panel enter", "panel down", "panel up", "panel click"));
    // Nothing lies at this point, so the pointer just leaves the panel and the press reaches
    // nobody.
    Click({350, 250});
    EXPECT_THAT(TakeCalls(), ElementsAre("panel exit"));
}

TEST_F(EventTest, AReleaseOnAnotherElementIsNoClickAndDoubleClicksAreCounted) {
    AddRecorder("a", canvas->owner, {0, 0, 100, 100});
    AddRecorder("b", canvas->owner, {200, 0, 100, 100});
    // The press began on a, so a also gets the release, though the pointer is over b by then.
    // Neither of them is clicked.
    Drag({50, 50}, {250, 50});
    EXPECT_THAT(TakeCalls(), ElementsAre("a enter", "a down", "a exit", "b enter", "a up"));
    // Short steps bring the next two clicks close enough together to count as a double click. The
    // pointer is still over b from the drag, hence no enter.
    Clock::SetStep(0.02);
    Click({250, 50});
    Click({250, 50});
    EXPECT_THAT(TakeCalls(), ElementsAre("b down", "b up", "b click", "b down", "b up", "b click again"));
}

TEST_F(EventTest, ClicksAreTrackedBeforeTheyAreHandled) {
    AddRecorder("a", canvas->owner, {0, 0, 100, 100});
    InputModule::trackClickAction = [](SceneObject* target) { calls.push_back(target->name + " tracked"); };
    Click({50, 50});
    // The action is static and would go on into the next tests, so it is reset before anything is
    // compared.
    InputModule::trackClickAction = {};
    EXPECT_THAT(TakeCalls(), ElementsAre("a enter", "a down", "a up", "a tracked", "a click"));
}

TEST_F(EventTest, QuickClicksInSlowFramesAllArriveWhereTheyWereMade) {
    AddRecorder("a", canvas->owner, {0, 0, 100, 100});
    AddRecorder("b", canvas->owner, {200, 0, 100, 100});
    // First each click gets a frame, then both clicks wait for the same one. The calls must be
    // equal, although in the second case the mouse has long moved on when the first click is
    // handled.
    for (const bool isOneFrame : {false, true}) {
        for (const float x : {50.0f, 250.0f}) {
            Input::MoveMouse({x, 50});
            Input::PressMouse(0);
            Input::ReleaseMouse(0);
            if (!isOneFrame) RunFrame();
        }
        // Moves to an empty place, which yields the last exit and lets the second round begin with
        // nothing under the pointer.
        Input::MoveMouse({150, 250});
        for (int i = 0; i < 5; ++i) RunFrame();
        EXPECT_THAT(TakeCalls(), ElementsAre("a enter", "a down", "a up", "a click", "a exit", "b enter", "b down", "b up",
                                             "b click", "b exit"))
            << isOneFrame;
    }
}

TEST_F(EventTest, AWindowThatLosesTheFocusClicksNothing) {
    AddRecorder("a", canvas->owner, {0, 0, 100, 100});
    Input::MoveMouse({50, 50});
    for (const int button : {0, 1}) {
        // The focus is lost either after the press was delivered or while it is still waiting in
        // the same frame, for the left and for the right button.
        for (const bool isOneFrame : {false, true}) {
            Input::PressMouse(button);
            if (!isOneFrame) RunFrame();
            // No release is sent at all; the loss of focus has to end the press by itself, and
            // without a click.
            Input::Handle({.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}});
            RunFrame();
            RunFrame();
            EXPECT_THAT(TakeCalls(), testing::Not(testing::Contains("a click"))) << button << isOneFrame;
        }
    }
    // A normal click afterwards shows that no button is still taken to be down.
    Click({50, 50});
    EXPECT_THAT(TakeCalls(), testing::Contains("a click"));
}

TEST_F(EventTest, ADragTakesThePressFromTheButtonBelowTheFinger) {
    SceneObject& list = Add("list", {0, 0, 200, 200});
    AddImage(list);
    auto* drag = list.AddComponent<DragRecorder>();
    AddRecorder("row", list, {0, 0, 200, 50});
    AddImage(Add("bin", {300, 0, 50, 50})).owner.AddComponent<DragRecorder>();
    // The way is 4 units on each axis, too short to begin a drag, so the row keeps its press.
    Drag({20, 20}, {24, 24});
    EXPECT_THAT(TakeCalls(), ElementsAre("row enter", "row down", "row up", "row click")) << "a trembling finger still clicks";
    // Once the drag begins, the list takes over: the row gets its up early and no click. The drop
    // is reported before the end of the drag. The row has no new enter, since the pointer was
    // still on it.
    Drag({20, 20}, {320, 20});
    EXPECT_THAT(TakeCalls(), ElementsAre("row down", "list begins", "row up", "row exit", "list dropped on bin", "list ends"));
    EXPECT_GE(drag->drags, 3);
}

TEST_F(EventTest, WhatIsOffHiddenOrBehindAGroupLetsPointersThrough) {
    AddRecorder("below", canvas->owner, {0, 0, 100, 100});
    SceneObject& above = AddRecorder("above", canvas->owner, {0, 0, 100, 100});
    CanvasGroup& group = *above.AddComponent<CanvasGroup>();
    auto* image = above.GetComponent<Image>();
    // Clicks and returns the last call, cut to 11 characters. That is the length of "above click"
    // and "below click", so a quick repeat noted as "click again" compares equal.
    const auto whoIsHit = [&] {
        TakeCalls();
        Click({50, 50});
        return calls.back().substr(0, 11);
    };
    EXPECT_EQ(whoIsHit(), "above click");
    group.SetBlockingRaycasts(false);
    EXPECT_EQ(whoIsHit(), "below click");
    group.SetBlockingRaycasts(true);
    image->isRaycastTarget = false;
    EXPECT_EQ(whoIsHit(), "below click");
    image->isRaycastTarget = true;
    image->SetIsForceRenderingOff(true);
    EXPECT_EQ(whoIsHit(), "below click");
    // Switching the image off and on must not lift the forced hiding, which belongs to whoever set
    // it.
    image->SetEnabled(false);
    image->SetEnabled(true);
    EXPECT_EQ(whoIsHit(), "below click") << "still being loaded";
    image->SetIsForceRenderingOff(false);
    EXPECT_EQ(whoIsHit(), "above click");
}

TEST_F(EventTest, OnlyTheVisiblePartOfAClippedCanvasIsHit) {
    AddRecorder("below", canvas->owner, {0, 0, 100, 100});
    SceneObject& frame = Add("frame", {0, 0, 100, 50});
    frame.AddComponent<RectMask2D>();
    Canvas& raised = AddCanvas("raised", &frame);
    // The offsets count from the middle of the frame at (50, 25), so the canvas covers 0 to 100 in
    // both directions. Its upper half lies outside the frame, which is just 50 high.
    RectOf(raised.owner).SetOffsets({-50, -25}, {50, 75});
    raised.SetOverrideSorting(true);
    raised.SetSortingOrder(1);
    AddRecorder("above", raised.owner, {0, 0, 100, 100});
    const auto whoIsHit = [](Vector2 point) {
        TakeCalls();
        Click(point);
        return calls.empty() ? "" : calls.back();
    };
    // The point at y = 75 is outside the mask and the one at y = 25 inside. Drawn with its own
    // sorting, the canvas ignores the mask until clipping from above is switched on, and then the
    // hit test has to follow.
    EXPECT_EQ(whoIsHit({50, 75}), "above click") << "masks don't reach it";
    raised.SetClippedFromAbove(true);
    EXPECT_EQ(whoIsHit({50, 75}), "below click");
    EXPECT_EQ(whoIsHit({50, 25}), "above click");
}

TEST_F(EventTest, APressOnTheUIIsKnownToOthersFromItsFirstFrame) {
    AddRecorder("panel", canvas->owner, {0, 0, 100, 100});
    Input::BeginTouch(0, {50, 50});
    Input::BeginTouch(1, {300, 50});
    // No frame has run since the touches began, so the answer can't come from events that were
    // already delivered.
    EXPECT_TRUE(EventSystem::IsTouchOnUI(Input::GetTouches()[0]));
    RunFrame();
    // The fingers change sides: the first leaves the panel and the second moves onto it.
    Input::MoveTouch(0, {300, 200});
    Input::MoveTouch(1, {50, 50});
    EXPECT_TRUE(EventSystem::IsTouchOnUI(Input::GetTouches()[0])) << "where it began counts";
    // Nobody has asked about this finger before, so the answer has to go by the stored start at x
    // = 300 and not by where it is now.
    EXPECT_FALSE(EventSystem::IsTouchOnUI(Input::GetTouches()[1])) << "also at the first call";
}

TEST_F(EventTest, AnotherSourceCanStandInForTheTouches) {
    SceneObject& button = Add("button", {0, 0, 100, 100});
    AddImage(button);
    int clicks = 0;
    button.AddComponent<Button>()->onClick.AddListener([&] { ++clicks; });
    auto* module = EventSystem::Current()->GetInputModule();
    auto* source = module->owner.AddComponent<HandSource>();
    module->inputOverride = source;
    Touch touch;
    touch.fingerId = 7;
    touch.position = {50, 50};
    // One frame for each phase makes a complete tap. The pointer of finger 7 exists as long as the
    // touch does and is gone in the frame that ends it.
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Stationary, TouchPhase::Ended}) {
        touch.phase = phase;
        source->touches = {touch};
        RunFrame();
        EXPECT_EQ(module->FindPointer(7) != nullptr, phase != TouchPhase::Ended);
    }
    EXPECT_EQ(clicks, 1);
    touch.phase = TouchPhase::Began;
    source->touches = {touch};
    RunFrame();
    // The second touch goes down in the same way but is cancelled, so the count stays at 1.
    touch.phase = TouchPhase::Canceled;
    source->touches = {touch};
    RunFrame();
    EXPECT_EQ(clicks, 1) << "a cancelled touch clicks nothing";
}

TEST_F(EventTest, ASwipingFingerHitsNothingUnlessTheRaycastIsForced) {
    AddRecorder("panel", canvas->owner, {0, 0, 100, 100});
    EventSystem& system = *EventSystem::Current();
    const Ref<PointerEventData> finger = MakeAsset<PointerEventData>();
    finger->position = {50, 50};
    const auto isHit = [&](bool isForced = false) {
        std::vector<RaycastResult> results;
        system.RaycastAll(*finger, results, isForced);
        return !results.empty();
    };
    EventSystem::SetIsUseRaycastStopOptimize(true);
    // Finger 3 takes a slot, finger 0 the next, and then the first slot becomes free. Registering
    // 0 again has to find its existing entry instead of taking the free slot, or a single removal
    // would leave a copy behind.
    EventSystem::UseRycastStopOptimizeInGestureSwipe(3);
    EventSystem::UseRycastStopOptimizeInGestureSwipe(0);
    EventSystem::UnUseRycastStopOptimizeInGestureSwipe(3);
    EventSystem::UseRycastStopOptimizeInGestureSwipe(0);    // again, though a slot before its own is free now
    EXPECT_EQ(std::count(EventSystem::s_raycastStopFigerids.begin(), EventSystem::s_raycastStopFigerids.end(), 0), 1);
    // The stop sets in late: the finger still hits right away and after one frame, and from the
    // second frame on it hits nothing.
    EXPECT_TRUE(isHit());
    RunFrame();
    EXPECT_TRUE(isHit());
    RunFrame();
    EXPECT_FALSE(isHit());
    // A forced raycast and the question whether anything is hit at a point ignore the stop.
    EXPECT_TRUE(isHit(true));
    EXPECT_TRUE(system.GetInputModule()->IsRaycastHitAny({50, 50}));
    EventSystem::UnUseRycastStopOptimizeInGestureSwipe(0);
    EXPECT_TRUE(isHit());
    // The switch is static, so it is turned off again for the tests that follow.
    EventSystem::SetIsUseRaycastStopOptimize(false);
}

TEST_F(EventTest, AClickHandlerMayDestroyItsCanvas) {
    SceneObject& button = Add("button", {0, 0, 100, 100});
    AddImage(button);
    // The canvas goes while the click on its own button is still being handled, so whoever raised
    // the event can't touch the button afterwards.
    button.AddComponent<Button>()->onClick.AddListener([&] { DestroyNow(&canvas->owner); });
    Click({50, 50});
    EXPECT_FALSE(canvas);
    // The pointer was last over an object that no longer exists; this click has to get by without
    // it.
    Click({50, 50});
}

TEST_F(EventTest, HandlersMayDestroyTheEventSystem) {
    using Type = EventTriggerType;
    SceneObject& knob = Add("knob", {0, 0, 100, 100});
    AddImage(knob);
    auto& trigger = *knob.AddComponent<EventTrigger>();
    // Each round destroys the event system from another event, so each stage of the handling has
    // to cope with its own end.
    for (const Type type : {Type::PointerEnter, Type::PointerDown, Type::PointerUp, Type::BeginDrag, Type::Drag, Type::EndDrag,
                            Type::PointerClick, Type::PointerExit}) {
        EXPECT_TRUE(EventSystem::Current()) << "before event " << static_cast<int>(type);
        trigger.On(type).AddListener([](BaseEventData&) {
            // The event may come again when the system is already gone, hence the question before
            // the destroy.
            if (EventSystem* system = EventSystem::Current()) DestroyNow(&system->owner);
        });
        // The drag stays on the knob, so it brings enter, down, the drag events, up and also a
        // click. The click outside afterwards causes the exit, or runs without an event system if
        // an earlier event destroyed it.
        Drag({10, 10}, {90, 90});
        Click({300, 300});
        EXPECT_FALSE(EventSystem::Current()) << "event " << static_cast<int>(type);
        // The listener must go, otherwise it would destroy the new system in the next round before
        // the event under test comes.
        trigger.On(type).RemoveAllListeners();
        SceneObject::Create("Events").AddComponent<EventSystem>();
    }
}

TEST_F(EventTest, CanvasesInTheWorldAreHitThroughTheirCamera) {
    Camera& camera = *SceneObject::Create("Camera").AddComponent<Camera>();
    camera.GetTransform().SetPosition({0, 0, -10});
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(&camera);
    AddRecorder("panel", canvas->owner, {0, 0, 100, 100});
    Canvas& board = AddCanvas("board", nullptr);
    board.SetMode(CanvasMode::World);
    board.SetWorldCamera(&camera);
    // The board is 2 by 2 around the origin, so it ends at x = 1 in the world.
    RectOf(board.owner).SetSizeDelta({2, 2});
    board.GetTransform().SetPosition({0, 0, 0});
    AddRecorder("board", board.owner, {0, 0, 2, 2});
    RunFrame();
    Click({50, 50});
    EXPECT_EQ(calls.back(), "panel click");
    // The camera itself converts the world point, so the test needs no numbers for its angle.
    // (0.5, 0.5) lies on the board; (1.5, 0.5) below lies beside it and brings nothing but the
    // exit.
    Click(Vector2(camera.WorldToScreen({0.5f, 0.5f, 0})));
    EXPECT_EQ(calls.back(), "board click");
    TakeCalls();
    Click(Vector2(camera.WorldToScreen({1.5f, 0.5f, 0})));
    EXPECT_THAT(TakeCalls(), ElementsAre("board exit"));
}

}    // namespace
}    // namespace engine
