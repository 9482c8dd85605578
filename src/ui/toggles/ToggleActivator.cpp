#include "ui/toggles/ToggleActivator.h"

#include "engine/object/Describe.h"

namespace client {
namespace {

void SetAllActive(const std::vector<Ref<SceneObject>>& objects, bool isActive) {
    for (const Ref<SceneObject>& object : objects)
        if (object) object->SetActive(isActive);
}

}    // namespace

void ToggleActivator::Describe() {
    Description<ToggleActivator>("Zolten.ToggleActivator")
        .Base<ToggleEffect>()
        .Stored("actives", &ToggleActivator::actives)
        .Stored("deactives", &ToggleActivator::deactives)
        .Stored("activesOnly", &ToggleActivator::activesOnly)
        .Stored("deactivesOnly", &ToggleActivator::deactivesOnly);
}

void ToggleActivator::OnStart() {
    ShowCurrent();
    Listen();
}

void ToggleActivator::Show(bool isOn) {
    SetAllActive(actives, isOn);
    SetAllActive(deactives, !isOn);
    SetAllActive(isOn ? activesOnly : deactivesOnly, isOn);
}

}    // namespace client
