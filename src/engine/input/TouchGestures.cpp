/*
 * Turns the touches of each frame, and the mouse wheel, into taps, swipes and pinches for the
 * handlers in `TouchGestures::on`. The first enabled component marks the known presses as canceled
 * and lets `Follow` correct them from the current touches. One finger off the UI may then swipe,
 * while two or more make a pinch. The presses, the pinch and the queue are shared by all
 * components. Each step only queues its gestures with `AddGesture`; `ReportGestures` calls the
 * handlers last, when the state is up to date.
 */
#include "engine/input/TouchGestures.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/ListPool.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/object/Describe.h"
#include "engine/object/FrameOrder.h"

namespace engine {
namespace {

using EventType = TouchGestures::EventType;

constexpr float pixelsPerNotch = 50;    // a notch of the wheel is like two fingers moving this much apart

/// A finger on the screen that came down while gestures were on.
struct Press {
    // Kept from frame to frame: the index and the start stay, while the position and the movement
    // are renewed.
    TouchGesture gesture;
    TouchPhase phase = TouchPhase::Began;
    Vector2 origin{0.0f};    // a swipe begins at some distance from here
    float startTime = 0;
    // Also set when a listener of `fingerCameDown` takes the finger. Such a press never swipes,
    // pinches or taps.
    bool isOnUI = false;
    bool isTap = true;    // until it swipes, or another finger is down as well
    // While this is set, the UI has been told of a swipe that `EndSwipe` still has to end.
    bool isSwiping = false;

