#pragma once

#include "engine/ui/controls/Toggle.h"
#include "ui/Listening.h"

namespace client {

/// Does something with the state of the toggle on its object. Others derive from it and override `Show`.
class ToggleEffect : public Component {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override { ShowCurrent(); }

protected:
    virtual void Show(bool isOn) = 0;
    void ShowCurrent();
    /// A missing one is logged.
    void FindToggle();
    void Listen();

    Ref<Toggle> toggle;

private:
    Listening listening;
    bool isShowing = false;
};

}    // namespace client
