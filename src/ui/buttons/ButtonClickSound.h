#pragma once

#include "core/Client.h"
#include "engine/ui/events/EventHandlers.h"
#include "ui/binding/UIDataAttach.h"

namespace client {

/// Plays a sound of its template when its object is clicked:
///     {"type": "ButtonClickSound", "path": "ui/click"}
class ButtonClickSound final : public Component, public PointerClickHandler {
public:
    static void Describe();
    void OnPointerClick(PointerEventData& eventData) override;

private:
    Ref<UIDataAttach> dataAttach;
    std::int16_t pathStrId = 0;    // index of the path in `dataAttach`; the builder writes both
};

}    // namespace client
