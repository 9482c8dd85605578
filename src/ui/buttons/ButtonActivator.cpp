#include "ui/buttons/ButtonActivator.h"

#include "engine/object/Describe.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"

namespace client {

void ButtonActivator::Describe() {
    Description<ButtonActivator>("Zolten.ButtonActivator").Base<Component>().Stored("objects", &ButtonActivator::objects);
}

void ButtonActivator::OnCreated() {
    if (auto* button = owner.GetComponent<Button>()) {
        listening.Begin(*button, button->onClick, [this] { Flip(); });
    } else if (auto* toggle = owner.GetComponent<Toggle>()) {
        listening.Begin(*toggle, toggle->onValueChanged, [this](bool isOn) {
            if (isOn) Flip();
        });
    }
}

void ButtonActivator::Flip() {
    for (const Ref<SceneObject>& object : objects)
        if (object) object->SetActive(!object->IsActiveSelf());
}

}    // namespace client
