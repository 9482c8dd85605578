#pragma once

#include "core/Client.h"
#include "engine/ui/controls/Button.h"

namespace client {

/// A button that raises an event each time it shows a state, even the same one again. `Selected` has no event.
class ButtonEx final : public Button {
public:
    static void Describe();

    Event<> ToNormalEvent, ToHighlightedEvent, ToPressedEvent, ToDisabledEvent;

protected:
    void ShowState(SelectionState state, bool instant) override;
};

}    // namespace client
