/*
 * Turns the push of one finger into an offset for listeners. Touches come from a host page or from
 * the gestures, and both sources end up in the same handlers for start, move, end and cancel. A
 * move only stores the offset and places the thumb; `OnFrame` passes the offset on at intervals,
 * and `OnLateFrame` puts the thumb back once no finger holds it. `isTouched` and `fingerIndex` tie
 * these steps together. A listener may destroy the joystick or change its touch, so code that goes
 * on after calling one checks for that first.
 */
#include "ui/widgets/UIJoystick.h"

#include <algorithm>

#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "core/page/WebGLTouch.h"
#include "engine/base/Clock.h"
#include "engine/base/MainThread.h"
#include "engine/input/Input.h"
#include "engine/input/TouchGestures.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/events/EventSystem.h"

namespace client {
namespace {

constexpr float longestWithoutFinger = 3;    // seconds; the end of the touch must have been lost

/// Asks the device, even if a host page reports the touches: so we notice an end that the page has missed.
bool IsAnyFingerDown() {
    const std::vector<Touch>& touches = Input::GetTouches();
    return std::any_of(touches.begin(), touches.end(), [](const Touch& touch) { return !touch.IsOver(); });
}

}    // namespace

void UIJoystick::Describe() {
    DescribeEnum<JoystickMode>(
        "UIJoystick.JoystickMode",
        {{"Fixed", JoystickMode::Fixed}, {"Dynamic", JoystickMode::Dynamic}, {"LocalDynamic", JoystickMode::LocalDynamic}});
    Description<UIJoystick>("UIJoystick")
        .Base<Component>()
        .Field("radius", &UIJoystick::radius)
        .Field("visibleRoot", &UIJoystick::visibleRoot)
        .Field("thumb", &UIJoystick::thumb)
        .Field("bg", &UIJoystick::bg)
        .Field("mode", &UIJoystick::mode)
        .Field("eventInterval", &UIJoystick::eventInterval)
        .Field("rotateBG", &UIJoystick::rotateBG)
        .Field("isAutoFade", &UIJoystick::isAutoFade)
        .Field("dynamicRange", &UIJoystick::dynamicRange)
        .Field("dynamicRangeY", &UIJoystick::dynamicRangeY)
        .Field("leftBorder", &UIJoystick::leftBorder)
        .Field("downBorder", &UIJoystick::downBorder)
        .Variable("DontStopRaycast", &UIJoystick::dontStopRaycast)
        .Method("AddDragBeginListener", &UIJoystick::AddDragBeginListener)
        .Method("AddDragUpdateListener", &UIJoystick::AddDragUpdateListener)
        .Method("AddDragEndListener", &UIJoystick::AddDragEndListener)
        .Method("AddIsTouchedListener", &UIJoystick::AddIsTouchedListener)
        .Method("SetDynamicRange", &UIJoystick::SetDynamicRange)
        .Method("IsRaycastHitAny", &UIJoystick::IsRaycastHitAny)
        .Method("IsUseWebGLTouch", [](UIJoystick&) { return IsUseWebGLTouch(); });
}

void UIJoystick::SetDynamicRange(float range, float range_y) {
    dynamicRange = range;
    dynamicRangeY = range_y;
}

bool UIJoystick::IsUseWebGLTouch() { return WebGLChannelAgent::IsWeixin() || WebGLDevice::IsMobileWeb(); }

bool UIJoystick::IsRaycastHitAny(float x, float y) const { return uiInputModule && uiInputModule->IsRaycastHitAny({x, y}); }

// ---- Listeners

void UIJoystick::OnCreated() {
    canvas = owner.GetComponentInParents<Canvas>();
    const auto find = [this](const char* name) {
        const SceneObject* part = owner.Find(name);
        return part ? As<RectTransform>(&part->GetTransform()) : nullptr;
    };
    // Parts that were set beforehand win; only a missing one is looked up by name, and it may stay
    // null. The other methods therefore test `thumb` and `bg` before using them.
    if (!thumb) thumb = find("thumb");
    if (!bg) bg = find("bg");
    if (thumb) thrumParent = thumb->GetParentRect();
    if (IsUseWebGLTouch())
        ListenToPage();
    else
        ListenToGestures();
    // When the scene changes, the touch ends without a `DragEnd`, because `ResetJoystick` goes
    // through `End(false)`.
    const auto reset = [this](const std::string&, const std::string&) {
        EventSystem::ClearAllUseRycastStopOptimizeInGestureSwipe();
        ResetJoystick();
    };
    const EventCallback<const std::string&, const std::string&> changed = lifeline.Tie(reset);
    Scene::Changed().AddListener(changed);
    leaving.emplace_back([changed] { Scene::Changed().RemoveListener(changed); });
    if (mode == JoystickMode::Dynamic && isAutoFade) ShowRoot(false);
}

void UIJoystick::OnDestroyed() {
    for (const auto& leave : std::exchange(leaving, {})) leave();
}

void UIJoystick::ListenToPage() {
    // Stays null if the object is not there. `IsRaycastHitAny` then answers false, and a touch
    // counts as free wherever it begins.
    if (const SceneObject* events = Scene::Find("GameRoot/EventSystem")) uiInputModule = events->GetComponent<InputModule>();
    const auto hear = [this](WebGLTouch::TouchEvent& event, auto call) {
        const WebGLTouch::TouchEvent::Listener listener = lifeline.Tie(call);
        event.AddListener(listener);
        leaving.emplace_back([&event, listener] { event.RemoveListener(listener); });
    };
    hear(WebGLTouch::On_TouchStart,
         [this](int finger, const Vector2& position) { TouchStart(finger, position, !IsRaycastHitAny(position.x, position.y)); });
    hear(WebGLTouch::On_TouchDown, [this](int finger, const Vector2& position) { TouchDown(finger, position); });
    hear(WebGLTouch::On_TouchUp, [this](int finger, const Vector2&) { TouchUp(finger); });
    hear(WebGLTouch::On_TouchCancel, [this](int, const Vector2&) { TouchCancel(); });
}

template <class Handlers, class F>
void UIJoystick::Hear(Handlers& handlers, F call) {
    const Handlers handler = lifeline.Tie(std::move(call));
    handlers += handler;
    leaving.emplace_back([&handlers, handler] { handlers -= handler; });
}

void UIJoystick::ListenToGestures() {
    // Fingers that began on the UI are not offered. If two begin in one frame, it takes the first.
    const EventCallback<const Touch&, bool&> taking = lifeline.Tie([this](const Touch& touch, bool& isTaken) {
        // The touch is judged by where it was before this frame's movement. `FindStart` runs here
        // to decide the claim and again in `TouchStart` for the place; a finger that could not
        // begin a touch is left to others.
        if (isTaken || takenFinger != -1 || !FindStart(touch.fingerId, touch.position - touch.deltaPosition)) return;
        isTaken = true;
        takenFinger = touch.fingerId;
    });
    TouchGestures::fingerCameDown.AddListener(taking);
    leaving.emplace_back([taking] { TouchGestures::fingerCameDown.RemoveListener(taking); });
    Hear(TouchGestures::on.touchStart, [this](const TouchGesture& gesture) {
        // Starts of fingers that were not taken are passed on too, as not free: `TouchStart` needs
        // them to notice that its own finger has begun a new touch elsewhere.
        const bool isTaken = gesture.index == takenFinger;
        if (isTaken) takenFinger = -1;
        TouchStart(gesture.index, gesture.startPosition, isTaken);
    });
    Hear(TouchGestures::on.touchDown, [this](const TouchGesture& gesture) { TouchDown(gesture.index, gesture.position); });
    Hear(TouchGestures::on.touchUp, [this](const TouchGesture& gesture) { TouchUp(gesture.index); });
    Hear(TouchGestures::on.touchCancel, [this](const TouchGesture&) { TouchCancel(); });
}

bool UIJoystick::HaveAllEnded() {
    if (!IsUseWebGLTouch()) return !IsAnyFingerDown();
    for (int i = 0; i < WebGLTouch::GetTouchCount(); ++i) {
        const TouchPhase phase = WebGLTouch::GetTouchPhase(i);
        if (phase != TouchPhase::Ended && phase != TouchPhase::Canceled) return false;
    }
    return true;
}

// ---- Where a touch may begin

bool UIJoystick::IsShown() const {
    // A joystick that hides itself between touches counts as shown.
    const bool hidesItself = visibleRoot && owner.IsChildOf(*visibleRoot);
    // Hiding `visibleRoot` also deactivates an owner below it, so the owner's own state would not
    // tell whether the screen around it is open. The parent of the root is asked instead; without
    // a parent it counts as active.
    const SceneObject* seen = hidesItself ? visibleRoot->GetParent() : &owner;
    return IsEnabled() && (!seen || seen->IsActive());
}

std::optional<Vector2> UIJoystick::ToLocal(Transform* transform, Vector2 position) const {
    const auto* rect = As<RectTransform>(transform);
    Vector2 place;
    if (!rect || !ScreenPointToLocalPointInRectangle(*rect, position, canvas ? canvas->GetEventCamera() : nullptr, place))
        return std::nullopt;
    return IsFinite({place, 0}) ? std::optional(place) : std::nullopt;
}

std::optional<Vector3> UIJoystick::FindStart(int finger, Vector2 position) {
    if (!thumb || !visibleRoot || !IsShown() || (isTouched && fingerIndex != finger)) return std::nullopt;
    RememberPlace();
    Transform& root = visibleRoot->GetTransform();
    // The left and lower edges are outside, the right and upper ones inside: with the default
    // values, x = 0 misses the area and x = 380 is still in it.
    const bool isInArea =
        position.x > leftBorder && position.x <= dynamicRange && position.y > downBorder && position.y <= dynamicRangeY;
    if (mode == JoystickMode::Dynamic || (mode == JoystickMode::LocalDynamic && isInArea)) {
        const SceneObject* parent = visibleRoot->GetParent();
        const std::optional<Vector2> place = ToLocal(parent ? &parent->GetTransform() : nullptr, position);
        return place ? std::optional(Vector3(*place, 0)) : std::nullopt;
    }
    // Here the finger must hit the root itself. Its present position is returned, so that
    // `TouchStart` leaves it where it is.
    const std::optional<Vector2> place = ToLocal(&root, position);
    if (!place || !static_cast<const RectTransform&>(root).GetRect().Contains(*place)) return std::nullopt;
    return root.GetLocalPosition();
}

void UIJoystick::RememberPlace() {
    const auto* root = visibleRoot ? As<RectTransform>(&visibleRoot->GetTransform()) : nullptr;
    // Kept from the first time only; a later call during a touch would otherwise store the place
    // the finger moved it to, and `End` could not bring it back.
    if (!localPos && root) localPos = root->GetAnchoredPosition();
}

void UIJoystick::ShowRoot(bool isShown) {
    if (visibleRoot) visibleRoot->SetActive(isShown);
}

// ---- The course of a touch

/// An error of a listener must not leave the joystick halfway between two states.
void UIJoystick::TellIsTouched(bool isDown, int finger) {
    Guarded("Joystick", [this, isDown, finger] { OnIsTouched(isDown, finger); });
}

void UIJoystick::TouchStart(int finger, Vector2 position, bool isFree) {
    const Ref<UIJoystick> self = this;    // any listener may destroy it
    const std::optional<Vector3> place = isFree ? FindStart(finger, position) : std::nullopt;
    if (!place) {
        // The end of its own finger was lost, and that finger now touches something else.
        if (isTouched && fingerIndex == finger) End(true);
        return;
    }
    if (isAutoFade) ShowRoot(true);
    // Only the same finger gets this far during a touch, as `FindStart` refuses others. The old
    // drag is closed for its listeners before the new one begins, without an `IsTouched` call for
    // its end.
    if (isTouched) {
        Guarded("Joystick", [this] { OnDragEnd(offset.x, offset.y); });
        if (!self) return;
        offset = {0, 0};
    }
    if (!thumb || !visibleRoot) return;
    visibleRoot->GetTransform().SetLocalPosition(*place);
    isTouched = true;
    noFingerTimer = 0;
    fingerIndex = finger;
    TellIsTouched(true, finger);
    if (!self || !isTouched) return;
    lastEventTime = Clock::GameTime();
    OnDragBegin(offset.x, offset.y);
}

void UIJoystick::TouchDown(int finger, Vector2 position) {
    if (!isTouched || finger != fingerIndex || !thumb) return;
    noFingerTimer = 0;    // the finger is still down, even if the device itself reports no touches
    const std::optional<Vector2> place = ToLocal(thrumParent.Get(), position);
    if (!place) return;
    // Beyond the radius only the direction counts: with a radius of 80, a finger at (120, 160) is
    // 200 away and gives (48, 64), while (30, 40) is 50 away and stays as it is. A negative radius
    // gives zero instead of the opposite direction.
    const float way = glm::length(*place);
    offset = way > radius ? Normalized(*place) * std::max(radius, 0.0f) : *place;
    thumb->SetLocalPosition({offset, 0});
    // Pushing down gives 0 degrees, right 90 and up 180, so the unturned picture belongs to a push
    // downwards.
    if (rotateBG && bg) bg->SetLocalEuler({0, 0, glm::degrees(std::atan2(offset.y, offset.x)) + 90});
}

void UIJoystick::TouchUp(int finger) {
    // The end of another finger also counts if no touch is left at all, since the end of its own
    // must have been missed.
    if (isTouched && (finger == fingerIndex || HaveAllEnded())) End(true);
}

void UIJoystick::TouchCancel() {
    const Ref<UIJoystick> self = this;
    // No finger is compared, so any cancelled touch releases the joystick, and listeners are told
    // even if it was at rest.
    isTouched = false;
    fingerIndex = -1;
    TellIsTouched(false, -1);
    if (!self || isTouched) return;
    offset = {0, 0};
    // It stays visible at its last place until the next touch.
    if (mode == JoystickMode::Dynamic && isAutoFade) ShowRoot(true);
}

void UIJoystick::ResetJoystick() {
    if (isTouched) End(false);
}

void UIJoystick::End(bool isTold) {
    const Ref<UIJoystick> self = this;
    isTouched = false;
    fingerIndex = -1;
    TellIsTouched(false, -1);
    if (!self || isTouched) return;
    // Saved for `DragEnd`, which comes last: an error in one of its listeners then finds the
    // joystick already hidden and back in place.
    const Vector2 last = std::exchange(offset, Vector2(0.0f));
    if (mode == JoystickMode::Dynamic && isAutoFade) ShowRoot(false);
    auto* root = visibleRoot ? As<RectTransform>(&visibleRoot->GetTransform()) : nullptr;
    if (mode != JoystickMode::Fixed && root && localPos) root->SetAnchoredPosition(*localPos);
    if (self && isTold) OnDragEnd(last.x, last.y);
}

void UIJoystick::OnFrame() {
    RememberPlace();
    if (!isTouched) return;
    const Ref<UIJoystick> self = this;
    const float now = Clock::GameTime();
    // Counts from the actual time of the last update, so a long frame brings one update and not
    // several in a row.
    if (now >= lastEventTime + eventInterval) {
        lastEventTime = now;
        OnDragUpdate(offset.x, offset.y);
        if (!self || !isTouched) return;
    }
    // The count pauses while the device reports a finger, and `TouchDown` sets it back to 0. So
    // the touch is given up only when more than 3 seconds without a finger have added up since the
    // last `TouchDown`.
    if (IsAnyFingerDown()) return;
    noFingerTimer += Clock::FrameTime();
    if (noFingerTimer <= longestWithoutFinger) return;
    noFingerTimer = 0;
    ResetJoystick();
}

void UIJoystick::OnLateFrame() {
    if (isTouched) return;
    // Neither `End` nor `TouchCancel` moves the thumb or turns the background back; that happens
    // here, whatever ended the touch. Writing only on a difference spares the transforms a change
    // in each frame at rest.
    if (thumb && thumb->GetLocalPosition() != Vector3(0.0f)) thumb->SetLocalPosition({0, 0, 0});
    if (rotateBG && bg && bg->GetLocalRotation() != noRotation) bg->SetLocalRotation(noRotation);
}

}    // namespace client
