#pragma once

#include "engine/ui/graphics/RectMask2D.h"

namespace engine {

/// A graphic that masks above it cut. All that show pictures or texts are.
class MaskableGraphic : public Graphic, public MaterialModifier, public Clippable {
public:
    static void Describe();

    bool IsMaskable() const { return isMaskable; }
    void SetMaskable(bool value);
    /// It left the rectangle of its mask (true) or came back into it.
    Event<bool> onCullStateChanged;

    /// The variant of the material that heeds the masks above.
    Ref<Material> AdjustMaterial(const Ref<Material>& baseMaterial) override;

    SceneObject& GetClippedObject() override { return owner; }
    void RecalculateClipping() override;
    void SetClipRect(const Rectangle& rect, bool isValid) override;
    /// The masks above are others now.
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
