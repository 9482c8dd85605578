#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/StencilMaterials.h"

namespace engine {

/// Shows what is below it only where the graphic on its own object is visible, whatever its shape. Up to eight masks can be
/// nested. `RectMask2D` is cheaper if a rectangle is enough.
class Mask final : public UIBehaviour, public MaterialModifier, public RaycastFilter {
public:
    static void Describe();

    bool IsShowingGraphic() const { return isShowingGraphic; }
    void SetShowingGraphic(bool value);
    Graphic* GetGraphic() const;

    /// The masks that clip an object, the nearest first, without one on the object itself.
    static std::vector<Mask*> FindAll(const SceneObject& object);

    /// Leaves its stencil mark for what is drawn after the canvas, until the mask is disabled. The caller has to clear the
    /// mark.
    void KeepMark();

    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;
    bool AcceptsRay(Vector2 screenPoint, Camera* camera) override;

    void OnEnabled() override { TellBelow(); }
    void OnDisabled() override;

    /// Notifies the graphics below when it, or its own graphic, has been enabled or disabled.
    void TellBelow();

private:
    void ReleaseMaterials();

    bool isShowingGraphic = true;
    bool isMarkKept = false;
    Ref<Material> maskMaterial, popMaterial;
};

}    // namespace engine
