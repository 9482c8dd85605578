/*
 * Lets code listen to the pointer and key events of one object without a handler class of its own.
 * The handler overrides turn a call such as `OnDrag` into a type and hand it with its data to
 * `Tell`, which invokes the event stored for that type. `On` makes that event in the shared map
 * `triggers`, so a type that nobody has asked for costs one failed lookup. Add listeners before an
 * event is sent: nothing is kept for later ones.
 */
#pragma once

#include <map>

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/events/EventHandlers.h"

namespace engine {

// Each value needs an override in `EventTrigger` that passes it to `Tell`; without one, its
// listeners are not called.
enum class EventTriggerType {
    PointerEnter,
    PointerExit,
    PointerDown,
    PointerUp,
    PointerClick,
    Drag,
    Drop,
    Scroll,
    UpdateSelected,
    Select,
    Deselect,
    Move,
    InitializePotentialDrag,
    BeginDrag,
    EndDrag,
    Submit,
    Cancel
};

/// Takes all pointer and key events of its object, and passes them to listeners:
///     trigger->On(EventTriggerType::PointerDown).AddListener([](BaseEventData& data) { ... });
/// Derived classes override the events that they handle themselves. The objects above get none of these events.
class EventTrigger : public UIBehaviour,
                     public PointerEnterHandler,
                     public PointerExitHandler,
                     public PointerDownHandler,
                     public PointerUpHandler,
                     public PointerClickHandler,
                     public InitializePotentialDragHandler,
                     public BeginDragHandler,
                     public DragHandler,
                     public EndDragHandler,
                     public DropHandler,
                     public ScrollHandler,
                     public SelectHandler,
                     public DeselectHandler,
                     public UpdateSelectedHandler,
                     public MoveHandler,
                     public SubmitHandler,
                     public CancelHandler {
public:
    // Makes an empty event on the first call for a type. The reference stays good when other types
    // are added, since a map does not move its entries.
    Event<BaseEventData&>& On(EventTriggerType type) { return triggers[type]; }

    // An override in a derived class replaces the call of `Tell`: listeners of that type then hear
    // nothing unless it calls this version too.
    void OnPointerEnter(PointerEventData& data) override { Tell(EventTriggerType::PointerEnter, data); }
    void OnPointerExit(PointerEventData& data) override { Tell(EventTriggerType::PointerExit, data); }
    void OnPointerDown(PointerEventData& data) override { Tell(EventTriggerType::PointerDown, data); }
    void OnPointerUp(PointerEventData& data) override { Tell(EventTriggerType::PointerUp, data); }
    void OnPointerClick(PointerEventData& data) override { Tell(EventTriggerType::PointerClick, data); }
    void OnInitializePotentialDrag(PointerEventData& data) override { Tell(EventTriggerType::InitializePotentialDrag, data); }
    void OnBeginDrag(PointerEventData& data) override { Tell(EventTriggerType::BeginDrag, data); }
    void OnDrag(PointerEventData& data) override { Tell(EventTriggerType::Drag, data); }
    void OnEndDrag(PointerEventData& data) override { Tell(EventTriggerType::EndDrag, data); }
    void OnDrop(PointerEventData& data) override { Tell(EventTriggerType::Drop, data); }
    void OnScroll(PointerEventData& data) override { Tell(EventTriggerType::Scroll, data); }
    void OnSelect(BaseEventData& data) override { Tell(EventTriggerType::Select, data); }
    void OnDeselect(BaseEventData& data) override { Tell(EventTriggerType::Deselect, data); }
    void OnUpdateSelected(BaseEventData& data) override { Tell(EventTriggerType::UpdateSelected, data); }
    // Listeners get the base type; for `Move` the object behind it is an `AxisEventData`.
    void OnMove(AxisEventData& data) override { Tell(EventTriggerType::Move, data); }
    void OnSubmit(BaseEventData& data) override { Tell(EventTriggerType::Submit, data); }
    void OnCancel(BaseEventData& data) override { Tell(EventTriggerType::Cancel, data); }

private:
    void Tell(EventTriggerType type, BaseEventData& data) {
        // `find` adds no entry, unlike `[]` in `On`.
        if (const auto found = triggers.find(type); found != triggers.end()) found->second.Invoke(data);
    }

    std::map<EventTriggerType, Event<BaseEventData&>> triggers;
};

}    // namespace engine
