#pragma once

#include "core/Client.h"
#include "engine/tween/Tween.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Makes a control a little smaller while it is pressed. One that can't be used stays as it is.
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
