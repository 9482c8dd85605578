#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/StencilMaterials.h"

namespace engine {

/// Shows what is below it only where the graphic on its own object is visible, in whatever shape that has. Up to eight
/// can lie inside each other. `RectMask2D` is cheaper when a rectangle will do.
class Mask final : public UIBehaviour, public MaterialModifier, public RaycastFilter {
public:
    static void Describe();

    bool IsShowingGraphic() const { return isShowingGraphic; }
    void SetShowingGraphic(bool value);
    Graphic* GetGraphic() const;

    /// The masks that cut an object, the nearest first, without one on the object itself.
    static std::vector<Mask*> FindAll(const SceneObject& object);

    /// Its mark stays on the stencil for what is drawn after the canvas, and somebody else takes it away; until it is switched off.
    void KeepMark();

    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;
    bool AcceptsRay(Vector2 screenPoint, Camera* camera) override;

    void OnEnabled() override { TellBelow(); }
    void OnDisabled() override;

    /// What it cuts has to know: it, or its graphic, was switched.
    void TellBelow();

private:
    void ReleaseMaterials();

    bool isShowingGraphic = true;
    bool isMarkKept = false;
    Ref<Material> maskMaterial, popMaterial;
};

}    // namespace engine
