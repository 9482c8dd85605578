#pragma once

#include "core/Client.h"
#include "engine/ui/controls/Button.h"

namespace client {

/// A button that tells which state it shows, also when that is the same as before.
class ButtonEx final : public Button {
public:
    static void Describe();

    Event<> ToNormalEvent, ToHighlightedEvent, ToPressedEvent, ToDisabledEvent;

protected:
    void ShowState(SelectionState state, bool instant) override;
};

}    // namespace client
