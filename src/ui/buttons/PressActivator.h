#pragma once

#include "core/Client.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Brings its object before its neighbours for as long as it is pressed and the pointer is over it.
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
    bool is_click = false;    // right now
    int count = 0;            // of the neighbours that it may cover, itself included; 0: all
    int real_index = 0;       // its place among them
};

}    // namespace client
