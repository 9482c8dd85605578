#pragma once

#include "engine/ui/controls/Selectable.h"
#include "ui/binding/UIEventTable.h"

namespace client {

/// Raises events of the nearest `UIEventTable` above it when its object gets input. Without a table, or with an unknown event
/// name, nothing happens.
class UIEventBind : public Component {
public:
    static void Describe();

    UIEventTable* GetEventTable() const { return eventTable.Get(); }
    void SetEventTable(UIEventTable* table) { eventTable = table; }
    /// Finds the nearest table, unless there is one already.
    void RefreshEventTable();
    std::shared_ptr<Signal> FindEvent(const std::string& name) const;

    void OnCreated() override { RefreshEventTable(); }

protected:
    /// `signal` caches the event found under the name.
    void Raise(const std::string& name, std::shared_ptr<Signal>& signal, const SignalArguments& arguments = {}) const;

private:
    Ref<UIEventTable> eventTable;
};

/// Raises nothing while the control on its object is not interactable.
class UIEventBindSelectable : public UIEventBind {
public:
    static void Describe();
    void OnCreated() override;

protected:
    void RaiseEvent();

private:
    std::string eventName;
    Ref<Selectable> selectable;    // may be missing
    std::shared_ptr<Signal> clickSignal;
};

class UIEventBindClick final : public UIEventBindSelectable, public PointerClickHandler {
public:
    static void Describe();
    void OnPointerClick(PointerEventData&) override { RaiseEvent(); }
};

class UIEventBindPressDown final : public UIEventBindSelectable, public PointerDownHandler {
public:
    static void Describe();
    void OnPointerDown(PointerEventData&) override { RaiseEvent(); }
};

class UIEventBindPressUp final : public UIEventBindSelectable, public PointerUpHandler {
public:
    static void Describe();
    void OnPointerUp(PointerEventData&) override { RaiseEvent(); }
};

/// Raises events for press and release, even if the control on its object is not interactable.
class UIEventBindTouch final : public UIEventBind, public PointerDownHandler, public PointerUpHandler {
public:
    static void Describe();
    void OnPointerDown(PointerEventData&) override { Raise(downEventName, pointerDownSignal); }
    void OnPointerUp(PointerEventData&) override { Raise(upEventName, pointerUpSignal); }

private:
    std::string downEventName, upEventName;
    std::shared_ptr<Signal> pointerDownSignal, pointerUpSignal;
};

}    // namespace client
