#pragma once

#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/object/Component.h"

namespace engine {

enum class SwipeDirection { None, Up, UpRight, Right, DownRight, Down, DownLeft, Left, UpLeft, Other, All };

/// One finger on the screen.
struct Finger {
    int index = 0;
    int touchCount = 0;                                // fingers on the screen
    Vector2 startPosition, position, deltaPosition;    // in pixels from the bottom left
};

/// What the fingers just did.
struct TouchGesture : Finger {
    SwipeDirection swipe = SwipeDirection::None;
    float swipeLength = 0;
    float deltaPinch = 0, twistAngle = 0;
    float actionTime = 0;    // seconds since it began
};

/// Stands for what tells taps, swipes and pinches apart. Scripts know its events; it raises none yet.
class TouchGestures final : public Component {
public:
    enum class EventType {
        None,
        TouchCancel,
        TwoFingerCancel,
        TouchStart,
        TouchDown,
        TouchUp,
        SimpleTap,
        DoubleTap,
        LongTapStart,
        LongTap,
        LongTapEnd,
        DragStart,
        Drag,
        DragEnd,
        SwipeStart,
        Swipe,
        SwipeEnd,
        TwoFingerTouchStart,
        TwoFingerTouchDown,
        TwoFingerTouchUp,
        TwoFingerSimpleTap,
        TwoFingerDoubleTap,
        TwoFingerLongTapStart,
        TwoFingerLongTap,
        TwoFingerLongTapEnd,
        Twist,
        TwistEnd,
        Pinch,
        PinchIn,
        PinchOut,
        PinchEnd,
        TwoFingerDragStart,
        TwoFingerDrag,
        TwoFingerDragEnd,
        TwoFingerSwipeStart,
        TwoFingerSwipe,
        TwoFingerSwipeEnd,
        Ready,
        OverUIElement,
        UIElementTouchUp
    };
    /// Scripts know one type of handler for each event.
    template <EventType event>
    using Handler = Callback<std::conditional_t<event == EventType::Ready, void(), void(const TouchGesture&)>,
                             std::integral_constant<EventType, event>>;

    static void Describe();
};

}    // namespace engine
