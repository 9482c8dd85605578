#pragma once

#include "ui/controls/EventTriggerListener.h"

namespace client {

/// Tells others of each click on its object, also of those that change nothing.
class ToggleClickHandler final : public Component, public PointerClickHandler {
public:
    using PointerEventDelegate = EventTriggerListener::PointerEventDelegate;

    static void Describe();

    void AddClickListener(const PointerEventDelegate& call) { PointerClickEvent += call; }
    void RemoveAllListeners() { PointerClickEvent = {}; }

    void OnPointerClick(PointerEventData& data) override { PointerClickEvent(&data); }

private:
    PointerEventDelegate PointerClickEvent;
};

}    // namespace client
