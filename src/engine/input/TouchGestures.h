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
    int touchCount = 0;    // fingers on the screen
    // In pixels from the bottom left.
    Vector2 startPosition{0.0f}, position{0.0f}, deltaPosition{0.0f};
};

/// What the fingers just did.
struct TouchGesture : Finger {
    SwipeDirection swipe = SwipeDirection::None;
    Vector2 swipeVector{0.0f};    // in this frame; all the way when the swipe ends
    float swipeLength = 0;        // from where the finger came down
    float deltaPinch = 0;         // how much farther apart two fingers are
    float twistAngle = 0;
    float actionTime = 0;    // seconds since it began
};

/// Start here. Tells taps, swipes and pinches apart, while at least one of these is on in the scene:
///     TouchGestures::on.simpleTap += tap;    // `tap` is a `TouchGestures::Handler<EventType::SimpleTap>`; "-=" takes it away
/// Scripts say
///     TouchGestures.ListenSwipe(function(gesture) camera:Swipe(gesture.swipeVector.x, gesture.swipeVector.y) end)
/// Fingers, mouse and wheel are alike. What began on the UI is told as a touch and as nothing else. A finger that swipes or
/// has company does not tap, and whatever began also ends: with its finger, when a call takes the screen away, or when
/// the last of these goes off.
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

    /// Each frame they are called in this order of events for one finger. A finger that is just there is a `touchDown`.
    struct Handlers {
        Handler<EventType::TouchStart> touchStart;
        Handler<EventType::TouchDown> touchDown;
        Handler<EventType::SwipeStart> swipeStart;
        Handler<EventType::DragStart> dragStart;    // a finger that swipes drags as well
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
    /// A finger came down beside the UI. Who takes it for himself, like a joystick, sets the bool: then it is told as a touch and
    /// as nothing else, too.
    static inline Event<const Touch&, bool&> offersFinger;

    /// What the gestures need of the UI, which stands above this folder and says it here.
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
