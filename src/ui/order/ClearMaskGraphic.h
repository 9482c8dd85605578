#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Invisible: clears the stencil marks of masks in its rectangle. A `UIEffect` adds one as the last child of a mask. Its
/// particles are drawn later than the mask's canvas, so the mask itself must not clear its mark.
class ClearMaskGraphic final : public Graphic, public MaterialModifier {
public:
    static void Describe();

    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;

    void OnCreated() override { isRaycastTarget = false; }
    void OnDisabled() override;

private:
    Ref<Material> m_UnmaskMaterial;
};

}    // namespace client
