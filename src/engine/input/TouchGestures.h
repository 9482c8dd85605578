#pragma once

#include "engine/base/Callback.h"
#include "engine/base/Maths.h"
#include "engine/input/Touch.h"
#include "engine/object/Component.h"

namespace engine {

enum class SwipeDirection { None, Up, UpRight, Right, DownRight, Down, DownLeft, Left, UpLeft, Other, All };

/// One finger on the screen.
struct Finger {
    int index = 0;
    int touchCount = 0;    // number of fingers on the screen
    // In pixels from the bottom left.
    Vector2 startPosition{0.0f}, position{0.0f}, deltaPosition{0.0f};
};

/// What a handler is told about a gesture.
struct TouchGesture : Finger {
    SwipeDirection swipe = SwipeDirection::None;
    Vector2 swipeVector{0.0f};    // the movement in this frame, or of the whole swipe at its end
    float swipeLength = 0;        // distance from where the finger came down
    float deltaPinch = 0;         // how much the distance between two fingers has grown
    float twistAngle = 0;
    float actionTime = 0;    // seconds since the finger came down
};

/// Start here. Recognises taps, swipes and pinches while at least one component of this class is enabled:
///     TouchGestures::on.simpleTap += tap;    // `tap` is a `TouchGestures::Handler<EventType::SimpleTap>`; "-=" removes it
/// In scripts:
///     TouchGestures.ListenSwipe(function(gesture) camera:Swipe(gesture.swipeVector.x, gesture.swipeVector.y) end)
/// Fingers, mouse and wheel are treated alike. A touch that begins on the UI is only reported as a touch, never as another
/// gesture. A finger that swipes, or that is down together with another one, does not tap. Each gesture that begins also ends:
/// when its finger is lifted, when a phone call interrupts it, or when the last component of this class is disabled.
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

    /// For one finger, the handlers are called in this order in each frame. `touchDown` is called in every frame while the finger
    /// is down.
    struct Handlers {
        Handler<EventType::TouchStart> touchStart;
        Handler<EventType::TouchDown> touchDown;
        Handler<EventType::SwipeStart> swipeStart;
        Handler<EventType::DragStart> dragStart;    // each swipe is also reported as a drag
        Handler<EventType::Swipe> swipe;
        Handler<EventType::Drag> drag;
        Handler<EventType::SwipeEnd> swipeEnd;
        Handler<EventType::DragEnd> dragEnd;
        Handler<EventType::Pinch> pinch;    // of two fingers, or the wheel
        Handler<EventType::PinchEnd> pinchEnd;
        Handler<EventType::TouchUp> touchUp;
        Handler<EventType::TouchCancel> touchCancel;
        Handler<EventType::SimpleTap> simpleTap;
    };
    static inline Handlers on;
    static int CountHandlers();
    static void RemoveAllHandlers() { on = {}; }
    /// Raised when a finger comes down outside of the UI. A listener that uses the finger itself, like a joystick, sets the bool.
    /// The finger is then only reported as a touch, as on the UI.
    static inline Event<const Touch&, bool&> fingerCameDown;

    /// What the gestures need from the UI. This folder can't include the UI's headers, so the UI sets these functions.
    struct UI {
        bool (*isTouchOn)(const Touch& touch) = [](const Touch&) { return false; };
        void (*beginSwipe)(int finger) = [](int) {};
        void (*endSwipe)(int finger) = [](int) {};
    };
    static UI ui;

    static void Describe();
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
};

}    // namespace engine
