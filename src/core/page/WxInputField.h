#pragma once

#include "core/Client.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/events/EventHandlers.h"

namespace client {

/// Marks a text field that the host's page edits with a text field of its own.
class PageTextInput final : public Component {
public:
    static void Describe();
};

/// Opens the host's keyboard for the text field on the same object.
class WxInputField final : public Component, public PointerClickHandler, public PointerExitHandler {
public:
    static void Describe();

    void OnCreated() override;
    void OnEnabled() override;
    // Only needed on hosts with a keyboard of their own.
    void OnPointerClick(PointerEventData&) override {}
    void OnPointerExit(PointerEventData&) override {}

    Ref<InputField> input;
};

}    // namespace client
