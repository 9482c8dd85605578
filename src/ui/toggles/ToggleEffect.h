#pragma once

#include "core/util/Listening.h"
#include "engine/ui/controls/Toggle.h"

namespace client {

/// Base class of components that do something with the state of the toggle on their object.
class ToggleEffect : public Component {
public:
    static void Describe();
    void OnCreated() override;
    void OnEnabled() override { ShowCurrent(); }

protected:
    virtual void Show(bool isOn) = 0;
    void ShowCurrent();
    /// Logs an error if there is none.
    void FindToggle();
    void Listen();

    Ref<Toggle> toggle;

private:
    Listening listening;
    bool isShowing = false;
};

}    // namespace client
