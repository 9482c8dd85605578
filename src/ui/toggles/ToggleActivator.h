#pragma once

#include "ui/toggles/ToggleEffect.h"

namespace client {

/// Switches objects with a toggle.
class ToggleActivator final : public ToggleEffect {
public:
    static void Describe();
    void OnCreated() override { FindToggle(); }
    void OnStart() override;

protected:
    void Show(bool isOn) override;

private:
    std::vector<Ref<SceneObject>> actives, deactives;    // on as long as it is on, or off
    std::vector<Ref<SceneObject>> activesOnly;           // switched on with it; somebody else switches them off
    std::vector<Ref<SceneObject>> deactivesOnly;         // switched off with it
};

}    // namespace client
