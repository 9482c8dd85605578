#pragma once

#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Activates and deactivates objects with a toggle.
class ToggleActivator final : public ToggleEffect {
public:
    static void Describe();
    void OnCreated() override { FindToggle(); }
    void OnStart() override;

protected:
    void Show(bool isOn) override;

private:
    std::vector<Ref<SceneObject>> actives, deactives;    // active while the toggle is on, and while it is off
    std::vector<Ref<SceneObject>> activesOnly;           // activated when it is switched on, never deactivated
    std::vector<Ref<SceneObject>> deactivesOnly;         // deactivated when it is switched off, never activated
};

}    // namespace client
