#pragma once

#include "core/Client.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Lets a text field of the host's page edit the text field on the same object. The page does the rest.
class PageTextInput final : public Component {
public:
    static void Describe();
};

/// Brings the keyboard of the host to the text field on its object.
class WxInputField final : public Component, public PointerClickHandler, public PointerExitHandler {
public:
    static void Describe();

    void OnCreated() override;
    void OnEnabled() override;
    // For hosts with a keyboard of their own.
    void OnPointerClick(PointerEventData&) override {}
    void OnPointerExit(PointerEventData&) override {}

    Ref<InputField> input;
};

}    // namespace client
