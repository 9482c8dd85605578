#include "ui/effects/materials/UIClipModifier.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void UIClipModifier::Describe() { Description<UIClipModifier>("Zolten.UIClipModifier").Base<UIBehaviour>(); }

Ref<Material> UIClipModifier::AdjustMaterial(const Ref<Material>& baseMaterial) {
    if (!IsActiveAndEnabled() || !baseMaterial) return baseMaterial;
    const Ref<Material> old = std::exchange(copy, baseMaterial->Copy());
    copy->SetKeyword("ENABLE_UI_CLIP", true);
    Destroy(old);    // the graphic takes the new one in this moment
    return copy;
}

void UIClipModifier::OnEnabled() { MarkDirty(); }

void UIClipModifier::OnDisabled() {
    MarkDirty();
    Destroy(std::exchange(copy, nullptr));
}

void UIClipModifier::MarkDirty() {
    if (auto* graphic = owner.GetComponent<Graphic>()) graphic->MarkMaterialDirty();
}

}    // namespace client