    // A press that is over stays in the list until `FinishPresses` has reported it.
    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }
};

/// Two fingers that move apart or together.
struct PinchState {
    // Indices of the two fingers, or -1 while there is no pinch.
    int first = -1, second = -1;
    // Their distance in the last frame, from which the next `deltaPinch` is taken.
    float spread = 0;
    // Two fingers that only rest cause neither `pinch` nor `pinchEnd`.
    bool hasMoved = false;
    // Kept here so that `EndPinch` can still report it when the fingers are gone from `presses`.
    TouchGesture gesture;
};

// The gesture is a copy, since its press may change or be erased before the report. The handlers
// are a pointer, so their list has to exist until then.
struct PendingGesture {
    const CallbackList* handlers;
    TouchGesture gesture;
};

std::vector<TouchGestures*> enabledGestures;    // only the first one handles the input
std::vector<Press> presses;                     // the oldest first
PinchState pinchState;
int lastGestureFrame = -1;

// The gestures of a frame are collected before any handler is called, so handlers may change anything.
std::vector<PendingGesture> pendingGestures;
bool isReporting = false;

// Without handlers nothing is queued. The gesture is copied as it is now, so later changes to the
// press don't show in it.
template <class H>
void AddGesture(const H& handlers, const TouchGesture& gesture) {
    if (handlers) pendingGestures.push_back({&handlers.GetList(), gesture});
}

void ReportGestures() {
    // Gestures that a handler causes are added to the list, and the outer call reports them.
    if (std::exchange(isReporting, true)) return;
    // An index, and a size that is read anew in each round: a handler that disables the last
    // component adds gestures through `OnDisabled`, which may move the list in memory.
    for (std::size_t i = 0; i < pendingGestures.size(); ++i) {
        // A copy for the same reason, as a reference would dangle once the vector grows during the
        // calls.
        const PendingGesture each = pendingGestures[i];
        each.handlers->CallEach([&](const CallbackTarget& handler) { handler.Call<void, const TouchGesture&>(each.gesture); });
    }
    pendingGestures.clear();
    isReporting = false;
}

// With x before y in `atan2`, the angle starts at the top and grows clockwise. For (1, 0) it is 90
// degrees, so part 2, and two steps after `Up` comes `Right`. For (-1, 0) it is -90 degrees, part
// -2, which becomes 6 and gives `Left`. This relies on the order of `SwipeDirection` from `Up` to
// `UpLeft`.
SwipeDirection DirectionOf(Vector2 way) {
    if (way == Vector2(0.0f)) return SwipeDirection::None;
    // Eight parts of a circle, clockwise from the top.
    const int part = RoundToInt(std::atan2(way.x, way.y) / glm::radians(45.0f));
    return static_cast<SwipeDirection>(static_cast<int>(SwipeDirection::Up) + (part + 8) % 8);
}

/// In pixels. It grows with the resolution, because a trembling finger crosses more pixels when they are small.
float GetSwipeThreshold() { return std::max(10.0f, static_cast<float>(Screen::GetHeight()) / 60); }

// Does nothing unless the press is swiping, so it may be called more than once in a frame. The UI
// is told at once, the handlers only when the queue is reported.
void EndSwipe(Press& press) {
    if (!std::exchange(press.isSwiping, false)) return;
    TouchGestures::ui.endSwipe(press.gesture.index);
    // The whole swipe is described in a copy, so that a `touchUp` in the same frame still carries
    // the press's own values. A swipe from (100, 100) to (100, 300) ends with the vector (0, 200)
    // and the direction `Up`.
    TouchGesture whole = press.gesture;
    whole.swipeVector = whole.position - whole.startPosition;
    whole.swipe = DirectionOf(whole.swipeVector);
    AddGesture(TouchGestures::on.swipeEnd, whole);
    AddGesture(TouchGestures::on.dragEnd, whole);
}

// Runs in each frame with exactly one finger off the UI, even if it rests. The swipe begins once
// the finger is far enough from its origin, and movement is reported from that frame on.
void Swipe(Press& press) {
    TouchGesture& gesture = press.gesture;
    gesture.swipeVector = gesture.deltaPosition;
    gesture.swipe = DirectionOf(gesture.swipeVector);
    // Measured from where the finger came down, not from `origin`, so after a pinch it can differ
    // from the length of the new swipe.
    gesture.swipeLength = glm::distance(gesture.position, gesture.startPosition);
    // On a screen 1080 pixels high, this takes 18 pixels; up to a height of 600 it takes 10.
    if (!press.isSwiping && glm::distance(gesture.position, press.origin) >= GetSwipeThreshold()) {
        press.isSwiping = true;
        press.isTap = false;
        TouchGestures::ui.beginSwipe(gesture.index);
        AddGesture(TouchGestures::on.swipeStart, gesture);
        AddGesture(TouchGestures::on.dragStart, gesture);
    }
    // The frame that begins a swipe also reports its movement, right after `swipeStart`. A finger
    // that rests keeps its swipe but reports nothing.
    if (!press.isSwiping || gesture.deltaPosition == Vector2(0.0f)) return;
    AddGesture(TouchGestures::on.swipe, gesture);
    AddGesture(TouchGestures::on.drag, gesture);
}

// Resets the state, so that the next `Pinch` starts afresh. Without a pinch it has no effect.
void EndPinch() {
    const PinchState ended = std::exchange(pinchState, {});
    if (ended.hasMoved) AddGesture(TouchGestures::on.pinchEnd, ended.gesture);
}

// Reports how the distance of the two fingers changes between frames: from 200 to 230 pixels gives
// a `deltaPinch` of 30, and back to 200 gives -30.
void Pinch(const Press& first, const Press& second) {
    const float spread = glm::distance(first.gesture.position, second.gesture.position);
    // Another pair, for instance after one of three fingers was lifted, is a new pinch. Taking its
    // present distance as the start makes its first `deltaPinch` 0, so the change of fingers
    // causes no jump.
    if (pinchState.first != first.gesture.index || pinchState.second != second.gesture.index) {
        EndPinch();
        pinchState.first = first.gesture.index;
        pinchState.second = second.gesture.index;
        pinchState.spread = spread;
    }
    TouchGesture& gesture = pinchState.gesture;
    // The index, touch count and time are those of the finger that came down later; the positions
    // are then replaced by the middle of both.
    gesture = second.gesture;
    gesture.startPosition = (first.gesture.startPosition + second.gesture.startPosition) * 0.5f;
    gesture.position = (first.gesture.position + second.gesture.position) * 0.5f;
    gesture.deltaPosition = (first.gesture.deltaPosition + second.gesture.deltaPosition) * 0.5f;
    gesture.deltaPinch = spread - std::exchange(pinchState.spread, spread);
    if (gesture.deltaPinch != 0) {
        pinchState.hasMoved = true;
        AddGesture(TouchGestures::on.pinch, gesture);
    }
    // A finger lifted in this frame is still in `presses`, so its last movement is reported before
    // the pinch ends.
    if (first.IsOver() || second.IsOver()) EndPinch();
}

/// Each turn of the wheel is reported as a complete pinch.
void PinchByWheel() {
    // A touch made up from the mouse position, only to ask the UI whether the mouse is over it. If
    // so, the wheel causes no pinch.
    Touch place;
    place.fingerId = -1;
    place.position = Input::GetMousePosition();
    if (Input::GetMouseScroll().y == 0 || TouchGestures::ui.isTouchOn(place)) return;
    TouchGesture gesture;
    gesture.index = place.fingerId;
    gesture.startPosition = gesture.position = place.position;
    // A scroll of 2 counts as 100 pixels apart, and one of -1 as 50 pixels together.
    gesture.deltaPinch = Input::GetMouseScroll().y * pixelsPerNotch;
    AddGesture(TouchGestures::on.pinch, gesture);
    // Queued directly and without `pinchState`, so a pinch of two fingers goes on undisturbed.
    AddGesture(TouchGestures::on.pinchEnd, gesture);
}

// Reports the end of each press that is over, then removes it. A second call in the same frame
// therefore reports nothing twice.
void FinishPresses() {
    for (Press& press : presses) {
        if (!press.IsOver()) continue;
        // Comes first, so that `swipeEnd` is queued before `touchUp` or `touchCancel`.
        EndSwipe(press);
        const bool isGood = press.phase == TouchPhase::Ended;
        if (isGood)
            AddGesture(TouchGestures::on.touchUp, press.gesture);
        else
            AddGesture(TouchGestures::on.touchCancel, press.gesture);
        if (isGood && press.isTap && !press.isOnUI) AddGesture(TouchGestures::on.simpleTap, press.gesture);
    }
    // Only after the loop, which holds references into the vector.
    std::erase_if(presses, [](const Press& press) { return press.IsOver(); });
}

// Creates the press of a finger that has just come down, and brings the press of any known finger
// up to date.
void Follow(const Touch& touch) {
    if (touch.phase == TouchPhase::Began) {
        // New touches come last in the list, so the other fingers are up to date. Finish those that were lifted in this frame:
        // they don't count as a second finger, and the new touch may have the number of one of them.
        FinishPresses();
        bool isTaken = TouchGestures::ui.isTouchOn(touch);
        // Listeners are asked at once, not through the queue, because their answer decides how the
        // press is treated. A touch on the UI is not offered to them.
        if (!isTaken) TouchGestures::fingerCameDown.Invoke(touch, isTaken);
        Press& press = presses.emplace_back();
        press.gesture.index = touch.fingerId;
        // Without this frame's movement, which the position already contains.
        press.gesture.startPosition = press.origin = touch.position - touch.deltaPosition;
        press.startTime = Clock::RealTime();
        press.isOnUI = isTaken;
    }
    const auto known =
        std::find_if(presses.rbegin(), presses.rend(), [&](const Press& press) { return press.gesture.index == touch.fingerId; });
    // A finger that was down before gestures were enabled has no press. It is ignored until it
    // comes down again.
    if (known == presses.rend()) return;
    known->phase = touch.phase;
    TouchGesture& gesture = known->gesture;
    // This includes touches on the UI and those without a press.
    gesture.touchCount = static_cast<int>(Input::GetTouches().size());
    gesture.position = touch.position;
    gesture.deltaPosition = touch.deltaPosition;
    gesture.actionTime = Clock::RealTime() - known->startTime;
    // A new finger gets `touchStart` and `touchDown` in the same frame. In the frame in which it
    // is lifted, it gets no `touchDown`.
    if (touch.phase == TouchPhase::Began) AddGesture(TouchGestures::on.touchStart, gesture);
    if (!known->IsOver()) AddGesture(TouchGestures::on.touchDown, gesture);
}

// Scripts can pass functions for these events. Of the other events they only know the handler types' names.
constexpr bool TakesFunctions(EventType event) {
    // These are the five events for which `Describe` also adds functions to listen, so the two
    // have to agree.
    return event == EventType::TouchDown || event == EventType::SwipeStart || event == EventType::Swipe ||
           event == EventType::SwipeEnd || event == EventType::Pinch;
}

// Index 0 stands for event 1, because `None` gets no handler type. The first one described is
// `TouchGestures.TouchCancel`.
template <int... events>
void DescribeHandlers(std::integer_sequence<int, events...>) {
    (lua::DescribeCallback<TouchGestures::Handler<EventType(events + 1)>>(
         "TouchGestures." + EnumOf<EventType>().NameOf(events + 1), TakesFunctions(EventType(events + 1))),
     ...);
}

/// `TouchGestures.ListenSwipe(f)` and `TouchGestures.UnlistenSwipe(f)`.
template <class H>
void DescribeListening(const std::string& event, H& handlers) {
    // The lambdas keep a reference to the handlers, which must live as long as scripts can call
    // them. `Describe` passes members of the static `on`.
    Extension<TouchGestures>("TouchGestures." + event)
        .Static("Listen" + event, [&handlers](const H& handler) { handlers += handler; })
        .Static("Unlisten" + event, [&handlers](const H& handler) { handlers -= handler; });
}

}    // namespace

