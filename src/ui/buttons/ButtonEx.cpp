#include "ui/buttons/ButtonEx.h"

#include "engine/object/Describe.h"

namespace client {

void ButtonEx::Describe() { Description<ButtonEx>("Zolten.ButtonEx").Base<Button>(); }

void ButtonEx::ShowState(SelectionState state, bool instant) {
    Button::ShowState(state, instant);
    switch (state) {
        case SelectionState::Normal:
            return ToNormalEvent.Invoke();
        case SelectionState::Highlighted:
            return ToHighlightedEvent.Invoke();
        case SelectionState::Pressed:
            return ToPressedEvent.Invoke();
        case SelectionState::Selected:
            return;
        case SelectionState::Disabled:
            return ToDisabledEvent.Invoke();
    }
}

}    // namespace client
