#pragma once

#include "core/Client.h"
#include "engine/ui/graphics/Graphic.h"

namespace client {

/// Gives the graphic on its object a material of its own with the keyword "ENABLE_UI_CLIP", for shaders that do the clipping
/// themselves.
class UIClipModifier final : public UIBehaviour, public MaterialModifier {
public:
    static void Describe();

    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;
    void OnEnabled() override { MarkDirty(); }
    void OnDisabled() override { MarkDirty(); }

private:
    void MarkDirty();
};

}    // namespace client
