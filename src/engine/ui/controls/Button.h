#pragma once

#include "engine/ui/controls/Selectable.h"

namespace engine {

/// Does something when it is clicked, or when Return is pressed while it is selected.
///     button->onClick.AddListener([] { Start(); });
class Button : public Selectable, public PointerClickHandler, public SubmitHandler {
public:
    static void Describe();
    Event<> onClick;

    void OnPointerClick(PointerEventData& data) override;
    void OnSubmit(BaseEventData& data) override;

private:
    void Press();
};

}    // namespace engine
