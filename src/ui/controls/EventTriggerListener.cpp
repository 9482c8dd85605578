#include "ui/controls/EventTriggerListener.h"

#include "engine/object/Describe.h"

namespace client {
namespace {

/// Adds a script's callback to one of the events.
template <auto event>
void Add(EventTriggerListener& listener, const EventTriggerListener::PointerEventDelegate& callback) {
    (listener.*event).AddListener(callback);
}

}    // namespace

void EventTriggerListener::Describe() {
    lua::DescribeCallback<PointerEventDelegate>("Zolten.EventTriggerListener.PointerEventDelegate");
    lua::DescribeCallback<BaseEventDelegate>("Zolten.EventTriggerListener.BaseEventDelegate");
    lua::DescribeCallback<AxisEventDelegate>("Zolten.EventTriggerListener.AxisEventDelegate");
    Description<EventTriggerListener>("EventTriggerListener")
        .Base<EventTrigger>()
        .Method("AddBeginDragListener", &Add<&EventTriggerListener::BeginDragEvent>)
        .Method("AddDragListener", &Add<&EventTriggerListener::DragEvent>)
        .Method("AddEndDragListener", &Add<&EventTriggerListener::EndDragEvent>)
        .Method("AddPointerClickListener", &Add<&EventTriggerListener::PointerClickEvent>)
        .Method("AddPointerDownListener", &Add<&EventTriggerListener::PointerDownEvent>)
        .Method("AddPointerEnterListener", &Add<&EventTriggerListener::PointerEnterEvent>)
        .Method("AddPointerExitListener", &Add<&EventTriggerListener::PointerExitEvent>)
        .Method("AddPointerUpListener", &Add<&EventTriggerListener::PointerUpEvent>)
        .Method("OnBeginDrag", &EventTriggerListener::OnBeginDrag)
        .Method("OnDrag", &EventTriggerListener::OnDrag)
        .Method("OnEndDrag", &EventTriggerListener::OnEndDrag)
        .Method("OnPointerDown", &EventTriggerListener::OnPointerDown)
        .Method("OnPointerUp", &EventTriggerListener::OnPointerUp)
        .Method("OnSelect", &EventTriggerListener::OnSelect);
}

}    // namespace client
