#pragma once

#include "engine/ui/controls/Toggle.h"

namespace engine {

/// A group of toggles, at most one of which is on.
class ToggleGroup final : public UIBehaviour {
public:
    static void Describe();

    bool isAllowingSwitchOff = false;    // whether the one that is on can be switched off

    bool IsAnyOn() const { return GetActiveToggle() != nullptr; }
    /// The first one that is on; null when none is.
    Toggle* GetActiveToggle(const Toggle* except = nullptr) const;
    void SetAllOff();

private:
    friend class Toggle;
    void Join(Toggle& toggle);
    void Leave(Toggle& toggle) { std::erase(toggles, &toggle); }
    void SwitchOthersOff(const Toggle& toggle, bool isNotifying);

    std::vector<Toggle*> toggles;    // the enabled ones
};

}    // namespace engine
