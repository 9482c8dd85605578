#pragma once

#include "engine/ui/controls/Toggle.h"

namespace engine {

/// Of the toggles in a group one is on.
class ToggleGroup final : public UIBehaviour {
public:
    static void Describe();

    bool isAllowingSwitchOff = false;    // none may be on

    bool IsAnyOn() const { return GetActiveToggle() != nullptr; }
    /// The first one that is on; null when none is.
    Toggle* GetActiveToggle(const Toggle* except = nullptr) const;
    void SetAllOff();

private:
    friend class Toggle;
    void Join(Toggle& toggle);
    void Leave(Toggle& toggle) { std::erase(toggles, &toggle); }
    void SwitchOthersOff(const Toggle& toggle, bool isTelling);

    std::vector<Toggle*> toggles;    // the running ones
};

}    // namespace engine
