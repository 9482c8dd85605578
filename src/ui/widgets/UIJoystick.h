#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "core/Client.h"
#include "engine/base/Lifeline.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/InputModule.h"

namespace client {

/// A knob on the screen that players push with a finger, to walk:
///     joystick:AddDragUpdateListener(function(x, y) Walk(x, y) end)    -- from the middle, `radius` at most
///     joystick:AddIsTouchedListener(function(isTouched, finger) if not isTouched then Stop() end end)
/// Its finger triggers no swipes or taps; other fingers still do. A touch that begins on the UI never moves it, so its own
/// images must not be raycast targets.
class UIJoystick final : public Component {
public:
    enum class JoystickMode {
        Fixed,           // stays in place, and is touched there
        Dynamic,         // moves to wherever a finger touches the screen
        LocalDynamic,    // only inside an area of the screen; elsewhere like `Fixed`
    };
    using DragListener = Callback<void(float x, float y)>;
    using TouchListener = Callback<void(bool isTouched, int finger)>;

    static void Describe();

    // Listeners stay for the life of the joystick.
    void AddDragBeginListener(const DragListener& listener) { OnDragBegin += listener; }
    void AddDragUpdateListener(const DragListener& listener) { OnDragUpdate += listener; }
    /// Called when the finger is lifted. If a touch is cancelled or lost, only the `IsTouched` listeners are called.
    void AddDragEndListener(const DragListener& listener) { OnDragEnd += listener; }
    void AddIsTouchedListener(const TouchListener& listener) { OnIsTouched += listener; }

    /// The right and the top edge of the area for `LocalDynamic`, in pixels.
    void SetDynamicRange(float range, float range_y);
    /// Whether touches come from a host page, in place of the gestures.
    static bool IsUseWebGLTouch();
    /// Whether a point is on the UI. Only works with a host page; the gestures filter such touches themselves.
    bool IsRaycastHitAny(float x, float y) const;

    void OnCreated() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    void ListenToPage();
    void ListenToGestures();
    template <class Handlers, class F>
    void Hear(Handlers& handlers, F call);

    /// The position of the visual root for a touch that begins here; no value if the touch can't begin here.
    std::optional<Vector3> FindStart(int finger, Vector2 position);
    bool IsShown() const;
    std::optional<Vector2> ToLocal(Transform* transform, Vector2 position) const;
    void RememberPlace();

    /// `isFree`: there is no UI at this place, and no other component has taken the touch.
    void TouchStart(int finger, Vector2 position, bool isFree);
    void TouchDown(int finger, Vector2 position);
    void TouchUp(int finger);
    void TouchCancel();
    void ResetJoystick();
    /// Returns to rest. `isTold`: also calls the `DragEnd` listeners.
    void End(bool isTold);
    void ShowRoot(bool isShown);
    void TellIsTouched(bool isDown, int finger);
    /// Checks the touches of the host page if it reports any, otherwise those of the device.
    static bool HaveAllEnded();

    float radius = 80;
    Ref<SceneObject> visibleRoot;
    Ref<RectTransform> thumb, bg;
    JoystickMode mode = JoystickMode::Fixed;
    float eventInterval = 0.1f;    // seconds between two updates
    bool rotateBG = false;
    bool isAutoFade = false;    // hides a dynamic joystick while it is not touched
    float dynamicRange = 380, dynamicRangeY = 380, leftBorder = 0, downBorder = 0;    // in pixels of the screen
    bool dontStopRaycast = false;                                                     // only used by scripts

    Ref<Canvas> canvas;
    Ref<RectTransform> thrumParent;
    Ref<InputModule> uiInputModule;    // only with a host page
    bool isTouched = false;
    int fingerIndex = -1;
    int takenFinger = -1;    // taken in this frame; the gestures report the start of its touch next
    float lastEventTime = 0;
    Vector2 offset{0.0f};
    std::optional<Vector2> localPos;    // of the visual root at rest, from its anchors
    float noFingerTimer = 0;
    DragListener OnDragBegin, OnDragUpdate, OnDragEnd;
    TouchListener OnIsTouched;

    Lifeline lifeline;
    std::vector<std::function<void()>> leaving;    // remove its listeners
};

}    // namespace client
