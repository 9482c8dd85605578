#pragma once

#include "core/util/Listening.h"
#include "engine/input/KeyCode.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/binding/UIEventBind.h"

// Each of these components belongs on the object of a control. It raises an event when the control's value changes, and passes
// the new value with it. While the component is disabled, it raises nothing.
namespace client {

/// The value is the index of the selected option, an `int`.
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

/// The value is the text, a `std::string`. There is a second event for the end of the input.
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

/// The exception: raises an event without a value when one of the given keys is released while the field has the focus.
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

/// The value is a `float`.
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

/// The value is whether the toggle is on, a `bool`.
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
