#pragma once

#include "core/Client.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Draws its object in front of its siblings while it is pressed and the pointer is over it.
class PressActivator final : public Component,
                             public PointerDownHandler,
                             public PointerUpHandler,
                             public PointerEnterHandler,
                             public PointerExitHandler {
public:
    static void Describe();

    void OnPointerDown(PointerEventData& eventData) override;
    void OnPointerUp(PointerEventData& eventData) override;
    void OnPointerEnter(PointerEventData& eventData) override;
    void OnPointerExit(PointerEventData& eventData) override;

    void OnStart() override;
    void OnDisabled() override;

private:
    bool is_click = false;    // pressed right now
    int count = 0;            // number of siblings that it may cover, itself included; 0: all
    int real_index = 0;       // its sibling index while it is not pressed
};

}    // namespace client
