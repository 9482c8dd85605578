#pragma once

#include "engine/ui/graphics/RectMask2D.h"

namespace engine {

/// A graphic that is clipped by the masks above it. All images and texts derive from it.
class MaskableGraphic : public Graphic, public MaterialModifier, public Clippable {
public:
    static void Describe();

    bool IsMaskable() const { return isMaskable; }
    void SetMaskable(bool value);
    /// Raised with true when it leaves the rectangle of its mask, and with false when it is back inside.
    Event<bool> onCullStateChanged;

    /// The variant of the material that tests the stencil marks of the masks above.
    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;

    SceneObject& GetClippedObject() override { return owner; }
    void RecalculateClipping() override;
    void SetClipRect(const Rectangle& rect, bool isValid) override;
    /// Called when the masks above have changed.
    virtual void RecalculateMasking();

    void OnEnabled() override;
    void OnDisabled() override;
    void OnParentChanged() override;
    void OnCanvasChanged() override;
    void OnMoved() override { UpdateCull(); }

private:
    void UpdateCull();

    bool isMaskable = true;
    bool isStencilDepthOld = true;
    int stencilDepth = 0;
    Ref<Material> maskedMaterial;
    Ref<RectMask2D> clippingMask;
    Rectangle clipRect;
    bool isClipped = false;
};

}    // namespace engine
