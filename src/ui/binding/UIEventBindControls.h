#pragma once

#include "engine/input/KeyCode.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/Listening.h"
#include "ui/binding/UIEventBind.h"

// Relays beside controls that hold a value. While switched off they hear nothing.
namespace client {

/// Tells the number of the option, an `int`.
class UIEventBindDropdown final : public UIEventBind {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { listening.End(); }

private:
    std::string valueChangedEventName;
    Ref<Dropdown> dropdown;
    std::shared_ptr<Signal> valueChangedSignal;
    Listening listening;
};

/// Tells the text, a `std::string`.
class UIEventBindInputField final : public UIEventBind {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string valueChangedEventName, endEditEventName;
    Ref<InputField> inputField;
    std::shared_ptr<Signal> valueChangedSignal, endEditSignal;
    Listening changes, ends;
};

/// Raises an event for each of some keys that is let go while the field has the keys.
class UIEventBindInputFieldKey final : public UIEventBind {
public:
    struct FocusKeyEvent {
        std::string eventName;
        KeyCode keyCode = KeyCode::None;
        std::shared_ptr<Signal> eventSignal{};

        static void Describe();
        /// Looks the event up, once for all.
        void RefreshBind(const UIEventBind& bind);
        void Update() const;
    };

    static void Describe();
    void OnCreated() override;
    void OnFrame() override;

private:
    std::vector<FocusKeyEvent> keyEvents;
    Ref<InputField> inputField;
};

/// Tells the value, a `float`.
class UIEventBindSlider final : public UIEventBind {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { listening.End(); }

private:
    std::string eventName;
    Ref<Slider> slider;
    std::shared_ptr<Signal> valueChangedSignal;
    Listening listening;
};

/// Tells whether it is on now, a `bool`.
class UIEventBindToggle final : public UIEventBind {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { listening.End(); }

private:
    std::string eventName;
    Ref<Toggle> toggle;
    std::shared_ptr<Signal> valueChangedSignal;
    Listening listening;
};

}    // namespace client
