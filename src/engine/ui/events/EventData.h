#pragma once

#include "engine/graphics/components/Camera.h"
#include "engine/object/SceneObject.h"

namespace engine {

class EventSystem;
class BaseRaycaster;

/// What a pointer has hit.
struct RaycastResult {
    Ref<SceneObject> sceneObject;    // null: nothing was hit
    Ref<BaseRaycaster> module;
    Ref<Camera> camera;    // the one that shows the canvas; null if the canvas is drawn over all cameras
    float distance = 0;
    int depth = 0;
    int sortingOrder = 0;
    Vector3 worldPosition{0.0f};
    Vector2 screenPosition{0.0f};

    explicit operator bool() const { return static_cast<bool>(sceneObject); }
    static void Describe();
};

/// The argument of event handlers. Scripts may keep it, and pass it on to other handlers.
class AbstractEventData : public Object {
public:
    static void Describe();
    /// Set by a handler so that others don't react, too.
    bool isUsed = false;
};

class BaseEventData : public AbstractEventData {
public:
    static void Describe();
    Ref<SceneObject> selectedObject;
};

enum class MoveDirection { Left, Up, Right, Down, None };

/// A step from control to control by key.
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
    int fingerId = 0;    // of its touch
    InputButton button = InputButton::Left;
    Vector2 position{0.0f}, delta{0.0f}, pressPosition{0.0f}, scrollDelta{0.0f};
    RaycastResult pointerCurrentRaycast, pointerPressRaycast;
    int clickCount = 0;
    float clickTime = 0;

    Ref<SceneObject> pointerEnter;            // what it is over
    Ref<SceneObject> pointerPress;            // what took the press
    Ref<SceneObject> rawPointerPress;         // the topmost object that was hit, even if nothing there handles presses
    Ref<SceneObject> pointerDrag;             // what is, or would be, dragged
    std::vector<Ref<SceneObject>> hovered;    // the object under it, and all of that object's parents
    bool isEligibleForClick = false;
    bool isDragging = false;
    bool isUsingDragThreshold = true;

    Camera* GetPressCamera() const { return pointerPressRaycast.camera.Get(); }
    Camera* GetEnterCamera() const { return pointerCurrentRaycast.camera.Get(); }
};

}    // namespace engine
