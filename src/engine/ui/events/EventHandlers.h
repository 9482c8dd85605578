#pragma once

#include "engine/base/ListPool.h"
#include "engine/base/MainThread.h"
#include "engine/ui/events/EventData.h"

namespace engine {

// A component gets the events whose handler it derives from. Most events go to one object: the nearest with a component that
// handles them, from the object that was hit upwards.

class PointerEnterHandler {
public:
    virtual void OnPointerEnter(PointerEventData& data) = 0;
};
class PointerExitHandler {
public:
    virtual void OnPointerExit(PointerEventData& data) = 0;
};
class PointerDownHandler {
public:
    virtual void OnPointerDown(PointerEventData& data) = 0;
};
/// Sent to the object that took the press, even if the pointer has left it.
class PointerUpHandler {
public:
    virtual void OnPointerUp(PointerEventData& data) = 0;
};
/// Pressed and released over the same object.
class PointerClickHandler {
public:
    virtual void OnPointerClick(PointerEventData& data) = 0;
};
/// A press that may become a drag; here the drag threshold can be switched off.
class InitializePotentialDragHandler {
public:
    virtual void OnInitializePotentialDrag(PointerEventData& data) = 0;
};
class BeginDragHandler {
public:
    virtual void OnBeginDrag(PointerEventData& data) = 0;
};
class DragHandler {
public:
    virtual void OnDrag(PointerEventData& data) = 0;
};
class EndDragHandler {
public:
    virtual void OnEndDrag(PointerEventData& data) = 0;
};
/// Something was dragged here and dropped.
class DropHandler {
public:
    virtual void OnDrop(PointerEventData& data) = 0;
};
class ScrollHandler {
public:
    virtual void OnScroll(PointerEventData& data) = 0;
};
class SelectHandler {
public:
    virtual void OnSelect(BaseEventData& data) = 0;
};
class DeselectHandler {
public:
    virtual void OnDeselect(BaseEventData& data) = 0;
};
/// Every frame while it is selected.
class UpdateSelectedHandler {
public:
    virtual void OnUpdateSelected(BaseEventData& data) = 0;
};
class MoveHandler {
public:
    virtual void OnMove(AxisEventData& data) = 0;
};
class SubmitHandler {
public:
    virtual void OnSubmit(BaseEventData& data) = 0;
};
class CancelHandler {
public:
    virtual void OnCancel(BaseEventData& data) = 0;
};

/// Whether the object has a running component that takes the event.
template <class Handler>
bool HasHandler(const SceneObject& object) {
    for (Component* component : object.GetComponents())
        if (component->IsActiveAndEnabled() && As<Handler>(component)) return true;
    return false;
}

/// Sends an event to all components of exactly this object that handle it; false if there is none.
///     Execute(button, data, &PointerClickHandler::OnPointerClick);
template <class Handler, class Data>
bool Execute(SceneObject* object, std::type_identity_t<Data>& data, void (Handler::*call)(Data&)) {
    if (!object || !object->IsActive()) return false;
    auto takers = ListPool<Ref<Component>>::Get();    // a handler may change the object, or destroy it
    for (Component* component : object->GetComponents())
        if (component->IsActiveAndEnabled() && As<Handler>(component)) takers.emplace_back(component);
    for (const Ref<Component>& component : takers)
        if (component) Guarded("Event", [&] { (As<Handler>(component.Get())->*call)(data); });
    return !takers.empty();
}

/// The nearest object, from this one upwards, that takes the event.
template <class Handler>
SceneObject* FindHandler(SceneObject* object) {
    for (; object; object = object->GetParent())
        if (object->IsActive() && HasHandler<Handler>(*object)) return object;
    return nullptr;
}

/// Sends the event to the object that `FindHandler` finds, and returns it.
template <class Handler, class Data>
SceneObject* ExecuteHierarchy(SceneObject* object, std::type_identity_t<Data>& data, void (Handler::*call)(Data&)) {
    SceneObject* taker = FindHandler<Handler>(object);
    Execute(taker, data, call);
    return taker;
}

}    // namespace engine
