#include "ui/buttons/PressActivator.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void PressActivator::Describe() {
    Description<PressActivator>("PressActivator").Base<Component>().Stored("count", &PressActivator::count);
}

void PressActivator::OnStart() {
    const SceneObject* parent = owner.GetParent();
    if (count == 0 && parent) count = static_cast<int>(parent->GetChildren().size());
    real_index = owner.GetSiblingIndex();
}

void PressActivator::OnPointerDown(PointerEventData&) {
    is_click = true;
    owner.SetSiblingIndex(count - 1);
}

void PressActivator::OnPointerUp(PointerEventData&) {
    is_click = false;
    owner.SetSiblingIndex(real_index);
}

void PressActivator::OnPointerEnter(PointerEventData&) {
    if (is_click) owner.SetSiblingIndex(count - 1);
}

void PressActivator::OnPointerExit(PointerEventData&) {
    if (is_click) owner.SetSiblingIndex(real_index);
}

void PressActivator::OnDisabled() {
    if (std::exchange(is_click, false)) owner.SetSiblingIndex(real_index);
}

}    // namespace client
