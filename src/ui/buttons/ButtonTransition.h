#pragma once

#include <array>

#include "core/util/Listening.h"
#include "ui/buttons/ButtonEx.h"
#include "ui/effects/materials/UIGrayscale.h"

namespace client {

/// Greys a picture out according to the state of the button on its object: 0 keeps all colour, 255 removes it.
class ButtonTransition final : public Component, public PointerUpHandler {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override;
    void OnPointerUp(PointerEventData& data) override;

private:
    void Show(int gray);

    Ref<UIGrayscale> gryascale;
    int normalGray = 255, highlightedGray = 255, pressedGray = 255, disabledGray = 0;
    Ref<ButtonEx> button;
    std::array<Listening, 4> listenings;
};

}    // namespace client
