#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

class ToggleGroup;

/// On or off, changed by each click.
class Toggle : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    static void Describe();

    bool IsOn() const { return isOn; }
    void SetIsOn(bool value) { Set(value, true); }
    void SetIsOnWithoutNotify(bool value) { Set(value, false); }
    Event<bool> onValueChanged;

    /// A graphic that is visible only while the toggle is on, such as a tick.
    Graphic* GetGraphic() const { return graphic.Get(); }
    void SetGraphic(Graphic* value);
    ToggleGroup* GetGroup() const { return group.Get(); }
    void SetGroup(ToggleGroup* value);

    void OnPointerClick(PointerEventData& data) override;
    void OnSubmit(BaseEventData& data) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class ToggleGroup;
    void Set(bool value, bool isNotifying);
    void Flip();
    void ShowMark();

    Ref<Graphic> graphic;
    Ref<ToggleGroup> group;
    bool isOn = false;
};

}    // namespace engine
