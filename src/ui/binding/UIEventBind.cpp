#include "ui/binding/UIEventBind.h"

#include "engine/object/Describe.h"

namespace client {

void UIEventBind::Describe() {
    Description<UIEventBind>("Zolten.UIEventBind").Base<Component>().Stored("eventTable", &UIEventBind::eventTable);
}

void UIEventBind::RefreshEventTable() {
    if (!eventTable) eventTable = owner.GetComponentInParents<UIEventTable>(true);
}

std::shared_ptr<Signal> UIEventBind::FindEvent(const std::string& name) const {
    return eventTable ? eventTable->GetEventSignal(name) : nullptr;
}

void UIEventBind::Raise(const std::string& name, std::shared_ptr<Signal>& signal, const SignalArguments& arguments) const {
    if (!signal) signal = FindEvent(name);
    if (const std::shared_ptr<Signal> found = signal) found->Invoke(arguments);
}

void UIEventBindSelectable::Describe() {
    Description<UIEventBindSelectable>("Zolten.UIEventBindSelectable")
        .Base<UIEventBind>()
        .Stored("eventName", &UIEventBindSelectable::eventName);
}

void UIEventBindSelectable::OnCreated() {
    UIEventBind::OnCreated();
    selectable = owner.GetComponent<Selectable>();
}

void UIEventBindSelectable::RaiseEvent() {
    if (!selectable || selectable->IsInteractableItself()) Raise(eventName, clickSignal);
}

void UIEventBindClick::Describe() { Description<UIEventBindClick>("Zolten.UIEventBindClick").Base<UIEventBindSelectable>(); }
void UIEventBindPressDown::Describe() {
    Description<UIEventBindPressDown>("Zolten.UIEventBindPressDown").Base<UIEventBindSelectable>();
}
void UIEventBindPressUp::Describe() {
    Description<UIEventBindPressUp>("Zolten.UIEventBindPressUp").Base<UIEventBindSelectable>();
}

void UIEventBindTouch::Describe() {
    Description<UIEventBindTouch>("Zolten.UIEventBindTouch")
        .Base<UIEventBind>()
        .Stored("downEventName", &UIEventBindTouch::downEventName)
        .Stored("upEventName", &UIEventBindTouch::upEventName);
}

}    // namespace client
