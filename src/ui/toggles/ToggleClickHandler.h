#pragma once

#include "ui/controls/EventTriggerListener.h"

namespace client {

/// Reports each click on its object, even if the click doesn't change the toggle.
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