// Until the UI sets its functions, no touch counts as being on it, and the notices about swipes do
// nothing.
TouchGestures::UI TouchGestures::ui;

int TouchGestures::CountHandlers() {
    int count = 0;
    // Each event has a handler type of its own, hence the generic lambda. A new member of
    // `Handlers` is only counted if it is added to the call below.
    const auto add = [&](const auto&... handlers) { ((count += static_cast<int>(handlers.GetList().GetEntries().size())), ...); };
    add(on.touchStart, on.touchDown, on.swipeStart, on.dragStart, on.swipe, on.drag, on.swipeEnd, on.dragEnd, on.pinch,
        on.pinchEnd, on.touchUp, on.touchCancel, on.simpleTap);
    return count;
}

// The component enabled first does the work; when it is disabled, the next one moves up.
void TouchGestures::OnEnabled() { enabledGestures.push_back(this); }

// If another component remains, it carries on with the shared presses and pinch. The last one to
// go ends them, and reports that here because no `OnFrame` of another component would do so.
void TouchGestures::OnDisabled() {
    std::erase(enabledGestures, this);
    if (!enabledGestures.empty()) return;
    EndPinch();
    // With this phase, `FinishPresses` reports `touchCancel` and no tap.
    for (Press& press : presses) press.phase = TouchPhase::Canceled;
    FinishPresses();
    ReportGestures();
}

