#pragma once

#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Lets players use other controls only while the toggle is on, or off.
class ToggleInteractable final : public ToggleEffect {
public:
    static void Describe();

protected:
    void Show(bool isOn) override;

private:
    std::vector<Ref<Selectable>> actives, deactives;
};

}    // namespace client
