#include "engine/ui/graphics/Mask.h"

#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/MaskableGraphic.h"

namespace engine {
namespace {

constexpr int deepestMask = 8;    // one bit of the stencil each

}    // namespace

void Mask::Describe() {
    Description<Mask>("Mask")
        .Base<UIBehaviour>()
        .OnePerObject()
        .Needs<RectTransform>()
        .Field("showMaskGraphic", &Mask::isShowingGraphic, &Mask::SetShowingGraphic)
        .Property("graphic", &Mask::GetGraphic);
}

Graphic* Mask::GetGraphic() const { return owner.GetComponent<Graphic>(); }

void Mask::SetShowingGraphic(bool value) {
    if (std::exchange(isShowingGraphic, value) == value) return;
    if (Graphic* graphic = GetGraphic()) graphic->MarkMaterialDirty();
}

std::vector<Mask*> Mask::FindAll(const SceneObject& object) {
    std::vector<Mask*> masks;
    for (const SceneObject* current = &object; current; current = current->GetParent()) {
        auto* mask = current == &object ? nullptr : current->GetComponent<Mask>();
        const Graphic* graphic = mask && mask->IsActiveAndEnabled() ? mask->GetGraphic() : nullptr;
        if (graphic && graphic->IsActiveAndEnabled()) masks.push_back(mask);
        const auto* canvas = current->GetComponent<Canvas>();
        if (canvas && canvas->IsActiveAndEnabled() && canvas->IsOverridingSorting()) break;
    }
    return masks;
}

Ref<Material> Mask::AdjustMaterial(const Ref<Material>& baseMaterial) {
    Graphic* graphic = GetGraphic();
    const int depth = static_cast<int>(FindAll(owner).size());
    if (!IsActiveAndEnabled() || !graphic || depth >= deepestMask) {
        ReleaseMaterials();
        return baseMaterial;
    }
    const int bit = 1 << depth, outer = bit - 1;
    const int colorMask = isShowingGraphic ? 15 : 0;
    const CompareFunction compare = outer ? CompareFunction::Equal : CompareFunction::Always;
    const Ref<Material> oldMask = maskMaterial, oldPop = popMaterial;
    // The graphic sets its own stencil bit where the outer masks allow it. Afterwards only their bits are left.
    maskMaterial = StencilMaterials::Take(baseMaterial, {.reference = bit | outer,
                                                         .operation = StencilOperation::Replace,
                                                         .compare = compare,
                                                         .colorMask = colorMask,
                                                         .readMask = outer ? outer : 255,
                                                         .writeMask = bit | outer,
                                                         .isAlphaClipped = true});
    popMaterial = StencilMaterials::Take(baseMaterial, {.reference = outer,
                                                        .operation = StencilOperation::Replace,
                                                        .compare = compare,
                                                        .colorMask = 0,
                                                        .readMask = outer ? outer : 255,
                                                        .writeMask = bit | outer});
    StencilMaterials::Release(oldMask);
    StencilMaterials::Release(oldPop);
    if (!isMarkKept) graphic->GetRenderer().SetPopMaterial(popMaterial);
    return maskMaterial;
}

void Mask::KeepMark() {
    if (std::exchange(isMarkKept, true)) return;
    if (Graphic* graphic = GetGraphic()) graphic->GetRenderer().SetPopMaterial(nullptr);
    if (Canvas* canvas = Canvas::Find(owner)) canvas->MarkAllChanged();
}

bool Mask::AcceptsRay(Vector2 screenPoint, Camera* camera) {
    return !IsActiveAndEnabled() || RectangleContainsScreenPoint(*GetRectTransform(), screenPoint, camera);
}

void Mask::OnDisabled() {
    isMarkKept = false;
    if (Graphic* graphic = GetGraphic()) graphic->GetRenderer().SetPopMaterial(nullptr);
    ReleaseMaterials();
    TellBelow();
}

void Mask::ReleaseMaterials() {
    StencilMaterials::Release(std::exchange(maskMaterial, nullptr));
    StencilMaterials::Release(std::exchange(popMaterial, nullptr));
}

void Mask::TellBelow() {
    Canvas::MarkOrderChanged(owner);
    for (MaskableGraphic* graphic : owner.GetComponentsInChildren<MaskableGraphic>()) graphic->RecalculateMasking();
}

}    // namespace engine
