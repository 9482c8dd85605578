#pragma once

#include "engine/input/KeyCode.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/Listening.h"
#include "ui/binding/UIEventBind.h"

// These raise an event when the value of the control on their object changes. They don't listen while disabled.
namespace client {

/// Passes the index of the selected option, an `int`.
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

/// Passes the text, a `std::string`.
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

/// Raises an event when one of the given keys is released while the field has the focus.
class UIEventBindInputFieldKey final : public UIEventBind {
public:
    struct FocusKeyEvent {
        std::string eventName;
        KeyCode keyCode = KeyCode::None;
        std::shared_ptr<Signal> eventSignal{};

        static void Describe();
        /// Looks the event up once and caches it.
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

/// Passes the value, a `float`.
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

/// Passes the new state, a `bool`.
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
