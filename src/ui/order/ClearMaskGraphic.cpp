/*
 * Draws with a material that writes no colour and sets the stencil to zero, and holds that
 * material until it is replaced or the graphic is disabled.
 */
#include "ui/order/ClearMaskGraphic.h"

#include "engine/object/Describe.h"
#include "engine/ui/graphics/StencilMaterials.h"

namespace client {

void ClearMaskGraphic::Describe() { Description<ClearMaskGraphic>("ClearMaskGraphic").Base<Graphic>(); }

Ref<Material> ClearMaskGraphic::AdjustMaterial(const Ref<Material>& baseMaterial) {
    // The new material is taken before the old one is released, so exactly one stays held here.
    const Ref<Material> old = std::exchange(
        m_UnmaskMaterial,
        StencilMaterials::Take(baseMaterial, {.reference = 1, .operation = StencilOperation::Zero, .colorMask = 0}));
    StencilMaterials::Release(old);
    return m_UnmaskMaterial;
}

void ClearMaskGraphic::OnDisabled() {
    // Nulling the member prevents a second release when the material is next adjusted.
    StencilMaterials::Release(std::exchange(m_UnmaskMaterial, nullptr));
    Graphic::OnDisabled();
}

}    // namespace client
