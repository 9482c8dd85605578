#include "ui/binding/UIEventBindControls.h"

#include "engine/input/Input.h"
#include "engine/object/Describe.h"

namespace client {

void UIEventBindDropdown::Describe() {
    Description<UIEventBindDropdown>("Zolten.UIEventBindDropdown")
        .Base<UIEventBind>()
        .Stored("valueChangedEventName", &UIEventBindDropdown::valueChangedEventName);
}

void UIEventBindDropdown::OnCreated() {
    UIEventBind::OnCreated();
    dropdown = owner.GetComponent<Dropdown>();
}

void UIEventBindDropdown::OnEnabled() {
    if (!dropdown) return;
    listening.Begin(*dropdown, dropdown->onValueChanged,
                    [this](int value) { Raise(valueChangedEventName, valueChangedSignal, {value}); });
}

void UIEventBindInputField::Describe() {
    Description<UIEventBindInputField>("Zolten.UIEventBindInputField")
        .Base<UIEventBind>()
        .Stored("valueChangedEventName", &UIEventBindInputField::valueChangedEventName)
        .Stored("endEditEventName", &UIEventBindInputField::endEditEventName);
}

void UIEventBindInputField::OnCreated() {
    UIEventBind::OnCreated();
    inputField = owner.GetComponent<InputField>();
}

void UIEventBindInputField::OnEnabled() {
    if (!inputField) return;
    changes.Begin(*inputField, inputField->onValueChanged,
                  [this](const std::string& text) { Raise(valueChangedEventName, valueChangedSignal, {text}); });
    ends.Begin(*inputField, inputField->onEndEdit,
               [this](const std::string& text) { Raise(endEditEventName, endEditSignal, {text}); });
}

void UIEventBindInputField::OnDisabled() {
    changes.End();
    ends.End();
}

void UIEventBindInputFieldKey::FocusKeyEvent::Describe() {
    Description<FocusKeyEvent>("Zolten.UIEventBindInputFieldKey.FocusKeyEvent")
        .Stored("eventName", &FocusKeyEvent::eventName)
        .Stored("keyCode", &FocusKeyEvent::keyCode);
}

void UIEventBindInputFieldKey::FocusKeyEvent::RefreshBind(const UIEventBind& bind) {
    eventSignal = bind.FindEvent(eventName);
    if (!eventSignal) Log::Warning("Can not find event: {0}", eventName);
}

void UIEventBindInputFieldKey::FocusKeyEvent::Update() const {
    if (const std::shared_ptr<Signal> signal = eventSignal; signal && Input::IsKeyReleased(keyCode)) signal->Invoke({});
}

void UIEventBindInputFieldKey::Describe() {
    FocusKeyEvent::Describe();
    Description<UIEventBindInputFieldKey>("Zolten.UIEventBindInputFieldKey")
        .Base<UIEventBind>()
        .Stored("keyEvents", &UIEventBindInputFieldKey::keyEvents);
}

void UIEventBindInputFieldKey::OnCreated() {
    UIEventBind::OnCreated();
    inputField = owner.GetComponent<InputField>();
    for (FocusKeyEvent& event : keyEvents) event.RefreshBind(*this);
}

void UIEventBindInputFieldKey::OnFrame() {
    if (!inputField || !inputField->IsFocused()) return;
    for (const FocusKeyEvent& event : keyEvents) event.Update();
}

void UIEventBindSlider::Describe() {
    Description<UIEventBindSlider>("Zolten.UIEventBindSlider")
        .Base<UIEventBind>()
        .Stored("eventName", &UIEventBindSlider::eventName);
}

void UIEventBindSlider::OnCreated() {
    UIEventBind::OnCreated();
    slider = owner.GetComponent<Slider>();
}

void UIEventBindSlider::OnEnabled() {
    if (!slider) return;
    listening.Begin(*slider, slider->onValueChanged, [this](float value) { Raise(eventName, valueChangedSignal, {value}); });
}

void UIEventBindToggle::Describe() {
    Description<UIEventBindToggle>("Zolten.UIEventBindToggle")
        .Base<UIEventBind>()
        .Stored("eventName", &UIEventBindToggle::eventName);
}

void UIEventBindToggle::OnCreated() {
    UIEventBind::OnCreated();
    toggle = owner.GetComponent<Toggle>();
}

void UIEventBindToggle::OnEnabled() {
    if (!toggle) return;
    listening.Begin(*toggle, toggle->onValueChanged, [this](bool isOn) { Raise(eventName, valueChangedSignal, {isOn}); });
}

}    // namespace client
