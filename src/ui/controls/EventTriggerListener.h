#pragma once

#include "core/Client.h"
#include "engine/ui/events/EventTrigger.h"

namespace client {

/// Reports pointer and key events of its object to scripts:
///     listener:AddDragListener(function(data) doll:Turn(data.delta.x) end)
/// Callbacks added through the base class `EventTrigger` are only called for events that are not overridden here: scrolling,
/// submitting and the preparation of a drag.
class EventTriggerListener final : public EventTrigger {
public:
    using BaseEventDelegate = Callback<void(BaseEventData*), struct BaseEventDelegateTag>;
    using PointerEventDelegate = Callback<void(PointerEventData*), struct PointerEventDelegateTag>;
    using AxisEventDelegate = Callback<void(AxisEventData*), struct AxisEventDelegateTag>;

    static void Describe();

    Event<PointerEventData*> BeginDragEvent;
    Event<BaseEventData*> CancelEvent;
    Event<PointerEventData*> DragEvent, DropEvent, EndDragEvent;
    Event<PointerEventData*> PointerClickEvent, PointerDownEvent, PointerEnterEvent, PointerExitEvent, PointerUpEvent;
    Event<BaseEventData*> SelectEvent, DeselectEvent, UpdateSelectedEvent;
    Event<AxisEventData*> MoveEvent;

    // Public, so that scripts can forward an event, for example a drag to the surrounding list.
    void OnPointerEnter(PointerEventData& data) override { PointerEnterEvent.Invoke(&data); }
    void OnPointerExit(PointerEventData& data) override { PointerExitEvent.Invoke(&data); }
    void OnDrag(PointerEventData& data) override { DragEvent.Invoke(&data); }
    void OnDrop(PointerEventData& data) override { DropEvent.Invoke(&data); }
    void OnPointerDown(PointerEventData& data) override { PointerDownEvent.Invoke(&data); }
    void OnPointerUp(PointerEventData& data) override { PointerUpEvent.Invoke(&data); }
    void OnPointerClick(PointerEventData& data) override { PointerClickEvent.Invoke(&data); }
    void OnSelect(BaseEventData& data) override { SelectEvent.Invoke(&data); }
    void OnDeselect(BaseEventData& data) override { DeselectEvent.Invoke(&data); }
    void OnMove(AxisEventData& data) override { MoveEvent.Invoke(&data); }
    void OnUpdateSelected(BaseEventData& data) override { UpdateSelectedEvent.Invoke(&data); }
    void OnBeginDrag(PointerEventData& data) override { BeginDragEvent.Invoke(&data); }
    void OnEndDrag(PointerEventData& data) override { EndDragEvent.Invoke(&data); }
    void OnCancel(BaseEventData& data) override { CancelEvent.Invoke(&data); }
};

}    // namespace client
