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
/// The other fingers stay free, and its own neither swipes nor taps. A touch that begins on the UI never moves it, so its pictures
/// must be no raycast targets.
class UIJoystick final : public Component {
public:
    enum class JoystickMode {
        Fixed,           // it stays where it is, and is touched there
        Dynamic,         // it comes to wherever a finger comes down
        LocalDynamic,    // only inside an area of the screen; elsewhere it is as if fixed
    };
    using DragListener = Callback<void(float x, float y)>;
    using TouchListener = Callback<void(bool isTouched, int finger)>;

    static void Describe();

    // They stay as long as the joystick.
    void AddDragBeginListener(const DragListener& listener) { OnDragBegin += listener; }
    void AddDragUpdateListener(const DragListener& listener) { OnDragUpdate += listener; }
    /// Of a finger that was lifted. Those that the system takes away, or that are lost, only end in `OnIsTouched`.
    void AddDragEndListener(const DragListener& listener) { OnDragEnd += listener; }
    void AddIsTouchedListener(const TouchListener& listener) { OnIsTouched += listener; }

    /// The right and the top edge of the area for `LocalDynamic`, in pixels.
    void SetDynamicRange(float range, float range_y);
    /// Whether touches come from a host page, in place of the gestures.
    static bool IsUseWebGLTouch();
    /// Whether a point lies on the UI, as far as a host page needs to know: the gestures tell of their own accord.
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

    /// Where the visual root goes for a touch that may begin here; nothing when it may not.
    std::optional<Vector3> FindStart(int finger, Vector2 position);
    bool IsShown() const;
    std::optional<Vector2> ToLocal(Transform* transform, Vector2 position) const;
    void RememberPlace();

    /// `isFree`: nothing of the UI lies there, and nobody else has taken it.
    void TouchStart(int finger, Vector2 position, bool isFree);
    void TouchDown(int finger, Vector2 position);
    void TouchUp(int finger);
    void TouchCancel();
    void ResetJoystick();
    /// Back to rest. `isTold` with a last `OnDragEnd`.
    void End(bool isTold);
    void ShowRoot(bool isShown);
    /// The touches of its source.
    static bool HaveAllEnded();

    float radius = 80;
    Ref<SceneObject> visibleRoot;
    Ref<RectTransform> thumb, bg;
    JoystickMode mode = JoystickMode::Fixed;
    float eventInterval = 0.1f;    // seconds between two updates
    bool rotateBG = false;
    bool isAutoFade = false;    // hides a dynamic one while nobody touches it
    float dynamicRange = 380, dynamicRangeY = 380, leftBorder = 0, downBorder = 0;    // in pixels of the screen
    bool dontStopRaycast = false;                                                     // for the scripts alone

    Ref<Canvas> canvas;
    Ref<RectTransform> thrumParent;
    Ref<InputModule> uiInputModule;    // with a host page
    bool isTouched = false;
    int fingerIndex = -1;
    int takenFinger = -1;    // it has come down in this frame, and the gestures are about to tell so
    float lastEventTime = 0;
    Vector2 offset{0.0f};
    std::optional<Vector2> localPos;    // of the visual root at rest, from its anchors
    float noFingerTimer = 0;
    DragListener OnDragBegin, OnDragUpdate, OnDragEnd;
    TouchListener OnIsTouched;

    Lifeline lifeline;
    std::vector<std::function<void()>> leaving;    // what it hears
};

}    // namespace client
