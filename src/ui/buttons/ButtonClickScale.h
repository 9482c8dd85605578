#pragma once

#include "core/Client.h"
#include "engine/tween/Tween.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Shrinks a control slightly while it is pressed, unless the control is not interactable.
class ButtonClickScale final : public Component, public PointerUpHandler, public PointerDownHandler {
public:
    static void Describe();

    void OnPointerUp(PointerEventData& data) override;
    void OnPointerDown(PointerEventData& data) override;

    void OnCreated() override;
    void OnDisabled() override;

private:
    void ScaleTo(float scale);

    float ClickUpScale = 1, ClickDownScale = 0.9f;
    Ref<Tween> tween;
};

}    // namespace client
