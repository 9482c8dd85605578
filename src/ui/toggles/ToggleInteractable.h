#pragma once

#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Makes other controls interactable only while the toggle is on, or only while it is off.
class ToggleInteractable final : public ToggleEffect {
public:
    static void Describe();

protected:
    void Show(bool isOn) override;

private:
    std::vector<Ref<Selectable>> actives, deactives;
};

}    // namespace client