// Must only run while the component is enabled, since `front` needs a list that isn't empty.
void TouchGestures::OnFrame() {
    // If a handler disables the first component, the next one must not report the same gestures again.
    if (enabledGestures.front() != this || lastGestureFrame == Clock::FrameCount()) return;
    lastGestureFrame = Clock::FrameCount();
    for (Press& press : presses) {
        press.phase = TouchPhase::Canceled;    // `Follow` corrects this if the touch still exists
        // A finger whose touch is gone would otherwise repeat its last movement.
        press.gesture.deltaPosition = {0, 0};
    }
    for (const Touch& touch : Input::GetTouches()) Follow(touch);

    // The pointers are taken after `Follow`, which can add and erase presses. The steps below do
    // neither until `FinishPresses`. Fingers lifted in this frame still count.
    auto free = ListPool<Press*>::Get();
    for (Press& press : presses)
        if (!press.isOnUI) free.push_back(&press);
    // Before `Swipe`, so that `pinchEnd` is queued ahead of a swipe of the finger that stays.
    if (free.size() < 2) EndPinch();
    if (free.size() == 1) Swipe(*free.front());
    if (free.size() > 1) {
        for (Press* press : free) {
            // A second finger ends the swipe of the first before the pinch is reported.
            EndSwipe(*press);
            press->isTap = false;
            press->origin = press->gesture.position;    // if one finger stays, its next swipe begins here
        }
        // Of three or more fingers, the two that came down first make the pinch.
        Pinch(*free[0], *free[1]);
    }
    PinchByWheel();
    // Not earlier, because `Swipe` and `Pinch` still use the last movement of lifted fingers.
    FinishPresses();
    ReportGestures();
}

