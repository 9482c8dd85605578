#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/object/SceneObject.h"

namespace engine {

class EventSystem;
class BaseRaycaster;

/// What a pointer has hit.
struct RaycastResult {
    Ref<SceneObject> sceneObject;    // none: nothing was hit
    Ref<BaseRaycaster> module;
    Ref<Camera> camera;    // through which it was seen; none over all cameras
    float distance = 0;
    int depth = 0;
    int sortingOrder = 0;
    Vector3 worldPosition{0.0f};
    Vector2 screenPosition{0.0f};

    explicit operator bool() const { return static_cast<bool>(sceneObject); }
    static void Describe();
};

/// What handlers get. Scripts may keep it and hand it on to other handlers.
class AbstractEventData : public Object {
public:
    static void Describe();
    /// Set by a handler that does not want others to act on it too.
    bool isUsed = false;
};

class BaseEventData : public AbstractEventData {
public:
    static void Describe();
    Ref<SceneObject> selectedObject;
};

enum class MoveDirection { Left, Up, Right, Down, None };

/// A step through the controls by key.
class AxisEventData final : public BaseEventData {
public:
    static void Describe();
    Vector2 moveVector{0.0f};
    MoveDirection moveDirection = MoveDirection::None;
};

enum class InputButton { Left, Right, Middle };

/// A finger, or the mouse.
class PointerEventData final : public BaseEventData {
public:
    static void Describe();

    static constexpr int mouseId = -1;    // that of the left button; -2 is the right one, -3 the middle one

    int pointerId = mouseId;
    int fingerId = 0;    // of the touch behind it
    InputButton button = InputButton::Left;
    Vector2 position{0.0f}, delta{0.0f}, pressPosition{0.0f}, scrollDelta{0.0f};
    RaycastResult pointerCurrentRaycast, pointerPressRaycast;
    int clickCount = 0;
    float clickTime = 0;

    Ref<SceneObject> pointerEnter;            // what it is over
    Ref<SceneObject> pointerPress;            // what took the press
    Ref<SceneObject> rawPointerPress;         // what was hit, though nothing there may have wanted it
    Ref<SceneObject> pointerDrag;             // what is, or would be, dragged
    std::vector<Ref<SceneObject>> hovered;    // what it is over, and all above that
    bool isEligibleForClick = false;
    bool isDragging = false;
    bool isUsingDragThreshold = true;

    Camera* GetPressCamera() const { return pointerPressRaycast.camera.Get(); }
    Camera* GetEnterCamera() const { return pointerCurrentRaycast.camera.Get(); }
};

}    // namespace engine
