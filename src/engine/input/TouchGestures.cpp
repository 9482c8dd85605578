#include "engine/input/TouchGestures.h"

#include "engine/object/Describe.h"

namespace engine {
namespace {

using EventType = TouchGestures::EventType;

// Scripts pass functions for these; all others only have a name.
constexpr bool TakesFunctions(EventType event) {
    return event == EventType::TouchDown || event == EventType::SwipeStart || event == EventType::Swipe ||
           event == EventType::SwipeEnd || event == EventType::Pinch;
}

template <int... events>
void DescribeHandlers(std::integer_sequence<int, events...>) {
    (lua::DescribeCallback<TouchGestures::Handler<EventType(events + 1)>>(
         "TouchGestures." + EnumOf<EventType>().NameOf(events + 1), TakesFunctions(EventType(events + 1))),
     ...);
}

}    // namespace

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
        .Variable("swipeLength", &TouchGesture::swipeLength)
        .Variable("deltaPinch", &TouchGesture::deltaPinch)
        .Variable("twistAngle", &TouchGesture::twistAngle)
        .Variable("actionTime", &TouchGesture::actionTime);
    Description<TouchGestures>("TouchGestures").Base<Component>();
    DescribeHandlers(std::make_integer_sequence<int, 39>());
}

}    // namespace engine