void TouchGestures::Describe() {
    using enum EventType;
    DescribeEnum<EventType>("TouchGestures.EventType", {{"None", None},
                                                        {"TouchCancel", TouchCancel},
                                                        {"TwoFingerCancel", TwoFingerCancel},
                                                        {"TouchStart", TouchStart},
                                                        {"TouchDown", TouchDown},
                                                        {"TouchUp", TouchUp},
                                                        {"SimpleTap", SimpleTap},
                                                        {"DoubleTap", DoubleTap},
                                                        {"LongTapStart", LongTapStart},
                                                        {"LongTap", LongTap},
                                                        {"LongTapEnd", LongTapEnd},
                                                        {"DragStart", DragStart},
                                                        {"Drag", Drag},
                                                        {"DragEnd", DragEnd},
                                                        {"SwipeStart", SwipeStart},
                                                        {"Swipe", Swipe},
                                                        {"SwipeEnd", SwipeEnd},
                                                        {"TwoFingerTouchStart", TwoFingerTouchStart},
                                                        {"TwoFingerTouchDown", TwoFingerTouchDown},
                                                        {"TwoFingerTouchUp", TwoFingerTouchUp},
                                                        {"TwoFingerSimpleTap", TwoFingerSimpleTap},
                                                        {"TwoFingerDoubleTap", TwoFingerDoubleTap},
                                                        {"TwoFingerLongTapStart", TwoFingerLongTapStart},
                                                        {"TwoFingerLongTap", TwoFingerLongTap},
                                                        {"TwoFingerLongTapEnd", TwoFingerLongTapEnd},
                                                        {"Twist", Twist},
                                                        {"TwistEnd", TwistEnd},
                                                        {"Pinch", Pinch},
                                                        {"PinchIn", PinchIn},
                                                        {"PinchOut", PinchOut},
                                                        {"PinchEnd", PinchEnd},
                                                        {"TwoFingerDragStart", TwoFingerDragStart},
                                                        {"TwoFingerDrag", TwoFingerDrag},
                                                        {"TwoFingerDragEnd", TwoFingerDragEnd},
                                                        {"TwoFingerSwipeStart", TwoFingerSwipeStart},
                                                        {"TwoFingerSwipe", TwoFingerSwipe},
                                                        {"TwoFingerSwipeEnd", TwoFingerSwipeEnd},
                                                        {"Ready", Ready},
                                                        {"OverUIElement", OverUIElement},
                                                        {"UIElementTouchUp", UIElementTouchUp}});
    DescribeEnum<SwipeDirection>("TouchGestures.SwipeDirection", {{"None", SwipeDirection::None},
                                                                  {"Up", SwipeDirection::Up},
                                                                  {"UpRight", SwipeDirection::UpRight},
                                                                  {"Right", SwipeDirection::Right},
                                                                  {"DownRight", SwipeDirection::DownRight},
                                                                  {"Down", SwipeDirection::Down},
                                                                  {"DownLeft", SwipeDirection::DownLeft},
                                                                  {"Left", SwipeDirection::Left},
                                                                  {"UpLeft", SwipeDirection::UpLeft},
                                                                  {"Other", SwipeDirection::Other},
                                                                  {"All", SwipeDirection::All}});
    Description<Finger>("Finger")
        .Variable("index", &Finger::index)
        .Variable("touchCount", &Finger::touchCount)
        .Variable("startPosition", &Finger::startPosition)
        .Variable("position", &Finger::position)
        .Variable("deltaPosition", &Finger::deltaPosition);
    Description<TouchGesture>("TouchGesture")
        .Base<Finger>()
        .Variable("swipe", &TouchGesture::swipe)
        .Variable("swipeVector", &TouchGesture::swipeVector)
        .Variable("swipeLength", &TouchGesture::swipeLength)
        .Variable("deltaPinch", &TouchGesture::deltaPinch)
        .Variable("twistAngle", &TouchGesture::twistAngle)
        .Variable("actionTime", &TouchGesture::actionTime);
    Description<TouchGestures>("TouchGestures").Base<Component>().FrameOrder(frameOrder::gestures);
    // The text becomes part of the function names, here `ListenTouchDown` and `UnlistenTouchDown`.
    DescribeListening("TouchDown", on.touchDown);
    DescribeListening("SwipeStart", on.swipeStart);
    DescribeListening("Swipe", on.swipe);
    DescribeListening("SwipeEnd", on.swipeEnd);
    DescribeListening("Pinch", on.pinch);
    // There are 39 events after `None`, up to `UIElementTouchUp`. The number has to grow with
    // `EventType`, or the last events get no handler type.
    DescribeHandlers(std::make_integer_sequence<int, 39>());
}

}    // namespace engine
