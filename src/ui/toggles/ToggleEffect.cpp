#include "ui/toggles/ToggleEffect.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void ToggleEffect::Describe() { Description<ToggleEffect>("Zolten.ToggleEffect").Base<Component>(); }

void ToggleEffect::OnCreated() {
    FindToggle();
    ShowCurrent();
    Listen();
}

void ToggleEffect::ShowCurrent() {
    // An effect that activates its own object is enabled within `Show`, which would call this again.
    if (!toggle || std::exchange(isShowing, true)) return;
    struct Showing {
        bool& flag;
        ~Showing() { flag = false; }    // after an error, too
    } const showing{isShowing};
    Show(toggle->IsOn());
}

void ToggleEffect::FindToggle() {
    toggle = owner.GetComponent<Toggle>();
    if (!toggle) Log::Assert(false, Format("{0} on {1} needs a toggle", GetType().name, owner.name));
}

void ToggleEffect::Listen() {
    // A lasting listener: scripts replace the others of a toggle each time they show its window.
    // An earlier listener may have switched the toggle back, or destroyed it.
    const auto show = [this](bool) {
        if (toggle) Show(toggle->IsOn());
    };
    if (toggle) listening.Begin(*toggle, toggle->onValueChanged, show, true);
}

}    // namespace client
