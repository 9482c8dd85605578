/*
 * Publishes the event data types to the object system under the names that scripts use, which
 * often differ from the member names, such as `used` for `isUsed`. The types form a chain in which
 * each adds its own entries to those of its base: the used flag, then the selected object, then
 * the data of a move or a pointer. Renaming a string here breaks whatever looks the entry up by
 * name, while renaming a member does not.
 */
#include "engine/ui/events/EventData.h"

#include "engine/object/Describe.h"
#include "engine/ui/events/BaseRaycaster.h"

namespace engine {

void RaycastResult::Describe() {
    // The camera of a hit has no entry here; the camera properties of `PointerEventData` give
    // access to it. `isValid` is computed from `sceneObject`, so it turns false if that reference
    // is empty.
    Description<RaycastResult>("RaycastResult")
        .Variable("sceneObject", &RaycastResult::sceneObject)
        .Variable("module", &RaycastResult::module)
        .Variable("distance", &RaycastResult::distance)
        .Variable("depth", &RaycastResult::depth)
        .Variable("sortingOrder", &RaycastResult::sortingOrder)
        .Variable("worldPosition", &RaycastResult::worldPosition)
        .Variable("screenPosition", &RaycastResult::screenPosition)
        .Property("isValid", [](RaycastResult& self) { return static_cast<bool>(self); });
}

void AbstractEventData::Describe() {
    // `Use` and `Reset` write the same flag that `used` exposes. `Execute` does not look at it, so
    // a handler that should respect it must check it itself.
    Description<AbstractEventData>("AbstractEventData")
        .Base<Object>()
        .Variable("used", &AbstractEventData::isUsed)
        .Method("Use", [](AbstractEventData& self) { self.isUsed = true; })
        .Method("Reset", [](AbstractEventData& self) { self.isUsed = false; });
}

void BaseEventData::Describe() {
    // During a change of selection this is the newly selected object for both events. A deselect
    // handler therefore finds the next object here, not its own, or null if the selection is
    // cleared.
    Description<BaseEventData>("BaseEventData")
        .Base<AbstractEventData>()
        .Variable("selectedObject", &BaseEventData::selectedObject);
}

void AxisEventData::Describe() {
    DescribeEnum<MoveDirection>("MoveDirection", {{"Left", MoveDirection::Left},
                                                  {"Up", MoveDirection::Up},
                                                  {"Right", MoveDirection::Right},
                                                  {"Down", MoveDirection::Down},
                                                  {"None", MoveDirection::None}});
    // Vector and direction are separate variables, and writing one does not update the other.
    // `Slider::OnMove`, for example, reads only the vector.
    Description<AxisEventData>("AxisEventData")
        .Base<BaseEventData>()
        .Variable("moveVector", &AxisEventData::moveVector)
        .Variable("moveDir", &AxisEventData::moveDirection);
}

void PointerEventData::Describe() {
    DescribeEnum<InputButton>("PointerEventData.InputButton",
                              {{"Left", InputButton::Left}, {"Right", InputButton::Right}, {"Middle", InputButton::Middle}});
    // The constructor lets a script make its own pointer data, for instance to fill in a position
    // and pass it to `RaycastAll`. It starts as the left mouse button with no hits. Both camera
    // properties are derived from the stored raycasts, so they are null until a hit with a camera
    // has been recorded.
    Description<PointerEventData>("PointerEventData")
        .Base<BaseEventData>()
        .Constructor([] { return MakeAsset<PointerEventData>(); })
        .Variable("pointerId", &PointerEventData::pointerId)
        .Variable("fingerId", &PointerEventData::fingerId)
        .Variable("button", &PointerEventData::button)
        .Variable("position", &PointerEventData::position)
        .Variable("delta", &PointerEventData::delta)
        .Variable("pressPosition", &PointerEventData::pressPosition)
        .Variable("scrollDelta", &PointerEventData::scrollDelta)
        .Variable("pointerCurrentRaycast", &PointerEventData::pointerCurrentRaycast)
        .Variable("pointerPressRaycast", &PointerEventData::pointerPressRaycast)
        .Variable("clickCount", &PointerEventData::clickCount)
        .Variable("clickTime", &PointerEventData::clickTime)
        .Variable("pointerEnter", &PointerEventData::pointerEnter)
        .Variable("pointerPress", &PointerEventData::pointerPress)
        .Variable("rawPointerPress", &PointerEventData::rawPointerPress)
        .Variable("pointerDrag", &PointerEventData::pointerDrag)
        .Variable("eligibleForClick", &PointerEventData::isEligibleForClick)
        .Variable("dragging", &PointerEventData::isDragging)
        .Variable("useDragThreshold", &PointerEventData::isUsingDragThreshold)
        .Property("pressEventCamera", &PointerEventData::GetPressCamera)
        .Property("enterEventCamera", &PointerEventData::GetEnterCamera);
}

}    // namespace engine
