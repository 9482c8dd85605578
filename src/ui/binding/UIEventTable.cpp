#include "ui/binding/UIEventTable.h"

#include "engine/object/Describe.h"

namespace client {

void UIEventTable::Describe() {
    Description<UIEventTable>("Zolten.UIEventTable").Base<Component>().Stored("events", &UIEventTable::events);
}

const std::map<std::string, std::shared_ptr<Signal>>& UIEventTable::GetEventTable() {
    // `events` is kept, because clones of a screen in use need the names.
    if (eventTable.empty())
        for (const std::string& name : events) eventTable.emplace(name, std::make_shared<Signal>());
    return eventTable;
}

std::shared_ptr<Signal> UIEventTable::GetEventSignal(const std::string& eventName) {
    const auto found = GetEventTable().find(eventName);
    return eventName.empty() || found == eventTable.end() ? nullptr : found->second;
}

SignalHandle UIEventTable::ListenEvent(const std::string& eventName, const SignalDelegate& callback) {
    const std::shared_ptr<Signal> signal = GetEventSignal(eventName);
    return signal ? signal->Add(callback) : SignalHandle();
}

void UIEventTable::ClearEvent(const std::string& eventName) {
    if (const std::shared_ptr<Signal> signal = GetEventSignal(eventName)) signal->Clear();
}

void UIEventTable::ClearAllEvents() {
    for (const auto& [name, signal] : GetEventTable()) signal->Clear();
}

}    // namespace client
