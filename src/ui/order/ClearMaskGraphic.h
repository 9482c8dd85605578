#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Takes the marks of masks off the stencil in its rectangle, unseen. A `UIEffect` puts one behind the effects that a mask cuts: they are
/// drawn later than the mask, which would have taken its mark back by then.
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
