#include "ui/effects/materials/UIClipModifier.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace client {

void UIClipModifier::Describe() { Description<UIClipModifier>("Zolten.UIClipModifier").Base<UIBehaviour>(); }

Ref<Material> UIClipModifier::AdjustMaterial(const Ref<Material>& baseMaterial) {
    if (!IsActiveAndEnabled() || !baseMaterial) return baseMaterial;
    Ref<Material> copy = baseMaterial->Copy();
    copy->SetKeyword("ENABLE_UI_CLIP", true);
    return copy;    // destroyed when the graphic drops it
}

void UIClipModifier::MarkDirty() {
    if (auto* graphic = owner.GetComponent<Graphic>()) graphic->MarkMaterialDirty();
}

}    // namespace client
