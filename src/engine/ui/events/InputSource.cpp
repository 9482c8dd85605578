/*
 * Passes on the touches that `Input` holds at the moment of the call; an index outside the list
 * gives a default touch instead of an error.
 */
#include "engine/ui/events/InputSource.h"

#include "engine/input/Input.h"
#include "engine/object/Describe.h"

namespace engine {

void InputSource::Describe() { Description<InputSource>("InputSource").Base<UIBehaviour>(); }

int InputSource::GetTouchCount() { return static_cast<int>(Input::GetTouches().size()); }

Touch InputSource::GetTouch(int index) {
    const std::vector<Touch>& touches = Input::GetTouches();
    return index >= 0 && index < static_cast<int>(touches.size()) ? touches[index] : Touch();
}

}    // namespace engine
